import { useEffect, useLayoutEffect, useRef } from 'react'
import type { UseSnapping } from '#/digest/pager/snapping.types'
import { useLiveValueRef } from '#/foundations/hooks'

const MARK_STYLE =
  'position: absolute; width: 1px; height: 1px; scroll-snap-align: start; scroll-snap-stop: always'

/** The browser snaps to marks of their own: the pages come and go, and are used again elsewhere. */
export const useSnapping: UseSnapping = (list, offsets, onSettle) => {
  const latestOnSettle = useLiveValueRef(onSettle)
  const marks = useRef<HTMLElement[]>([])

  useLayoutEffect(() => {
    const scroller = list.current?.getScrollableNode() as HTMLElement
    for (const mark of marks.current.splice(offsets.length)) {
      mark.remove()
    }
    for (const [index, offset] of offsets.entries()) {
      // The browser stays with the mark that it rests on, so marks are moved and not made anew.
      const mark = (marks.current[index] ??= scroller.appendChild(document.createElement('div')))
      mark.style.cssText = `${MARK_STYLE}; top: ${offset}px`
    }
  }, [list, offsets])

  useEffect(() => {
    const scroller = list.current?.getScrollableNode() as HTMLElement
    Object.assign(scroller.style, { scrollSnapType: 'y mandatory', outline: 'none' })
    // The arrow keys scroll what has the focus.
    scroller.tabIndex = -1
    scroller.focus({ preventScroll: true })
    const settle = () => latestOnSettle.current?.(scroller.scrollTop)
    scroller.addEventListener('scrollend', settle)
    return () => scroller.removeEventListener('scrollend', settle)
  }, [list, latestOnSettle])

  return {}
}
