import { useEffect } from 'react'
import type { ScrollRef } from '#/ui/list/useKeptPlace'

/** Within so many frames of its return, a list has measured its rows again. */
const FRAMES_TO_SETTLE = 12

/** What a phone's list does by itself: it is where it was when its screen comes back. */
export function useKeptPlace(ref: ScrollRef): void {
  useEffect(() => {
    const scroller = ref.current?.getScrollableNode() as HTMLElement | undefined
    if (!scroller) {
      return
    }
    const stop = new AbortController()
    keepPlaceWhileHidden(scroller, stop.signal)
    return () => stop.abort()
  }, [ref])
}

/** Hidden, the list measures its rows as 0 high, and has nothing left to be scrolled. */
function keepPlaceWhileHidden(scroller: HTMLElement, signal: AbortSignal): void {
  let offset = 0
  let isAway = false
  let frame = 0
  const settle = (framesLeft: number) => {
    scroller.scrollTop = offset
    isAway = framesLeft > 0
    if (isAway) {
      frame = requestAnimationFrame(() => settle(framesLeft - 1))
    }
  }
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(frame)
    if (scroller.clientHeight === 0) {
      isAway = true
    } else if (isAway) {
      settle(offset > 0 ? FRAMES_TO_SETTLE : 0)
    }
  })
  observer.observe(scroller)
  const notePlace = () => {
    if (!isAway && scroller.clientHeight > 0) {
      offset = scroller.scrollTop
    }
  }
  const giveWay = () => {
    cancelAnimationFrame(frame)
    isAway = false
  }
  scroller.addEventListener('scroll', notePlace, { signal })
  scroller.addEventListener('wheel', giveWay, { signal, passive: true })
  scroller.addEventListener('touchmove', giveWay, { signal, passive: true })
  signal.addEventListener('abort', () => {
    observer.disconnect()
    cancelAnimationFrame(frame)
  })
}
