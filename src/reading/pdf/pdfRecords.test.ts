/*
 * Checks the records made from highlights and outlines: escaped html, XFDF and the boxes read back
 * from it, sort offsets and the flattened table of contents. Only the first test needs a library;
 * the others call the functions directly.
 */
import { expect, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Box } from '#/foundations/documents/pdfBoxes'
import { readBoxes } from '#/foundations/documents/pdfPlaces'
import { convertPdftronTableOfContentToOurStructure } from '#/reading/pdf/outline'
import { createPDFHighlight, getPdfHighlightOffset } from '#/reading/pdf/pdfHighlights'
import { writeXfdf } from '#/reading/pdf/xfdf'

// Hoisted above the imports, so the variable is set before the imported modules are evaluated.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

test('a line that writes of HTML stays text', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
  const highlightText = 'write <img src="a"> here'
  const ids = { highlightId: 'h', parentId: 'doc', pdfId: 'p' }
  await expect(
    createPDFHighlight({ ...ids, highlightText, offset: 1, pdfData: '', pdfPageNum: 1 }),
  ).resolves.toMatchObject({
    content: highlightText,
    html: 'write &lt;img src=&quot;a&quot;&gt; here',
  })
})

test('an annotation is written as other clients read it, whatever its text holds', () => {
  const boxes: Box[] = [
    [10, 30, 90, 40],
    [5, 20, 50.5, 30],
  ]
  // The text imitates the end of its own element followed by another annotation. Unescaped, it
  // could add a box to those read back below.
  const text = '</contents><square page="0" rect="1,2,3,4"/> & more'
  const xfdf = writeXfdf(
    { page: 2, boxes, text },
    { name: 'n', highlightId: 'h1', color: [255, 191, 12] },
  )
  // Page 2 becomes 1, as XFDF counts pages from 0. The rect spans both boxes: least left 5, least
  // bottom 20, greatest right 90, greatest top 40.
  expect(xfdf).toContain('<highlight page="1" rect="5,20,90,40" color="#ffbf0c"')
  // Each box gives its upper two corners first, then the lower two, from left to right.
  expect(xfdf).toContain('coords="10,40,90,40,10,30,90,30,5,30,')
  expect(readBoxes(xfdf)).toEqual(boxes)
})

test.each([
  [
    'an area',
    '<square page="0" rect="30,40,10,20"><popup page="0" rect="0,0,9,9"/></square>',
    [[10, 20, 30, 40]],
  ],
  ['corners in another order', `<underline coords='1,2, 5,2, 5,4, 1,4' page='0'/>`, [[1, 2, 5, 4]]],
  ['broken corners', '<highlight page="0" coords="1,x,3" rect="1,2,3,4"/>', [[1, 2, 3, 4]]],
  ['no place', '<pdf-info version="2"/><highlight page="0"', []],
])('what another client stored: %s', (_, annotation, boxes) =>
  expect(readBoxes(`<xfdf><annots>${annotation}</annots></xfdf>`)).toEqual(boxes),
)

// For page 12 at 700, 1,000,000 - 700 is 999,300, which is put behind the 12. The first case also
// covers the cut fraction.
test.each([
  [3, 512.25, 3_999_487],
  [12, 700, 12_999_300],
])('on page %i at the height %d the offset is %i', (page, bottom, offset) =>
  expect(getPdfHighlightOffset(page, bottom)).toBe(offset),
)

test('an outline is listed depth first, and a mere heading leads to its first entry', () => {
  const leaf = (title: string, page: number) => ({ title, page, children: [] })
  // A has no page and takes 2 from A1, while B returns to level 1 after A's children.
  const entries = convertPdftronTableOfContentToOurStructure([
    { title: 'A', page: null, children: [leaf('A1', 2), leaf('A2', 3)] },
    leaf('B', 4),
  ])
  expect(
    entries.map((it) => `${it.id} ${it.headingLevel} ${it.headingDisplay} ${it.page}`),
  ).toEqual(['h__0 1 A 2', 'h__1 2 A1 2', 'h__2 2 A2 3', 'h__3 1 B 4'])
})
