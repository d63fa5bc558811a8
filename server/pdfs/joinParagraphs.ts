import { groupBy } from 'lodash-es'
import { endPdfLine, findCompounds } from '../../src/foundations/text/endPdfLine'
import { findBodySize, mostCommon } from '../../src/foundations/text/mostCommon'
import { HEADING_SIZE, type PageLine } from '../../src/foundations/text/removeRunningHeads'
import { findEndedLines, ITEM, SENTENCE_END } from './findEndedLines'
import { findListings, findMargins, writeListing } from './findListings'
import { type Notes, partNotes } from './partNotes'

export interface Block {
  tag: 'h2' | 'p' | 'pre'
  text: string
  lines: PlacedLine[]
  /** It stands at the foot of its page, and may go on at that of the next. */
  isNote?: boolean
}

interface PlacedLine {
  line: PageLine
  /** In the text of its block. */
  start: number
  end: number
}

interface Layout {
  bodySize: number
  /** Between two lines of a paragraph, in heights of the letters. */
  maxGap: number
  compounds: Set<string>
  ended: Set<PageLine>
  margins: number[]
  isMovedIn: (line: PageLine) => boolean
}

/** In heights of the letters. */
const MAX_GAP = 1.6
const FEWEST_INDENTED = 3

/** Short lines may be items of a list, verses or titles; dots lead to a page's number. */
const isRunningText = ({ text }: PageLine): boolean => text.length > 20 && !/([.:·] ){3}/.test(text)

/** As in "in the same year.12", which ends a sentence. */
const ENDS_WITH_NOTE = /[.!?][”"’'»)]*\s?\[?\d{1,3}\]?$/
/** As in "Figure 1.2: The tower", which may stand over the rest of a sentence. */
const CAPTION = /^\p{Lu}\p{L}+\.? \d+([.-]\d+)*[.:] \p{Lu}/u

/** A list, a table or a heading may end with its page, without a full stop. */
const goesOver = (last: PageLine, next: PageLine): boolean =>
  /^[\p{Ll}\p{Lo}]/u.test(next.text) ||
  (!ENDS_WITH_NOTE.test(last.text) &&
    !CAPTION.test(next.text) &&
    [last, next].every(
      (line) => !line.isSpread && (isRunningText(line) || /[.!?]$/.test(line.text)),
    ))

/** Essays and theses can leave more room between all lines. Where a sentence goes on in the next one shows how much. */
function findMaxGap(pages: PageLine[][]): number {
  const gaps = pages.flatMap((lines) =>
    lines.slice(1).flatMap(({ text, size, bottom }, index) => {
      const last = lines[index]!
      const gap = Math.round(((last.bottom - bottom) / size) * 10) / 10
      return gap > 0 && isRunningText(last) && /^[\p{Ll}\p{Lo}]/u.test(text) ? gap : []
    }),
  )
  return Math.max(MAX_GAP, mostCommon(gaps) * 1.15)
}

/** These begin nothing else, also where an item has no full stop. */
const BULLET = /^[•◦▪]\s/
/** As the dots of a list of contents do. */
const LEADS_TO_PAGE = /([.·] ?){4}\s*[\divxlc-]{1,8}$/i
const isClose = (one: number, other: number, size: number) => Math.abs(one - other) < size * 0.2

/**
 * How far novels and papers move the first line of a paragraph in, in heights of its letters; 0 where they leave room
 * between paragraphs instead. In lists of books the other lines are moved in, mostly amid a sentence.
 */
function findIndent(pages: PageLine[][]): number {
  const movedIn = pages.flatMap((lines) =>
    lines.slice(1).flatMap(({ left, size }, index) => {
      const last = lines[index]!
      const indent = Math.round(((left - last.left) / size) * 5) / 5
      return indent > 0.6 && indent < 4 && !ITEM.test(last.text)
        ? { indent, isNew: SENTENCE_END.test(last.text) }
        : []
    }),
  )
  const usual = mostCommon(movedIn.filter(({ isNew }) => isNew).map(({ indent }) => indent))
  const alike = movedIn.filter(({ indent }) => indent === usual)
  const newOnes = alike.filter(({ isNew }) => isNew)
  return newOnes.length >= FEWEST_INDENTED && newOnes.length > alike.length / 2 ? usual : 0
}

/** Dashes and dates may begin a line amid a sentence, too. */
function isNextItem(item: PageLine, line: PageLine): boolean {
  const [sign = '', next = ''] = [item.text, line.text].map((text) => ITEM.exec(text)?.[1])
  const isNext = /\d/.test(next)
    ? parseInt(sign, 10) + 1 === parseInt(next, 10)
    : sign === next && !/^\P{L}*\p{Ll}/u.test(line.text)
  return isNext && isClose(item.left, line.left, line.size)
}

/** A sentence goes on over the end of a page. Notes that stand there follow its paragraph. */
export function joinParagraphs(pages: PageLine[][]): Block[] {
  const lines = pages.flat()
  const bodySize = findBodySize(lines)
  const { texts, notes } = partNotes(pages, bodySize)
  const indent = findIndent(pages)
  const ofPages = groupBy(lines, 'page')
  const layout: Layout = {
    bodySize,
    maxGap: findMaxGap(texts),
    compounds: findCompounds(lines.map(({ text }) => text).join('\n')),
    ended: findEndedLines(texts),
    margins: findMargins(pages),
    isMovedIn: ({ page, left, size }) =>
      indent > 0 && ofPages[page]!.some((it) => isClose(left - it.left, indent * size, size)),
  }
  const blocks = joinLines(texts.flat(), layout, findListings(texts, bodySize, layout.ended))
  return notes.length > 0
    ? addNotes(blocks, notes, {
        ...layout,
        maxGap: findMaxGap(notes.map((it) => it.lines)),
        ended: findEndedLines(pages),
      })
    : blocks
}

function addNotes(blocks: Block[], notes: Notes[], layout: Layout): Block[] {
  const notesBelow = new Map<PageLine, Notes[]>()
  for (const note of notes) {
    notesBelow.set(note.above, [...(notesBelow.get(note.above) ?? []), note])
  }
  return blocks.flatMap((block) => {
    const below = block.lines.flatMap(({ line }) => notesBelow.get(line) ?? [])
    const joined = below.flatMap(({ lines }) => joinLines(lines, layout))
    return [block, ...joined.map((it) => ({ ...it, isNote: true }))]
  })
}

/** A wider gap than between the lines of one paragraph, or letters of another size, begin a new one. */
function joinLines(
  lines: PageLine[],
  { bodySize, maxGap, compounds, ended, margins, isMovedIn }: Layout,
  listings: PageLine[][] = [],
): Block[] {
  const listingOf = new Map(listings.flatMap((it) => it.map((line) => [line, it] as const)))
  const blocks: Block[] = []
  for (const line of lines) {
    const listing = listingOf.get(line)
    if (listing) {
      if (line === listing[0]) {
        blocks.push(writeListing(listing, margins))
      }
      continue
    }
    const tag = line.size > bodySize * HEADING_SIZE ? 'h2' : 'p'
    const before = blocks.at(-1)
    const last = before?.lines.at(-1)?.line
    const gap = last ? last.bottom - line.bottom : 0
    const room = line.size * (last && isRunningText(last) ? maxGap : MAX_GAP)
    const isNextPage = last && last.page !== line.page
    const isSentenceOver = SENTENCE_END.test(before?.text ?? '')
    const isItem =
      BULLET.test(line.text) ||
      (ITEM.test(line.text) &&
        (isSentenceOver || (before && isNextItem(before.lines[0]!.line, line)))) ||
      LEADS_TO_PAGE.test(last?.text ?? '')
    const runsOn =
      (tag === 'h2' || !last || !ended.has(last)) &&
      (isNextPage || gap < 0
        ? !isSentenceOver && (!isNextPage || goesOver(last, line))
        : gap < room && !isItem && !(isSentenceOver && isMovedIn(line)))
    if (before && before.tag === tag && runsOn) {
      const start = before.text.slice(0, -last!.text.length)
      before.text = start + endPdfLine(last!.text, line.text, compounds) + line.text
      const end = before.text.length
      before.lines.push({ line, start: end - line.text.length, end })
    } else {
      const { text } = line
      blocks.push({ tag, text, lines: [{ line, start: 0, end: text.length }] })
    }
  }
  return blocks.map((block) => ({ ...block, text: trimBlock(block) }))
}

/** The first line of a listing may be moved in. */
const trimBlock = ({ tag, text }: Block): string => (tag === 'pre' ? text : text.trim())
