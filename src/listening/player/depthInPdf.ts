import { clamp, sortedLastIndex } from 'lodash-es'
import type { Document, TtsPosition } from '#/foundations/documents/documentTypes'
import { globalState } from '#/store/state/globalState'

/** While a text is heard, it is asked for every few seconds. */
let last: { html: string; pageStarts: number[] } | undefined

/** How many letters are before each page, and in the whole text; none where it doesn't say so. */
function findPageStarts(html: string): number[] {
  if (last?.html !== html) {
    const pageStarts: number[] = []
    let letters = 0
    for (const paragraph of html.split('\n')) {
      const [, marks] = /^<\w+ data-qv-pages="([\d ]+)"/.exec(paragraph) ?? []
      pageStarts.push(...(marks?.split(' ').map((offset) => letters + Number(offset)) ?? []))
      letters += paragraph.replace(/<[^>]*>/g, '').replace(/&#?\w+;/g, '_').length
    }
    last = { html, pageStarts }
  }
  return last.pageStarts
}

/** How far into the pages of a PDF a word of its text stands, as the reading page counts where it shows the text. */
export function findDepthInPdf(
  { id }: Document,
  word: TtsPosition | undefined,
): number | undefined {
  const html = globalState.getState().transientDocumentsData[id]?.content
  const starts = html && word?.textPos !== undefined ? findPageStarts(html) : []
  if (starts.length < 2) {
    return undefined
  }
  const place = word!.textPos!
  const count = starts.length - 1
  const page = clamp(sortedLastIndex(starts, place), 1, count) - 1
  const [start, end] = [starts[page]!, starts[page + 1]!]
  return (page + clamp((place - start) / (end - start || 1), 0, 1)) / count
}
