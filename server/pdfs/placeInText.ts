import { minBy } from 'lodash-es'
import type { Content, Document } from '../library/documentTypes'

/** So many signs of the text are before a highlight, which may have been made on a page of the PDF. */
export function placeInText(
  { offset = 0, source_specific_data }: Document,
  content?: Content,
): number {
  return source_specific_data?.pdf_highlight
    ? (minBy(content?.pdfLines, ([place]) => Math.abs(place - offset))?.[1] ?? 0)
    : offset
}
