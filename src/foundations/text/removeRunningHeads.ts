import { findBodySize, mostCommon } from './mostCommon'
import { readRoman } from './readRoman'

export interface PageLine {
  text: string
  /** Of its letters. */
  size: number
  left: number
  right: number
  /** From the foot of the page. */
  bottom: number
  page: number
  /** Some of its words stand further from each other than those of a sentence. */
  isSpread: boolean
  /** With all its blanks, where its letters are equally wide, as those of a typewriter and of code are. */
  typed?: string
}

/** Letters so much larger than most begin a chapter or a slide. */
export const HEADING_SIZE = 1.15

/** On fewer pages the same words may be chance. */
const MIN_PAGES = 3

/** "Page 1 of 2" and "Page 2 of 2" are no chance, nor is a "1" with a "2" at the same place of the next page. */
const FEWEST_COUNTED = 2
const NUMBERED_PAGE = /^\P{L}*(page|seite|p[áa]gina)\P{L}*\d/iu

/** Where more rows repeat, each page is the same form, or the same letter to somebody else. */
const MAX_ROWS = 4

/** In letters. Shorter ones may be items of a list. */
const MIN_LINE = 30

const NUMBER_OF_PAGE = /\b(page|seite|p[áa]gina)\P{L}*\d|\d\s*[页頁]/iu

/** As in "Week 4 Meal Plan". That of a page stands at an end of its head. */
const NUMBER_WITHIN = /^\P{N}*\p{L}\P{N}*\p{N}.*\p{L}\P{N}*$/u

/** As in "CHAPTER 1. THE HARBOUR 1.3. TIDES", which may change with each page. Books turn it round on left ones. */
const CHAPTER_AND_SECTION =
  /^(?:(?:\p{L}+ )?(\d+|\p{Lu})\.? \p{L}.* \1(?:\.\d+)+\.? \p{Lu}|(\d+|\p{Lu})(?:\.\d+)+\.? \p{Lu}.* \p{Lu}\p{L}+ \2\. \p{L})/u

/** Beside a number, in the name of a whole text, as in "The Harbour Review 12". */
const WORDS_OF_TEXT = 3

/** In points. No title stands so low. */
const FOOT = 50

/** In usual gaps between rows. The head of a table stands closer to it. */
const WIDE_GAP = 1.3

/**
 * Leaves out what stands over or under the text of most pages, and their numbers, so that a sentence goes on over the
 * page's end. Words over the first page come before the text and those under the last one after it, as a letterhead may
 * be said nowhere else.
 */
export function removeRunningHeads(pages: PageLine[][]): PageLine[][] {
  const rows = pages.filter((page) => page.length > 0).map(findRows)
  const tops = rows.map((page) => page.slice(0, Math.ceil(page.length / 2)))
  const feet = rows.map((page) => turnRound(page).slice(0, Math.floor(page.length / 2)))
  const bodySize = findBodySize(pages.flat())
  const minGap = mostCommon(rows.flat().map(({ gap }) => Math.round(gap))) * WIDE_GAP
  const isSmall = (line: PageLine) => line.size < bodySize * HEADING_SIZE || !hasWords(line)
  const marks = new Map([
    ...findMarks(tops, isSmall, readHead),
    ...findMarks(feet, isSmall, readNumbers),
  ])
  markOtherNumbers([...tops, ...feet], marks)
  const removeHeads = (marks: Marks) => {
    const over = tops.map((page) => findHeads(page, marks, minGap))
    const under = feet.map((page) => findHeads(page, marks, minGap))
    const removed = new Set([...over, ...under].flat())
    return { over, under, text: pages.map((page) => page.filter((line) => !removed.has(line))) }
  }
  const isCountedBelow = [...marks].some(
    ([{ bottom }, mark]) => mark === 'number' && bottom <= FOOT,
  )
  // "Day 4 (21 km)", unless a sentence goes on over it. The title of the whole text says more.
  const isTitle = (line: PageLine) =>
    line.bottom > FOOT &&
    (/[.?!]/.test(line.text) ||
      (line.text.match(/\p{L}+/gu)?.length ?? 0) < WORDS_OF_TEXT ||
      NUMBER_WITHIN.test(line.text)) &&
    (isCountedBelow || (hasWords(line) && !NUMBER_OF_PAGE.test(line.text)))
  const withoutAll = removeHeads(marks)
  const { over, under, text } = isOneText(withoutAll.text, bodySize)
    ? withoutAll
    : removeHeads(new Map([...marks].filter(([line, mark]) => mark === 'words' || !isTitle(line))))
  // "Page 3 of 9" says nothing there.
  const isWorthReading = (line: PageLine) =>
    marks.get(line) === 'words' || /\p{L}{3}.*\s\p{L}{3}/u.test(line.text)
  return [
    over[0]?.filter(isWorthReading) ?? [],
    ...text,
    under.at(-1)?.filter(isWorthReading).reverse() ?? [],
  ]
}

/** Whether sentences go on from page to page. Notes in smaller letters stand between. */
function isOneText(pages: PageLine[][], bodySize: number): boolean {
  const texts = pages.map((page) => page.filter(({ size }) => size > bodySize * 0.9))
  const joined = texts.slice(1).filter(([first], index) => {
    const last = texts[index]!.at(-1)?.text ?? ''
    return (
      /^[\p{Ll}\p{Lo}]/u.test(first?.text ?? '') &&
      last.length > MIN_LINE &&
      !/[.!?…:。！？][”"’')]*$/.test(last)
    )
  })
  return joined.length > Math.max(1, pages.length / 20)
}

/** Two days of a programme count on, too. */
const isPageNumber = ({ text, page }: PageLine): boolean =>
  text.replace(/[^\p{L}\p{N}]/gu, '') === `${page}` || NUMBERED_PAGE.test(text)

const hasWords = ({ text }: PageLine): boolean => /\p{L}/u.test(text)

/** Lines beside each other. */
interface Row {
  lines: PageLine[]
  /** To the next row away from the edge of the page, and 0 where there is none. */
  gap: number
}

function findRows(lines: PageLine[]): Row[] {
  const rows: PageLine[][] = []
  for (const line of lines.toSorted((one, other) => other.bottom - one.bottom)) {
    const last = rows.at(-1)
    if (last && last[0]!.bottom - line.bottom < 3) {
      last.push(line)
    } else {
      rows.push([line])
    }
  }
  return rows.map((lines, index) => {
    const next = rows[index + 1]
    return { lines, gap: next ? lines[0]!.bottom - next[0]!.bottom : 0 }
  })
}

const turnRound = (rows: Row[]): Row[] =>
  rows.map(({ lines }, index) => ({ lines, gap: rows[index - 1]?.gap ?? 0 })).reverse()

/** What a line is if it belongs to the page, not to the text. */
type Marks = Map<PageLine, 'number' | 'words'>

/** What stands at one edge of most pages, with the same words or a number that counts. */
function findMarks(
  pages: Row[][],
  isSmall: (line: PageLine) => boolean,
  readNumbers: (line: PageLine) => PageNumber[],
): Marks {
  const lines = pages
    .flatMap((page) => page.slice(0, MAX_ROWS + 1).flatMap((row) => row.lines))
    .filter(isSmall)
  const findRepeated = (findKeys: (line: PageLine) => string[]) => {
    const findPlaced = (line: PageLine) =>
      findHeights(line).flatMap((height) => findKeys(line).map((key) => `${height} ${key}`))
    const counts = countPages(lines, findPlaced)
    const getLeast = (line: PageLine) =>
      pages.length === FEWEST_COUNTED && isPageNumber(line) ? FEWEST_COUNTED : MIN_PAGES
    return lines.filter((line) =>
      findPlaced(line).some((key) => counts.get(key)! >= getLeast(line)),
    )
  }
  // The numbers beside the lines of a law are the same on each page.
  const words = findRepeated((line) => (hasWords(line) ? [line.text] : []))
  const numbers = findRepeated((line) =>
    readNumbers(line).map(({ words, offset }) => `${offset} ${words}`),
  )
  // No page on which a chapter begins has them, so they may stand on less than half of the pages.
  const chapters = findRepeated(({ text }) => (CHAPTER_AND_SECTION.test(text) ? ['chapter'] : []))
  const counts = countPages([...words, ...numbers], findHeights)
  const isOnMost = (line: PageLine) =>
    findHeights(line).some((height) => counts.get(height)! >= pages.length / 2)
  return new Map([
    ...[...chapters, ...words.filter(isOnMost)].map((line) => [line, 'words'] as const),
    ...numbers.filter(isOnMost).map((line) => [line, 'number'] as const),
  ])
}

/** Two lines at nearly the same height share one. */
const findHeights = ({ bottom }: PageLine): string[] => [
  `${Math.floor(bottom / 16)}`,
  `${Math.round(bottom / 16)}+`,
]

/** On how many pages each key is found. */
function countPages<K>(lines: PageLine[], findKeys: (line: PageLine) => K[]): Map<K, number> {
  const pages = new Map<K, Set<number>>()
  for (const line of lines) {
    for (const key of findKeys(line)) {
      pages.set(key, (pages.get(key) ?? new Set()).add(line.page))
    }
  }
  return new Map([...pages].map(([key, { size }]) => [key, size]))
}

/** Where a chapter begins, the number may stand at the other edge. */
function markOtherNumbers(pages: Row[][], marks: Marks): void {
  const findOffsets = (line: PageLine) => readNumbers(line).map(({ offset }) => offset)
  const numbered = [...marks.keys()].filter((line) => marks.get(line) === 'number')
  const counts = countPages(numbered, findOffsets)
  for (const [outermost] of pages) {
    const [line, other] = outermost?.lines ?? []
    if (line && !other && !hasWords(line)) {
      if (findOffsets(line).some((offset) => counts.get(offset)! >= MIN_PAGES)) {
        marks.set(line, 'number')
      }
    }
  }
}

/** The rows from the edge of a page to its text, which begins after a number, a wide gap or smaller letters. */
function findHeads(page: Row[], marks: Marks, minGap: number): PageLine[] {
  const text = page.findIndex((row) => !row.lines.every((line) => marks.has(line)))
  const run = page.slice(0, text < 0 ? page.length : text)
  if (run.length > MAX_ROWS) {
    return []
  }
  const isNumber = (line: PageLine) => marks.get(line) === 'number'
  const last = run.findLastIndex(({ lines, gap }, index) => {
    const next = page[index + 1]?.lines[0]
    return lines.some(isNumber) || gap > minGap || (next && lines[0]!.size < next.size * 0.9)
  })
  const numbersBesideText = page[last + 1]?.lines.filter(isNumber) ?? []
  return [...run.slice(0, last + 1).flatMap((row) => row.lines), ...numbersBesideText]
}

/** A number that may count the pages, with the words around it. */
interface PageNumber {
  words: string
  /** The same on all pages if it counts them. */
  offset: number
}

/** Of Arabic, Persian, Thai and wide digits. */
const OTHER_DIGIT = /[\u0660-\u0669\u06f0-\u06f9\u0e50-\u0e59\uff10-\uff19]/g

function readNumbers({ text, page }: PageLine): PageNumber[] {
  const arabic = text
    .replace(OTHER_DIGIT, (digit) => String(digit.charCodeAt(0) % 16))
    // A preface may count its pages so.
    .replace(/^[ivxl]+(?=\s|$)|(?<=\s)[ivxl]+$/g, (number) => String(readRoman(number)))
  const words = arabic.replace(/\d+/g, '#')
  return (arabic.match(/\d+/g) ?? []).map((number) => ({ words, offset: Number(number) - page }))
}

/** Words that stand apart may change with each page, as in a dictionary. */
function readHead(line: PageLine): PageNumber[] {
  const numbers = readNumbers(line)
  const ends = line.isSpread ? [...numbers.slice(0, 1), ...numbers.slice(-1)] : []
  return [...numbers, ...ends.map(({ offset }) => ({ words: '#', offset }))]
}
