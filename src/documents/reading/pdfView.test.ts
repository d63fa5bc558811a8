import { expect, test } from 'vitest'
import { getNewPdfRotation } from '#/documents/reading/pdfView'
import { getHowManyTimesPdfShouldRotateClockWise } from '#/other-clients/pdfView'

test.each([
  [undefined, 90, 270],
  [0, 90, 270],
  [90, 180, 0],
  [180, 270, 90],
  [270, 0, 180],
])('from %s a turn to the right gives %i, to the left %i', (rotation, right, left) => {
  expect([getNewPdfRotation(rotation), getNewPdfRotation(rotation, true)]).toEqual([right, left])
})

test.each([
  [0, 270, 3],
  [270, 0, 1],
  [90, 270, 2],
  [90, 90, 0],
])('from %i to %i it is %i quarter turns', (pdfRotation, newRotation, turns) => {
  expect(getHowManyTimesPdfShouldRotateClockWise({ pdfRotation, newRotation })).toBe(turns)
})
