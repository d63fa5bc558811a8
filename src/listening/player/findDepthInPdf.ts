import { clamp, sortedLastIndex } from 'lodash-es'
import type { Document, TtsPosition } from '#/foundations/documents/documentTypes'
import { readPdfText } from '#/foundations/text/readPdfText'
import { globalState } from '#/store/state/globalState'

/** How far into the pages of a PDF a word of its text stands, as the reading page counts where it shows the text. */
export function findDepthInPdf(
  { id }: Document,
  word: TtsPosition | undefined,
): number | undefined {
  const html = globalState.getState().transientDocumentsData[id]?.content
  const { textPos, paraIndex = 0 } = word ?? {}
  const starts = html && textPos !== undefined ? readPdfText(html).pageStarts : []
  if (starts.length < 2) {
    return undefined
  }
  // The voice doesn't count the ends of paragraphs.
  const place = textPos! + paraIndex
  const count = starts.length - 1
  const page = clamp(sortedLastIndex(starts, place), 1, count) - 1
  const [start, end] = [starts[page]!, starts[page + 1]!]
  return (page + clamp((place - start) / (end - start || 1), 0, 1)) / count
}
