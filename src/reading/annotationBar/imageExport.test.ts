/*
 * Checks that isDrawing knows an SVG by its start alone, so a tag further on, as in the GIF row,
 * doesn't count.
 */
import { expect, test } from 'vitest'
import { isDrawing } from '#/reading/annotationBar/imageExport'

test.each([
  ['<svg xmlns="http://www.w3.org/2000/svg"/>', true],
  ['\uFEFF<?xml version="1.0"?><svg/>', true],
  ['\r\n  <svg/>', true],
  ['GIF89a <svg/>', false],
])('%j is painted before it is saved: %s', (content, isPainted) => {
  expect(isDrawing(Buffer.from(content).toString('base64'))).toBe(isPainted)
})
