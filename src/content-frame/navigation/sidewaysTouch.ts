import { portalGate } from '#/content-frame/gate'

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
  document.addEventListener('touchstart', ({ target }) => tell(isOnWideContent(target)), options)
  document.addEventListener('touchend', () => tell(false), options)
  document.addEventListener('touchcancel', () => tell(false), options)
}

function isOnWideContent(target: EventTarget | null): boolean {
  for (let element = target as Element | null; element; element = element.parentElement) {
    const isWide = element.scrollWidth > element.clientWidth + 1
    if (isWide && /auto|scroll/.test(getComputedStyle(element).overflowX)) {
      return true
    }
  }
  return false
}
