import { portalGate } from '#/content-frame/gate'
import { findWideContent } from '#/content-frame/scrolling/wideContent'

/** Tells a phone's app, which sees every touch, that this one may be moving a long line or a table. */
export function watchSidewaysTouch(signal: AbortSignal): void {
  if (window !== window.parent) {
    return
  }
  let isTold = false
  const tell = (isOnWideContent: boolean) => {
    if (isOnWideContent !== isTold) {
      isTold = isOnWideContent
      portalGate.emit('sideways-touch', isOnWideContent)
    }
  }
  const options = { signal, passive: true }
  document.addEventListener(
    'touchstart',
    ({ target }) => tell(Boolean(findWideContent(target))),
    options,
  )
  document.addEventListener('touchend', () => tell(false), options)
  document.addEventListener('touchcancel', () => tell(false), options)
}
