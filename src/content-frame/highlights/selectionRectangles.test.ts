/*
 * Checks that the rectangles are cut so that their total area equals the area of their union,
 * without double counting. For the crossing bars, 27 + 27 less the shared 9 gives 45.
 */
import { expect, test } from 'vitest'
import { makeIntoNonOverlappingRects } from '#/content-frame/highlights/selectionRectangles'

const rect = (left: number, top: number, right: number, bottom: number) => ({
  ...{ left, top, right, bottom },
})

test.each([
  ['apart', [rect(0, 0, 9, 9), rect(0, 9, 9, 18)], 2 * 81],
  ['overlapping lines', [rect(0, 8, 9, 18), rect(0, 0, 9, 10)], 9 * 18],
  ['one inside the other', [rect(0, 0, 9, 9), rect(3, 3, 6, 6)], 81],
  ['across', [rect(0, 3, 9, 6), rect(3, 0, 6, 9)], 27 + 18],
])('rectangles %s cover each point once', (_name, rects, area) => {
  const pieces = makeIntoNonOverlappingRects(rects)
  const sum = pieces.reduce(
    (total, { left, top, right, bottom }) => total + (right - left) * (bottom - top),
    0,
  )
  expect(sum).toBe(area)
  const isCovered = (x: number, y: number) =>
    pieces.filter((p) => p.left < x && x < p.right && p.top < y && y < p.bottom).length
  // The point lies inside the union in all four cases; equal areas alone could hide a gap offset
  // by an overlap.
  expect(isCovered(4.5, 4.5)).toBe(1)
})
