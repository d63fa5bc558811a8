import { clamp } from 'lodash-es'
import { useEffect, useLayoutEffect, useRef } from 'react'
import type { UseSnapping } from '#/digest/pager/snapping.types'
import { useLiveValueRef } from '#/foundations/hooks'
import { releaseFocusOutOfSight } from '#/ui/list/releaseFocusOutOfSight'
import { onScrollEnd } from '#/ui/window/onScrollEnd.web'

const MARK_STYLE = 'position: absolute; width: 1px; height: 1px; scroll-snap-stop: always'

/** A touchpad goes on reporting long after the fingers have left; only a pause ends its flick. */
const WHEEL_PAUSE_MS = 150
const KEY_DIRECTIONS: Partial<Record<string, number>> = {
  ArrowUp: -1,
  PageUp: -1,
  ArrowDown: 1,
  PageDown: 1,
}

/** The browser snaps to marks of their own: the pages come and go, and are used again elsewhere. */
export const useSnapping: UseSnapping = (list, offsets, { onTurn, onSettle, movedPage }) => {
  const latestOnTurn = useLiveValueRef(onTurn)
  const latestOnSettle = useLiveValueRef(onSettle)
  const marks = useRef<HTMLElement[]>([])
  /** The page on which a finger came down, until the list rests again. */
  const touchedPage = useRef<number>(undefined)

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
    if (movedPage !== undefined && touchedPage.current !== undefined) {
      touchedPage.current = movedPage
    }
    offerMarks(marks.current, touchedPage.current)
    if (movedPage !== undefined) {
      // The list has followed its card already, but found no mark there.
      scroller.scroll({ top: offsets[movedPage], behavior: 'instant' })
    }
  }, [list, offsets, movedPage])

  useEffect(() => {
    const scroller = list.current?.getScrollableNode() as HTMLElement
    Object.assign(scroller.style, { scrollSnapType: 'y mandatory', outline: 'none' })
    scroller.tabIndex = -1
    // A new digest may come below a note that somebody is writing.
    if (!isCovered(scroller)) {
      scroller.focus({ preventScroll: true })
    }
    const stop = new AbortController()
    const { signal } = stop
    const getPage = () => {
      const distances = marks.current.map(({ offsetTop }) =>
        Math.abs(offsetTop - scroller.scrollTop),
      )
      return distances.indexOf(Math.min(...distances))
    }
    const goTo = (page: number) => {
      const mark = marks.current[page]
      if (mark) {
        // Not `scrollTo`, which the list replaces with its own.
        scroller.scroll({ top: mark.offsetTop, behavior: 'smooth' })
      }
    }

    const getAllowedPage = () => {
      const from = touchedPage.current
      return from === undefined ? getPage() : clamp(getPage(), from - 1, from + 1)
    }
    const setTouchedPage = (page: number | undefined) => {
      touchedPage.current = page
      offerMarks(marks.current, page)
    }

    const settle = () => {
      const page = getPage()
      const place = Math.min(
        marks.current[page]!.offsetTop,
        scroller.scrollHeight - scroller.clientHeight,
      )
      // A drag has an end of its own, before the glide.
      if (Math.abs(scroller.scrollTop - place) > 1) {
        return
      }
      if (page === getAllowedPage()) {
        setTouchedPage(undefined)
        latestOnSettle.current?.(scroller.scrollTop)
      } else {
        // The glide had chosen its mark before that was withdrawn.
        goTo(getAllowedPage())
      }
    }
    // Not passive: the browser then waits with the scrolling until the page is noted.
    scroller.addEventListener('touchstart', () => setTouchedPage(getAllowedPage()), {
      signal,
      passive: false,
    })
    scroller.addEventListener('click', () => setTouchedPage(undefined), { signal })
    onScrollEnd(scroller, settle, signal)
    scroller.addEventListener('scroll', releaseFocusOutOfSight, { signal })
    onWheelOrKey(scroller.closest<HTMLElement>('[role=main]') ?? scroller, signal, (direction) => {
      latestOnTurn.current?.()
      setTouchedPage(undefined)
      goTo(getPage() + direction)
    })
    return () => stop.abort()
  }, [list])

  return {}
}

/** By a sheet or an open document, which has the keys. */
const isCovered = (element: HTMLElement) => element.closest('[aria-hidden=true]') !== null

/**
 * A hard flick can be past the next mark before the browser looks for one, whatever that mark says
 * about stopping. So a finger finds no marks but those of its page and the two beside it.
 */
function offerMarks(marks: HTMLElement[], touchedPage: number | undefined): void {
  for (const [page, { style }] of marks.entries()) {
    const isOffered = touchedPage === undefined || Math.abs(page - touchedPage) <= 1
    style.scrollSnapAlign = isOffered ? 'start' : 'none'
  }
}

/** Left to itself, the browser snaps back from a short turn of the wheel, and hears no key in the header. */
function onWheelOrKey(
  screen: HTMLElement,
  signal: AbortSignal,
  turn: (direction: number) => void,
): void {
  let lastWheelAt = Number.NEGATIVE_INFINITY
  const onWheel = (event: WheelEvent) => {
    // With the control key it zooms.
    if (event.deltaY !== 0 && !event.ctrlKey) {
      event.preventDefault()
      if (event.timeStamp - lastWheelAt > WHEEL_PAUSE_MS) {
        turn(Math.sign(event.deltaY))
      }
      lastWheelAt = event.timeStamp
    }
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const direction = KEY_DIRECTIONS[event.key]
    // A pressed button may have gone, or been disabled, and left the focus to nobody.
    const isOurs =
      event.target === document.body
        ? screen.checkVisibility({ visibilityProperty: true }) && !isCovered(screen)
        : screen.contains(event.target as Node)
    if (direction && isOurs) {
      event.preventDefault()
      turn(direction)
    }
  }
  screen.addEventListener('wheel', onWheel, { signal, passive: false })
  document.addEventListener('keydown', onKeyDown, { signal })
}
