import { type Ref, useCallback } from 'react'
import type { View } from 'react-native'
import { useLiveValueRef } from '#/foundations/hooks'
import type { MouseOnSheetOptions } from '#/ui/sheet/useMouseOnSheet'

/** A drag of fewer pixels is a click. */
const CLICK_TOLERANCE = 8

/**
 * What a browser adds to the drag gesture: the wheel scrolls the content, the focus brings the control
 * that gets it into view, and the end of a drag isn't taken for a click on the row below the pointer.
 */
export function useMouseOnSheet({
  isEnabled,
  position,
  points,
  topRowHeight,
  isContentOverscrolled,
}: MouseOnSheetOptions): Ref<View> | undefined {
  // The reference is taken once, when the sheet is drawn.
  const isScroller = useLiveValueRef(isEnabled)
  return useCallback(
    (view: View | null) => {
      const element = view as unknown as HTMLElement | null
      if (!element) {
        return
      }
      const scrollBy = (distance: number) => {
        // As with a finger, the sheet rises to its highest before its content moves.
        const { scrollEnd, highestPoint, openPoint } = points.value
        position.value = Math.min(Math.max(position.value - distance, scrollEnd), openPoint)
        isContentOverscrolled.value = position.value < highestPoint
      }
      const onWheel = (event: WheelEvent) => {
        if (!isScroller.current) {
          return
        }
        event.preventDefault()
        scrollBy(event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 16 : 1))
      }
      const onFocus = (event: FocusEvent) => {
        const target = event.target as HTMLElement
        const isInTopRow = target.closest('[role=toolbar]') !== null
        // The sheet itself has the focus while none of its controls does.
        const isWholeSheet = target.querySelector('[role=toolbar]') !== null
        const control = target.getBoundingClientRect()
        const contentTop = element.getBoundingClientRect().top + topRowHeight.value
        const isOutside = control.top < contentTop || control.bottom > window.innerHeight
        // A press gives the focus too: moved away just then, the control would miss its click.
        const isPressed = !target.matches(':focus-visible')
        if (isScroller.current && isOutside && !isInTopRow && !isWholeSheet && !isPressed) {
          scrollBy(control.top - (contentTop + window.innerHeight - control.height) / 2)
        }
      }
      // The browser scrolls to a focused control too, also what can't be scrolled by a person.
      const onScroll = (event: Event) => {
        const scrolled = event.target as HTMLElement
        // Set once more, it would end a scroll to the side.
        if (scrolled.scrollTop !== 0 && getComputedStyle(scrolled).overflowY === 'hidden') {
          scrolled.scrollTop = 0
        }
      }
      let pressedAt = { x: 0, y: 0 }
      const onPointerDown = (event: PointerEvent) => {
        pressedAt = { x: event.clientX, y: event.clientY }
      }
      const onClick = (event: MouseEvent) => {
        const isFromKeyboard = event.detail === 0
        const distance = Math.hypot(event.clientX - pressedAt.x, event.clientY - pressedAt.y)
        if (!isFromKeyboard && distance > CLICK_TOLERANCE) {
          event.stopPropagation()
          event.preventDefault()
        }
      }
      // The browser would fling on, unseen, and spend the first tap after the sheet on stopping that.
      // A flick is over before the drag gesture has begun, so the finger's own way tells.
      const onTouchMove = (event: TouchEvent) => {
        const { clientX, clientY } = event.touches[0]!
        const isPulledDown = clientY - pressedAt.y > Math.abs(clientX - pressedAt.x)
        if (
          isScroller.current &&
          isPulledDown &&
          !isContentOverscrolled.value &&
          event.cancelable
        ) {
          event.preventDefault()
        }
      }
      const listeners = new AbortController()
      const capture = { capture: true, signal: listeners.signal }
      element.addEventListener('wheel', onWheel, { passive: false, signal: listeners.signal })
      element.addEventListener('touchmove', onTouchMove, { ...capture, passive: false })
      element.addEventListener('focusin', onFocus, capture)
      element.addEventListener('scroll', onScroll, capture)
      element.addEventListener('pointerdown', onPointerDown, capture)
      element.addEventListener('click', onClick, capture)
      return () => listeners.abort()
    },
    [position, points, topRowHeight, isContentOverscrolled],
  )
}
