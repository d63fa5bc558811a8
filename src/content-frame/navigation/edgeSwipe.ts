import { portalGate } from '#/content-frame/gate'
import { isInResizeHandle } from '#/content-frame/highlights/resizing'
import { SWIPE_BACK } from '#/content-frame/messages'

/** A finger that has rested for so long has no speed left. */
const RESTED_MS = 80

/**
 * A phone's app sees the touches on its web view; in a browser they stay in the frame. So the swipe
 * that goes back is told from here, in the screen's measure: the frame moves with the finger.
 */
export function watchEdgeSwipe(signal: AbortSignal): void {
  if (window === window.parent) {
    return
  }
  let start: Touch | undefined
  let last: { translationX: number; velocityX: number; time: number } | undefined
  const on = (
    name: `touch${'start' | 'move' | 'end' | 'cancel'}`,
    listener: (event: TouchEvent) => void,
  ) => document.addEventListener(name, listener, { signal, passive: true })
  const end = ({ type, timeStamp }: TouchEvent) => {
    if (last) {
      const isLifted = type === 'touchend'
      portalGate.emit('edge-swipe', {
        translationX: isLifted ? last.translationX : 0,
        velocityX: isLifted && timeStamp - last.time < RESTED_MS ? last.velocityX : 0,
        isOver: true,
      })
    }
    start = undefined
    last = undefined
  }

  on('touchstart', (event) => {
    end(event)
    const [touch, second] = event.touches
    const isOnHandle = isInResizeHandle(event.target)
    start = !second && touch!.clientX <= SWIPE_BACK.edge && !isOnHandle ? touch : undefined
  })
  on('touchmove', ({ touches: [touch], timeStamp: time }) => {
    if (!start) {
      return
    }
    const translationX = touch!.screenX - start.screenX
    if (!last) {
      const isUpOrDown = Math.abs(touch!.screenY - start.screenY) > SWIPE_BACK.fail
      if (isUpOrDown || getSelection()?.isCollapsed === false) {
        start = undefined
      }
      if (!start || translationX < SWIPE_BACK.start) {
        return
      }
      // The scrolling managers let go, as they do when a phone takes the touch away.
      window.dispatchEvent(new Event('touchcancel'))
    }
    const velocityX =
      last && time > last.time
        ? ((translationX - last.translationX) / (time - last.time)) * 1000
        : 0
    last = { translationX, velocityX, time }
    portalGate.emit('edge-swipe', { translationX, velocityX, isOver: false })
  })
  on('touchend', end)
  on('touchcancel', end)
}
