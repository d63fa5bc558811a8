import { reject, sortBy, union, without } from 'lodash-es'
import type { PageLine } from '../../src/foundations/text/removeRunningHeads'

/** In heights of the letters. Some letters of a name, such as TeX's, are only lowered. */
const LEAST_STEP = 0.6
export const SENTENCE_END = /[.!?:…”“"«»。！？」][\s’'»)]*$/
/** Whose other lines stand below its words, and not below its sign. */
export const ITEM = /^([•◦▪–*-]|\d{1,3}[.)])\s/

/** Fewer short lines in a row are ends of paragraphs. */
const FEWEST_BESIDE_PICTURE = 3
/** In a list, more than one short line in so many ends amid a sentence; where most lines go on, as in prose, one in 2. */
const UNFINISHED_IN_LIST = 5
const UNFINISHED_IN_PROSE = 2
/** More lines in a row begin with a capital only in verses. German prose has a third. */
const CAPITALS_IN_VERSES = 0.9
/** Few lines are wider than the text. */
const SHARE_WITHIN_TEXT = 0.95
/** A narrow line ends as many letters' heights before the text's edge. */
const NARROW_BY = 5

/** Behind it may stand the number of a note, or the source of a quotation, as in "(Lind 2003, 45)". */
const FINISHED = new RegExp(`${SENTENCE_END.source.slice(0, -1)}(\\[?\\d{1,3}\\]?)?$|\\d\\)$`)
const BEGINS_WITH_CAPITAL = /^[^\p{L}]{0,2}\p{Lu}/u
const isUnfinished = ({ text }: PageLine) => !FINISHED.test(text)

/**
 * Lines that end though the next word would have had room there, as those of verses, addresses and clauses do, and the
 * last ones of paragraphs.
 */
export function findEndedLines(pages: PageLine[][]): Set<PageLine> {
  const lines = pages.flat()
  const followers = new Map(lines.slice(1).map((line, index) => [lines[index]!, line]))
  const goesOn = (line: PageLine) => /^\p{Ll}/u.test(followers.get(line)?.text ?? '')
  const textEdge = sortBy(lines, 'right')[Math.floor(lines.length * SHARE_WITHIN_TEXT)]?.right ?? 0
  const isNarrow = (line: PageLine) => line.right < textEdge - line.size * NARROW_BY

  const listShort = (lines: PageLine[]) => {
    const edge = Math.max(...lines.map(({ right }) => right))
    return lines.filter((line) => {
      const next = followers.get(line)
      // The rest of a word may be long.
      const isWhole = next && !/[-\u00ad]$/.test(line.text) && isBelow(line, next)
      return isWhole && line.right + measureFirstWord(next) + line.size < edge
    })
  }
  // In running text only the last lines of paragraphs are short, and they end a sentence. Most others go on.
  const isList = (lines: PageLine[], ended: PageLine[]) => {
    const { length } = ended.filter(isUnfinished)
    const onward = lines.filter(goesOn).length
    const isProse = onward > lines.length / 2
    const least = lines.length / (isProse ? UNFINISHED_IN_PROSE : UNFINISHED_IN_LIST)
    return length > least && (length > 1 || onward === 0)
  }
  const findEnded = (lines: PageLine[]): PageLine[] =>
    listRuns(lines, new Set(listShort(lines))).flatMap((run) => {
      if (run.length < FEWEST_BESIDE_PICTURE) {
        return run
      }
      const ended = findEnded(run)
      // The first may end what stands before it, as a quotation that is moved in.
      if (isList(run, without(ended, run[0]!, run.at(-1)!)) || !run.some(goesOn)) {
        return run
      }
      // Else it is text beside a picture, which has an edge of its own, or paragraphs of a line each.
      const finished = reject(run, isUnfinished)
      const isText = finished.length <= run.length / 2
      const beforeItems = run.filter((line) => ITEM.test(followers.get(line)!.text))
      return union(ended, isText ? finished.slice(-1) : finished, beforeItems)
    })
  return new Set(
    listColumns(pages).flatMap((column) => {
      const ended = findEnded(column)
      const capitals = column.filter(({ text }) => BEGINS_WITH_CAPITAL.test(text)).length
      const areVerses = capitals > column.length * CAPITALS_IN_VERSES
      const isEnd = (line: PageLine) => !goesOn(line) && (areVerses || isNarrow(line))
      return isList(column, ended)
        ? column.filter((line) => ended.includes(line) || isEnd(line))
        : reject(ended, goesOn)
    }),
  )
}

function measureFirstWord({ text, left, right }: PageLine): number {
  const [word] = /^\S*/.exec(text)!
  return ((right - left) * (word.length + 1)) / text.length
}

const isBelow = (line: PageLine, next: PageLine): boolean =>
  next.page !== line.page || Math.abs(line.bottom - next.bottom) > line.size * LEAST_STEP

/** What is read downwards without a jump, in letters of one size. */
function listColumns(pages: PageLine[][]): PageLine[][] {
  return pages.flatMap((lines) => {
    const columns: PageLine[][] = []
    for (const line of lines) {
      const last = columns.at(-1)?.at(-1)
      if (last && last.bottom > line.bottom && Math.abs(last.size - line.size) < line.size * 0.1) {
        columns.at(-1)!.push(line)
      } else {
        columns.push([line])
      }
    }
    return columns
  })
}

function listRuns(lines: PageLine[], chosen: Set<PageLine>): PageLine[][] {
  const runs: PageLine[][] = [[]]
  for (const line of lines) {
    if (chosen.has(line)) {
      runs.at(-1)!.push(line)
    } else if (runs.at(-1)!.length > 0) {
      runs.push([])
    }
  }
  return runs.filter((run) => run.length > 0)
}
