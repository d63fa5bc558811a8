import { sortBy, sumBy } from 'lodash-es'
import { mostCommon } from '../../src/foundations/text/mostCommon'
import { HEADING_SIZE, type PageLine } from '../../src/foundations/text/removeRunningHeads'
import { isProse } from '../saving/flowProse'
import type { Block } from './joinParagraphs'

/** Of all letters. More are a letter, a script or a novel that was written as on a typewriter. */
const MOST_TYPED = 0.8
/** In heights of the letters. */
const CLOSE = 1.6
const WIDEST_GAP = 4
/** In steps from line to line. A wider one has an empty line in it. */
const WIDEST_STEP = 1.6
/** Other fonts may have so few letters in a file that all are equally wide. */
const FEWEST_SIGNS = 3
/** On a line of its own. Names and dates that are typed into a form begin otherwise, and have no such signs. */
const COMMAND = /^\p{Ll}|[=/\\{}<>$#_;|*&"`~^]|\w\(|\s-+\p{L}/u
const ADDRESS = /^\S*(\/\/|@|www\.|doi)\S*$/i

/** Program code and commands: lines in letters that are all equally wide, but for those of a sentence. */
export function findListings(
  pages: PageLine[][],
  bodySize: number,
  ended: Set<PageLine>,
): PageLine[][] {
  const lines = pages.flat()
  const isCode = ({ typed, size }: PageLine) =>
    typed !== undefined && size < bodySize * HEADING_SIZE
  const count = (some: PageLine[]) => sumBy(some, ({ text }) => text.length)
  if (count(lines.filter((it) => it.typed)) > count(lines) * MOST_TYPED) {
    return []
  }
  // A name or a command can fill a line of its sentence.
  const runsInto = (last: PageLine | undefined, line: PageLine | undefined) =>
    last && line && isClose(last, line) && !last.text.endsWith(':') && !ended.has(last)
  const isInSentence = (start: number, end: number) => {
    const begins = runsInto(lines[start - 1], lines[start])
    const goesOn = /^\p{Ll}/u.test(lines[end]?.text ?? '') && runsInto(lines[end - 1], lines[end])
    // So can a long address, in several lines.
    const isAddress = /^\S*\/\S*$/.test(
      lines
        .slice(start, end)
        .map(({ text }) => text.trim())
        .join(''),
    )
    return end - start === 1 ? begins || goesOn : isAddress && begins && goesOn
  }
  return listRuns(lines, isCode).flatMap(([start, end]) => {
    const run = lines.slice(start, end)
    return isListing(run) && !isInSentence(start, end) ? [run] : []
  })
}

/** From their first lines to those after them. */
function listRuns(lines: PageLine[], isCode: (line: PageLine) => boolean): [number, number][] {
  const runs: [number, number][] = []
  for (const [index, line] of lines.entries()) {
    const last = lines[index - 1]
    if (!isCode(line)) {
      continue
    }
    if (last && isCode(last) && follows(last, line)) {
      runs.at(-1)![1] = index + 1
    } else {
      runs.push([index, index + 1])
    }
  }
  return runs
}

const isClose = (last: PageLine, line: PageLine): boolean =>
  last.page === line.page && Math.abs(last.bottom - line.bottom) < line.size * CLOSE

function follows(last: PageLine, line: PageLine): boolean {
  const gap = last.bottom - line.bottom
  return last.page === line.page
    ? gap > 0 && gap < line.size * WIDEST_GAP
    : last.page === line.page - 1
}

function isListing(run: PageLine[]): boolean {
  const text = run.map(({ typed }) => typed).join('\n')
  const signs = new Set(text.replace(/\s/g, ''))
  return (
    // One word may be what the text below it explains.
    /\S\s+\S/.test(text) &&
    signs.size >= FEWEST_SIGNS &&
    /\p{L}/u.test(text) &&
    (run.length > 1 || COMMAND.test(text)) &&
    !isProse(`${text}\n`) &&
    !text.split(/\s+/).every((word) => ADDRESS.test(word)) &&
    // A long one has several lines.
    !ADDRESS.test(text.replace(/\n\s*/g, ''))
  )
}

/** Where most lines begin on left pages and on right ones, which may have other margins. */
export function findMargins(pages: PageLine[][]): number[] {
  const lines = pages.flat().filter(({ typed }) => !typed)
  const margins = [0, 1].map((side) =>
    mostCommon(lines.filter(({ page }) => page % 2 === side).map(({ left }) => Math.round(left))),
  )
  return margins.every(Boolean) ? margins : [0, 0]
}

/** Each line as it was typed, with its indentation. */
export function writeListing(listing: PageLine[], margins: number[]): Block {
  const widths = listing.map(({ left, right, typed }) => (right - left) / typed!.length)
  const width = sortBy(widths)[widths.length >> 1]!
  const places = listing.map(({ left, page }) => left - margins[page % 2]!)
  const edge = Math.min(...places)
  const steps = listing.slice(1).map(({ bottom }, index) => listing[index]!.bottom - bottom)
  const widest = Math.min(...steps.filter((it) => it > 0)) * WIDEST_STEP
  let text = ''
  const lines = listing.map((line, index) => {
    if (index > 0) {
      text += steps[index - 1]! > widest ? '\n\n' : '\n'
    }
    const start = text.length
    text += ' '.repeat(Math.round((places[index]! - edge) / width)) + line.typed
    return { line, start, end: text.length }
  })
  return { tag: 'pre', text, lines }
}
