/*
 * Checks the turn count for rotations that go forward, wrap past zero or stay the same.
 */
import { expect, test } from 'vitest'
import { getHowManyTimesPdfShouldRotateClockWise } from '#/other-clients/pdfView'

test.each([
  [0, 270, 3],
  [270, 0, 1],
  [90, 270, 2],
  [90, 90, 0],
])('from %i to %i it is %i quarter turns', (pdfRotation, newRotation, turns) => {
  expect(getHowManyTimesPdfShouldRotateClockWise({ pdfRotation, newRotation })).toBe(turns)
})
