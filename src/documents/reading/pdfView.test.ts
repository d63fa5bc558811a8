/*
 * Each row gives a starting rotation and the results of a right and a left turn; undefined has to
 * behave like 0.
 */
import { expect, test } from 'vitest'
import { getNewPdfRotation } from '#/documents/reading/pdfView'

test.each([
  [undefined, 90, 270],
  [0, 90, 270],
  [90, 180, 0],
  [180, 270, 90],
  [270, 0, 180],
])('from %s a turn to the right gives %i, to the left %i', (rotation, right, left) => {
  expect([getNewPdfRotation(rotation), getNewPdfRotation(rotation, true)]).toEqual([right, left])
})
