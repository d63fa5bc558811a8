/*
 * Checks the marks for page starts against small PDFs that are written, read by `readPdf` and
 * marked here. One test takes the exact starts, the other the estimate from the lines alone.
 */
import { expect, test } from 'vitest'
import { writeLines, writePdf } from '../../tests/pdf/writePdf'
import { estimatePageStarts, markPages } from './markPages'
import { readPdf } from './readPdf'

test('the text of a PDF says where its pages begin, also within a paragraph and where some have no words', async () => {
  const pages = [
    ['Tides & lamps are read from'],
    ['the wall by the old harbour.', 'Nobody has asked <why>.'],
    [],
    ['See https://a.example/tides.'],
    [],
  ]
  const { html, pageStarts } = await readPdf(
    writePdf(pages.map((lines) => ({ content: writeLines(lines) }))),
  )
  const marked = markPages(html, pageStarts)
  expect(marked.replace(/ data-qv-pages="[^"]*"/g, '')).toBe(html)
  // "Tides & lamps are read from" has 27 letters and a blank follows, so the second page begins at
  // 28. The empty third page begins where the fourth does, hence "0 0"; the empty fifth and the
  // end of the text share 28.
  expect(marked).toBe(
    '<p data-qv-pages="0 28">Tides &amp; lamps are read from the wall by the old harbour. Nobody has asked &lt;why&gt;.</p>\n' +
      '<p data-qv-pages="0 0 28 28">See <a href="https://a.example/tides">https://a.example/tides</a>.</p>',
  )
})

test('a text from before it was noted where its pages begin has them within a line of there', async () => {
  const pages = Array.from({ length: 5 }, (_, page) =>
    Array.from(
      { length: 3 + 9 * page },
      (_, line) => `Line ${line} of page ${page}, by the harbour.`,
    ),
  )
  const { html, lines, pageStarts } = await readPdf(
    writePdf(pages.map((text) => ({ content: writeLines(text) }))),
  )
  const estimated = estimatePageStarts(html, lines)
  expect(estimated).toHaveLength(pageStarts.length)
  for (const [index, start] of pageStarts.entries()) {
    // A line has 33 or 34 letters, so 30 is less than one.
    expect(Math.abs(estimated[index]! - start)).toBeLessThan(30)
  }
})
