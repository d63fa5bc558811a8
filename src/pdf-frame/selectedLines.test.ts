/*
 * Checks by two tables how selected text is cleaned and how its boxes become lines. Boxes are
 * left, bottom, right, top. At a height of 10, words 4 apart join, as the limit is 15, while cells
 * 40 apart don't. The raised figure overlaps its line by 5, over half its own height of 7; lines
 * that touch overlap by only 1.
 */
import { expect, test } from 'vitest'
import type { Box } from '#/foundations/documents/pdfBoxes'
import { findCompounds } from '#/foundations/text/endPdfLine'
import { cleanText, joinIntoLines } from '#/pdf-frame/selectedLines'

/**
 * The table expects a hyphen from these words to outlast a line's end, as in `sum-of-squares`,
 * while `well-estab-` loses its last.
 */
const compounds = findCompounds('A sum-of-squares in the real-world')

// biome-ignore format: a table
test.each([
  ['the ﬁrst\nﬂoor ', 'the first floor'],
  ['extra-\nordinary', 'extraordinary'],
  ['Anglo-\nSaxon, 1914-\n1918', 'Anglo-Saxon, 1914-1918'],
  ['Hard-\nund Software, short-\nor long-term, the col-\nor of it', 'Hard- und Software, short- or long-term, the color of it'],
  ['sum-of-\nsquares, Real-\nworld, well-estab-\nlished', 'sum-of-squares, Real-world, well-established'],
  ['a dash -\nand on', 'a dash - and on'],
  ['日本の\nテキスト', '日本のテキスト'],
  ['x²\u0000 ½', 'x² ½'],
])('%j is stored as %j', (selected, stored) => 
  expect(cleanText(selected, compounds)).toBe(stored),
)

// biome-ignore format: a table
test.each<[string, boolean, Box[], Box[]]>([
  ['words of a line', false, [[0, 0, 20, 10], [24, 0, 50, 10]], [[0, 0, 50, 10]]],
  ['a raised figure', false, [[0, 0, 20, 10], [20, 5, 24, 12]], [[0, 0, 24, 12]]],
  ['lines that touch', false, [[0, 9, 50, 19], [0, 0, 50, 10]], [[0, 9, 50, 19], [0, 0, 50, 10]]],
  ['cells of a table', false, [[0, 0, 20, 10], [60, 0, 80, 10]], [[0, 0, 20, 10], [60, 0, 80, 10]]],
  ['sideways lines', true, [[0, 0, 10, 20], [0, 24, 10, 50], [12, 0, 22, 50]], [[0, 0, 10, 50], [12, 0, 22, 50]]],
])('the boxes of %s', (_, isSideways, boxes, lines) =>
  expect(joinIntoLines(boxes.map((box) => ({ box, isSideways })))).toEqual(lines),
)
