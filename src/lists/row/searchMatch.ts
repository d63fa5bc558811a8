import { unescape as unescapeHtml } from 'lodash-es'
import type { SearchMatches } from '#/foundations/documents/documentTypes'
import { toIndexedText } from '#/search/extractTextContent'

export interface SearchMatchRun {
  text: string
  isMatch: boolean
}

const ELEMENT = /<(\w+)[^>]*>(.*?)<\/\1>/gs

/** Matched words stand in "mark" elements; any other element is reported and left out. */
export function parseSearchMatch(
  snippet: string,
  reportStrayElement: (position: number) => void,
): SearchMatchRun[] {
  const runs: SearchMatchRun[] = []
  const add = (text: string, isMatch: boolean) => {
    if (text) {
      runs.push({ text: unescapeHtml(text), isMatch })
    }
  }
  let end = 0
  for (const { 0: element, 1: name, 2: text = '', index } of snippet.matchAll(ELEMENT)) {
    add(snippet.slice(end, index), false)
    if (name === 'mark') {
      add(text, true)
    } else {
      reportStrayElement(runs.length)
    }
    end = index + element.length
  }
  add(snippet.slice(end), false)
  return runs
}

/** Nothing once the author has been corrected: what was found is the name before. */
export const getAuthorMatch = (
  { author: searched, author_match }: SearchMatches,
  author: string,
): string | null | undefined =>
  toIndexedText(searched ?? '') === toIndexedText(author) ? author_match : undefined

const ELLIPSIS = '...'

/** Leaves out words before the first match, so that it ends within so many characters. */
export function bringMatchIntoView(runs: SearchMatchRun[], room: number): SearchMatchRun[] {
  const [lead, match] = runs
  if (!lead || lead.isMatch || !match?.isMatch || lead.text.length + match.text.length <= room) {
    return runs
  }
  const keptLength = Math.max(0, room - match.text.length - ELLIPSIS.length)
  const kept = lead.text.slice(lead.text.length - keptLength - 1)
  // From the next whole word; some scripts set no blanks between them.
  const text = ELLIPSIS + kept.replace(/^\S*\s|^./u, '')
  return [{ text, isMatch: false }, ...runs.slice(1)]
}
