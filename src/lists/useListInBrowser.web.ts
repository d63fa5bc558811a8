import { type RefObject, useEffect } from 'react'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'
import { releaseFocusOutOfSight } from '#/ui/list/releaseFocusOutOfSight'
import { useKeptPlace } from '#/ui/list/useKeptPlace'

const SWIPE_START = 30

/** What a phone's list does by itself: keeps its place, and tells of a drag. */
export function useListInBrowser(
  listRef: RefObject<DocumentListRef | null>,
  onScrollBeginDrag: () => void,
): void {
  useKeptPlace(listRef)
  useEffect(() => {
    const scroller = listRef.current?.getScrollableNode() as HTMLElement | undefined
    if (!scroller) {
      return
    }
    const stop = new AbortController()
    tellOfDrags(scroller, onScrollBeginDrag, stop.signal)
    keepSwipesFromFlinging(scroller, stop.signal)
    scroller.addEventListener('scroll', releaseFocusOutOfSight, { signal: stop.signal })
    return () => stop.abort()
  }, [listRef, onScrollBeginDrag])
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
