import { difference } from 'lodash-es'
import { NOTE_SEPARATOR } from '#/foundations/text/joinVersions'

const splitSections = (text: string): string[] => (text.trim() ? text.split(NOTE_SEPARATOR) : [])

/** In whole lines: the letters of a short note may stand in any other. */
const holdsLines = (text: string, part: string): boolean =>
  !part.trim() || `\n${text}\n`.includes(`\n${part}\n`)

interface Versions {
  before?: string
  after?: string
  /** What others have made of `before` meanwhile. */
  current?: string
  /** What has been written here since `after`. It may be in `current`: sent, but without an answer. */
  later?: string[]
}

/**
 * Does to a text what was done between the other two, and keeps all that others have written. The own
 * text comes last, where the cursor is. Doing it again changes nothing.
 */
export function joinTexts({ before = '', after = '', current = '', later = [] }: Versions): string {
  if (current === before) {
    return after
  }
  const isDone = [after, ...later].some(
    (text) => holdsLines(current, text) && (text.includes(before) || !current.includes(before)),
  )
  if (after === before || isDone) {
    return current
  }
  if (holdsLines(after, current)) {
    return after
  }
  const [knownTexts, ownTexts, texts] = [before, after, current].map(splitSections) as [
    string[],
    string[],
    string[],
  ]
  const above = difference(knownTexts, texts).length > 0 && getTextAbove(before, current)
  return above
    ? `${above}\n\n${after}`.trim()
    : [...difference(texts, knownTexts, ownTexts), ...ownTexts].join(NOTE_SEPARATOR)
}

/** What a note has got on top since it was `earlierText`. That is where the assistant writes. */
export function getTextAbove(earlierText: string, text: string): string {
  if (!earlierText.trim()) {
    return text.trim()
  }
  const ending = [earlierText, earlierText.trim()]
    .map((it) => `\n\n${it}`)
    .find((it) => text.endsWith(it))
  return ending ? text.slice(0, -ending.length).trim() : ''
}
