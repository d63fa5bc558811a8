import { difference, takeWhile } from 'lodash-es'
import { NOTE_SEPARATOR } from '#/foundations/text/joinVersions'

const splitSections = (text: string): string[] => (text.trim() ? text.split(NOTE_SEPARATOR) : [])

/** In whole lines: the letters of a short note may stand in any other. */
const holdsLines = (text: string, part: string): boolean =>
  !part.trim() || `\n${text}\n`.includes(`\n${part.replace(/^\n+|\n+$/g, '')}\n`)

const leaveOutBlankTop = (text: string): string => text.replace(/^\n+/, '')

const joinSections = (above: string[], below: string[]): string =>
  above.length > 0
    ? [...above, ...below.map(leaveOutBlankTop)].join(NOTE_SEPARATOR)
    : below.join(NOTE_SEPARATOR)

/** The lines that all have at the top, unless others have only put notes of their own below. */
function findBeginning([before, after, current]: [string, string, string]): string {
  const [knownLines, ownLines, lines] = [before, after, current].map((it) => it.split('\n'))
  const known = takeWhile(
    knownLines,
    (line, index) => line === ownLines![index] && line === lines![index],
  )
  const beginning = known.map((it) => `${it}\n`).join('')
  const isFollowedByOthers = /^\n*---\n/.test(current.slice(beginning.length))
  return beginning.trim() && !isFollowedByOthers ? beginning : ''
}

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
  const beginning = findBeginning([before, after, current])
  if (beginning) {
    const leaveOut = (text: string) => text.slice(beginning.length).replace(/^\n*---\n+/, '')
    const rest = joinTexts({
      before: leaveOut(before),
      after: leaveOut(after),
      current: leaveOut(current),
      later: later.filter((it) => it.startsWith(beginning)).map(leaveOut),
    })
    return beginning + rest
  }
  const [knownTexts, ownTexts, texts] = [before, after, current].map(splitSections) as [
    string[],
    string[],
    string[],
  ]
  const above = difference(knownTexts, texts).length > 0 && getTextAbove(before, current)
  return above
    ? `${above}\n\n${leaveOutBlankTop(after)}`.trim()
    : joinSections(difference(texts, knownTexts, ownTexts), ownTexts)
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
