import { type RefObject, useEffect } from 'react'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'
import { releaseFocusOutOfSight } from '#/ui/list/releaseFocusOutOfSight'

/** Within so many frames of its return, a list has measured its rows again. */
const FRAMES_TO_SETTLE = 12
const SWIPE_START = 30

/** What a phone's list does by itself: keeps its place, and tells of a drag. */
export function useListInBrowser(
  listRef: RefObject<DocumentListRef | null>,
  onScrollBeginDrag: () => void,
): void {
  useEffect(() => {
    const scroller = listRef.current?.getScrollableNode() as HTMLElement | undefined
    if (!scroller) {
      return
    }
    const stop = new AbortController()
    keepPlaceWhileHidden(scroller, stop.signal)
    tellOfDrags(scroller, onScrollBeginDrag, stop.signal)
    keepSwipesFromFlinging(scroller, stop.signal)
    scroller.addEventListener('scroll', releaseFocusOutOfSight, { signal: stop.signal })
    return () => stop.abort()
  }, [listRef, onScrollBeginDrag])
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

/** Only of a person's scrolling: the list also moves by itself, as when rows come in above. */
function tellOfDrags(scroller: HTMLElement, onDrag: () => void, signal: AbortSignal): void {
  // The browser takes a pointer away when it begins to scroll with it.
  scroller.addEventListener('pointercancel', onDrag, { signal })
  scroller.addEventListener('wheel', onDrag, { signal, passive: true })
}

/** The browser flings a row's swipe on, unseen, and would spend the next tap on stopping that. */
function keepSwipesFromFlinging(scroller: HTMLElement, signal: AbortSignal): void {
  let start: Touch | undefined
  const onStart = ({ touches, target }: TouchEvent) => {
    start =
      touches.length === 1 && (target as Element).closest('[role=article]') ? touches[0] : undefined
  }
  const onMove = (event: TouchEvent) => {
    const { clientX, clientY } = event.touches[0]!
    const isSwipe =
      start &&
      Math.abs(clientX - start.clientX) > Math.max(SWIPE_START, Math.abs(clientY - start.clientY))
    if (isSwipe && event.cancelable) {
      event.preventDefault()
    }
  }
  scroller.addEventListener('touchstart', onStart, { signal, passive: true })
  scroller.addEventListener('touchmove', onMove, { signal, passive: false })
}
