/*
 * Moves a strip by mouse and brings it to rest at a multiple of the snap interval. A mouse drag is
 * followed from press to release and settled there, whereas a touch only has its starting offset
 * noted and is settled when scrolling ends. Both ways share the variables of one attached element,
 * and one abort signal removes the listeners.
 */
import { type Ref, useCallback } from 'react'
import type { ScrollView } from 'react-native'
import { isMotionOn } from '#/store/window/animationTiming'
import { onScrollEnd } from '#/ui/window/onScrollEnd.web'

/** A drag of fewer pixels is a click. */
const CLICK_TOLERANCE = 8

/** Lets a mouse draw a strip along, as a finger does; after either it comes to rest at a page. */
export function useStripRef(snapInterval: number): Ref<ScrollView> | undefined {
  return useCallback(
    (scrollView: ScrollView | null) => {
      const strip = scrollView?.getScrollableNode() as HTMLElement | undefined
      if (!strip) {
        return
      }
      let start: { x: number; offset: number } | undefined
      // Outlives the release, because the click that follows still has to know of the drag; the
      // next press clears it.
      let wasDragged = false
      let offsetAtTouch: number | undefined
      const rest = (offsetBefore: number) => {
        // Goes on in the direction of the movement: with an interval of 349, moving from 349 to
        // 400 rests at 698, and from 349 to 300 at 0.
        const direction = strip.scrollLeft > offsetBefore ? Math.ceil : Math.floor
        const x = direction(strip.scrollLeft / snapInterval) * snapInterval
        scrollView?.scrollTo({ x, animated: isMotionOn() })
      }
      const settle = () => {
        // Forgetting the offset keeps the scroll made by rest from settling again when it ends.
        if (offsetAtTouch !== undefined) {
          rest(offsetAtTouch)
          offsetAtTouch = undefined
        }
      }
      const onPointerDown = (event: PointerEvent) => {
        wasDragged = false
        offsetAtTouch = event.pointerType === 'mouse' ? undefined : strip.scrollLeft
        if (event.pointerType === 'mouse' && event.button === 0) {
          start = { x: event.clientX, offset: strip.scrollLeft }
        }
      }
      const onPointerMove = (event: PointerEvent) => {
        if (!start) {
          return
        }
        wasDragged ||= Math.abs(event.clientX - start.x) > CLICK_TOLERANCE
        if (wasDragged) {
          strip.scrollLeft = start.offset + start.x - event.clientX
        }
      }
      const onPointerUp = () => {
        if (start && wasDragged) {
          rest(start.offset)
        }
        start = undefined
      }
      const onClick = (event: MouseEvent) => {
        if (wasDragged) {
          event.stopPropagation()
          event.preventDefault()
        }
      }
      const preventDefault = (event: Event) => event.preventDefault()

      const stop = new AbortController()
      const { signal } = stop
      strip.addEventListener('pointerdown', onPointerDown, { signal })
      onScrollEnd(strip, settle, signal)
      strip.addEventListener('dragstart', preventDefault, { signal })
      // Capturing stops the click before it reaches a card.
      strip.addEventListener('click', onClick, { signal, capture: true })
      // On the window, so that a drag goes on outside the strip.
      window.addEventListener('pointermove', onPointerMove, { signal })
      window.addEventListener('pointerup', onPointerUp, { signal })
      return () => stop.abort()
    },
    [snapInterval],
  )
}
