import { getDirection } from '#/foundations/text/getDirection'

/**
 * How a row divides a title and its tags into a first line and the rest. Where a line ends is only
 * known once a text is laid out, so the rule starts from laid-out lines, in which marks surround
 * every tag name.
 */

/** Letters of a script that no title is written in. */
export const TAG_START = '\u{10309}'
export const TAG_END = '\u{10320}'

export interface TitleLayout {
  titleTopRow: string
  /** The rest of the title; empty when the first line holds it whole. */
  otherTitleRows: string
  /** How many tags stand on the first line. */
  topTagCount: number
}

const upToFirstTag = (line: string): string => line.split(TAG_START, 1)[0]!

export function splitTitle(lines: string[]): TitleLayout {
  const [firstLine = '', ...otherLines] = lines
  if (firstLine.includes(TAG_START)) {
    return {
      titleTopRow: upToFirstTag(firstLine),
      otherTitleRows: '',
      topTagCount: firstLine.match(WHOLE_TAG)?.length ?? 0,
    }
  }
  const lineWithTag = otherLines.findIndex((line) => line.includes(TAG_START))
  const otherTitleRows = otherLines
    .slice(0, lineWithTag === -1 ? undefined : lineWithTag + 1)
    .map(upToFirstTag)
    .join('')
    .trim()
  return {
    titleTopRow: firstLine,
    otherTitleRows: goOnInDirection(getDirection(firstLine), otherTitleRows),
    topTagCount: 0,
  }
}

/** Alone, a line of Arabic that begins with a name in Latin letters would run the other way. */
const goOnInDirection = (direction: 'ltr' | 'rtl', text: string): string =>
  text === '' || getDirection(text) === direction ? text : DIRECTION_MARKS[direction] + text

const DIRECTION_MARKS = { ltr: '\u200e', rtl: '\u200f' }

const WHOLE_TAG = new RegExp(`${TAG_START}[^${TAG_END}]*${TAG_END}`, 'gu')

/** Breaks as a browser does, as far as a row's first lines need it. */
export function breakIntoLines({
  title,
  tagNames,
  width,
  measureTitle,
  measureTag,
}: {
  title: string
  tagNames: string[]
  width: number
  measureTitle: (text: string) => number
  measureTag: (name: string) => number
}): string[] {
  const lines = ['']
  let free = width
  const add = (text: string, size: number, trailingSpace = 0) => {
    if (size > free && lines.at(-1) !== '') {
      lines.push('')
      free = width
    }
    lines[lines.length - 1] += text
    free -= size + trailingSpace
  }

  const space = measureTitle(' ')
  for (const word of title.split(' ')) {
    const size = measureTitle(word)
    if (size <= width) {
      add(`${word} `, size, space)
      continue
    }
    // Scripts without spaces, and addresses, break anywhere.
    for (const letter of `${word} `) {
      add(letter, measureTitle(letter))
    }
  }
  for (const name of tagNames) {
    add(`${TAG_START}${name}${TAG_END}`, measureTag(name))
  }
  return lines
}
