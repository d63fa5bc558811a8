import { minBy } from 'lodash-es'
import type { Box } from '#/content-frame/messages'
import { fromStart } from '#/foundations/layout/sides'

export const BAR_WIDTH = 50
export const BAR_RIGHT = 16
const USUAL_BOTTOM = 190
/** Room for what lies at the edges of the screen. */
const TOP_EDGE = 16
const BOTTOM_EDGE = 50

/** How far above the bottom the bar stands: as usual, unless it would cover a handle of its highlight. */
export function placeBar(
  screen: { width: number; height: number },
  barHeight: number,
  handles: Box[],
): number {
  const middle = fromStart(screen.width - BAR_RIGHT - BAR_WIDTH / 2, screen.width)
  const inColumn = handles.filter(
    ({ left, right }) => right > middle - BAR_WIDTH / 2 && left < middle + BAR_WIDTH / 2,
  )
  // A turned phone has no room for the usual distance.
  const usualTop = Math.max(TOP_EDGE, screen.height - USUAL_BOTTOM - barHeight)
  const tops = [usualTop, ...inColumn.flatMap(({ top, bottom }) => [top - barHeight, bottom])]
  const free = tops.filter(
    (top) =>
      top >= TOP_EDGE &&
      top + barHeight <= screen.height - BOTTOM_EDGE &&
      inColumn.every((box) => box.bottom <= top || box.top >= top + barHeight),
  )
  const top = minBy(free, (top) => Math.abs(top - usualTop)) ?? usualTop
  return screen.height - top - barHeight
}
