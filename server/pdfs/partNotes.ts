import type { PageLine } from '../../src/foundations/text/removeRunningHeads'
import { SENTENCE_END } from './findEndedLines'

/** What stands in smaller letters at the foot of a page, and may go on at that of the next. */
export interface Notes {
  /** The last line of the text above them. */
  above: PageLine
  lines: PageLine[]
}

/** Of the size of the text's letters. */
const LARGEST_NOTE = 0.93
/** Of the widest lines. */
const FULL = 0.85
/** In points. */
const SAME_STEP = 0.3
/** As in "12 See the first part" and "* Of Hull". */
const NOTE = /^(?:\[?(\d{1,3})(?!\d)[\].)]?|[*∗†‡§¶]+)\s*[^\p{L}\p{N}\s]{0,2}\p{L}/u

/** Sets the notes at the feet of pages apart from the text, which goes on from page to page without them. */
export function partNotes(
  pages: PageLine[][],
  bodySize: number,
): { texts: PageLine[][]; notes: Notes[] } {
  const notes: Notes[] = []
  const texts = pages.map((lines, index) => {
    const end = findFoot(lines, pages[index + 1]?.[0], bodySize)
    const above = lines[end - 1]
    const foot = lines.slice(end)
    const first = foot.findIndex(({ text }) => NOTE.test(text))
    const start = goesOn(notes.at(-1)?.lines.at(-1), foot[0]) ? 0 : first
    if (!above || start < 0) {
      return lines
    }
    for (const line of foot.slice(start)) {
      const last = notes.at(-1)
      if (!last || line === foot[first] || isNextNote(last.lines[0]!, line)) {
        notes.push({ above, lines: [line] })
      } else {
        last.lines.push(line)
      }
    }
    return lines.slice(0, end + start)
  })
  return { texts, notes }
}

/** Where the smaller letters below the text begin. */
function findFoot(lines: PageLine[], next: PageLine | undefined, bodySize: number): number {
  const isOfText = ({ size, typed }: PageLine) =>
    size > bodySize * LARGEST_NOTE || typed !== undefined
  const end = lines.findLastIndex(isOfText) + 1
  const [before, above, first] = [lines[end - 2], lines[end - 1], lines[end]]
  // The last line of the text may only begin in smaller letters.
  const isNextLine =
    before &&
    above &&
    first &&
    end === lines.length - 1 &&
    Math.abs(before.bottom - above.bottom - (above.bottom - first.bottom)) < SAME_STEP
  const isFoot = lines.slice(end).every(({ bottom }) => above && bottom < above.bottom)
  // On the next page a quotation or a list of books may go on.
  return isFoot && !isNextLine && (!next || isOfText(next)) ? end : lines.length
}

const measure = ({ left, right }: PageLine): number => right - left

/** The last line of a note that is cut by the end of its page is a full one. */
const goesOn = (last: PageLine | undefined, line: PageLine | undefined): boolean =>
  last !== undefined &&
  line?.page === last.page + 1 &&
  !SENTENCE_END.test(last.text) &&
  measure(last) > measure(line) * FULL

function isNextNote(last: PageLine, line: PageLine): boolean {
  const [number, next] = [last, line].map(({ text }) => Number(NOTE.exec(text)?.[1]))
  return next === number! + 1
}
