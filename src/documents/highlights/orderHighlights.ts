import { sortBy } from 'lodash-es'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { compareSerializedLocations } from '#/foundations/documents/serializedLocations'
import { type PdfText, readPdfText } from '#/foundations/text/readPdfText'

/**
 * As they stand in their document. An offset in a book counts only the chapters that were loaded.
 *
 * @param options.html Of a PDF, whose highlights count in its pages or in its text.
 */
export function orderHighlights(
  highlights: readonly Highlight[],
  { isChunked, html }: { isChunked: boolean; html?: string },
): Highlight[] {
  if (isChunked) {
    return [...highlights].sort((a, b) => compareSerializedLocations(a.location, b.location) ?? 0)
  }
  const onPages = highlights.filter(getPdfPage)
  const text =
    html && onPages.length > 0 && onPages.length < highlights.length ? readPdfText(html) : undefined
  return sortBy(
    highlights,
    (highlight) => (text && findInText(highlight, text)) ?? highlight.offset ?? -1,
    ({ offset }) => offset,
  )
}

const getPdfPage = ({ source_specific_data }: Highlight): number | undefined =>
  source_specific_data?.pdf_highlight?.['page'] as number | undefined

/** Of one on a page. */
function findInText(highlight: Highlight, { text, pageStarts }: PdfText): number | undefined {
  const page = getPdfPage(highlight)
  const [start, end, nextEnd] = page ? pageStarts.slice(page - 1) : []
  if (start === undefined) {
    return undefined
  }
  const words = (highlight.content ?? '').split(/\s+/)
  // A note follows its paragraph, which may end on the next page.
  const place = text.slice(start, nextEnd).indexOf(words.join(' '))
  return start + (place < 0 ? findWords(text.slice(start, end), words) : place)
}

/** The text may have them otherwise, as over the end of a paragraph: then their beginning tells the place. */
function findWords(text: string, words: string[]): number {
  const place = text.indexOf(words.join(' '))
  return place < 0 ? findWords(text, words.slice(0, words.length / 2)) : place
}
