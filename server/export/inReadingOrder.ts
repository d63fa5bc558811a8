import { minBy } from 'lodash-es'
import type { Content, Document } from '../library/documentTypes'

/** An offset in a chunked book counts only the chapters that the app had loaded. */
export function inReadingOrder(
  highlights: Document[],
  document: Document,
  content: Content | undefined,
): Document[] {
  const getPlace = document.source_specific_data?.epub?.is_chunked
    ? getStart
    : (highlight: Document) => [getTextOffset(highlight, content), highlight.offset ?? 0]
  return highlights
    .map((highlight) => ({ highlight, place: getPlace(highlight) }))
    .sort((a, b) => compare(a.place, b.place))
    .map(({ highlight }) => highlight)
}

/** One that was made on a page of a PDF counts in that page. */
export const getTextOffset = (
  { offset = 0, source_specific_data }: Document,
  content: Content | undefined,
): number =>
  source_specific_data?.pdf_highlight
    ? (minBy(content?.pdfLines, ([place]) => Math.abs(place - offset))?.[1] ?? 0)
    : offset

/** "3/0/12:40,..." starts at offset 40 in child 3 of child 0 of top-level node 12. */
export function getStart({ location = '' }: Pick<Document, 'location'>): number[] {
  const [path = '', offset = ''] = location.split(',')[0]!.split(':')
  return [...path.split('/').reverse(), offset].map((part) => Number.parseInt(part, 10) || 0)
}

function compare(a: number[], b: number[]): number {
  const index = a.findIndex((value, at) => value !== b[at])
  return index < 0 ? a.length - b.length : a[index]! - (b[index] ?? -1)
}
