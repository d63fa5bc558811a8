import { sumBy } from 'lodash-es'
import type { PdfLine } from '../library/documentTypes'

/** Code has lines of its own. */
const BETWEEN_PARAGRAPHS = /\n(?=<[hp])/

/**
 * The text of a PDF that says where its pages begin, so that the apps find a page in the text and the other way round.
 * The paragraphs bear the marks as attributes, since places in a text count its letters and elements: in one with
 * "0 310", the next two pages begin at its start and after 310 letters.
 *
 * @param pageStarts How many letters are before each page, and in the whole text.
 */
export function markPages(html: string, pageStarts: number[]): string {
  let page = 0
  let start = 0
  const markParagraph = (paragraph: string): string => {
    const marks: number[] = []
    const next = start + countLetters(paragraph) + 1
    for (; page < pageStarts.length && pageStarts[page]! < next; page++) {
      marks.push(pageStarts[page]! - start)
    }
    start = next
    return marks.length > 0
      ? paragraph.replace(/^<\w+/, `$& data-qv-pages="${marks.join(' ')}"`)
      : paragraph
  }
  return html.split(BETWEEN_PARAGRAPHS).map(markParagraph).join('\n')
}

/** The same for what was read before it was noted: only the lines say where they stand. */
export function estimatePageStarts(html: string, lines: PdfLine[]): number[] {
  const starts = [0]
  let before = 0
  for (const [place, middle] of lines) {
    const page = Math.floor(place / 1_000_000)
    while (starts.length < page) {
      starts.push(Math.round((before + middle) / 2))
    }
    before = middle
  }
  const end = sumBy(html.split('\n'), (paragraph) => countLetters(paragraph) + 1) - 1
  return [...starts, end]
}

const countLetters = (html: string): number =>
  html.replace(/<[^>]*>/g, '').replace(/&#?\w+;/g, '_').length
