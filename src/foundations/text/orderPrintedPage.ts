import { maxBy, sortBy, sumBy } from 'lodash-es'

/** Of a text that is drawn: its letters' width and slant, their height, and where it begins. */
export type Matrix = [number, number, number, number, number, number]

/** A piece of text as the PDF library gives it. */
export interface TextItem {
  str: string
  dir: string
  transform: number[]
  width: number
  hasEOL: boolean
}

interface Place {
  left: number
  right: number
  /** Where its first and its last line stand. A higher place has more. */
  top: number
  bottom: number
  /** Of its letters. */
  height: number
}

/** One piece or more, hardly apart, and the blanks that were drawn after them. */
type Word<Item> = Place & { items: Item[]; blanks: Item[]; index: number }
type Line<Item> = Place & { words: Word<Item>[] }
/** Lines between which nothing stands, whenever it was drawn. */
type Block<Item> = Place & { lines: Line<Item>[] }

/** In heights of the letters. The cells of a table stand further apart. */
const WIDEST_BLANK = 0.3
const NARROWEST_BLANK = 0.12
/** Lines further apart belong to two paragraphs. */
const WIDEST_STEP = 2.7

/** More are a map or a table, and would take seconds. */
const MOST_WORDS = 3000

const BROWSER = /^(Mozilla|Chromium|Safari|WeasyPrint|wkhtmltopdf)\b/

/** Whether a browser has made the PDF. */
export const isPrintedPage = ({ Creator = '', Producer = '' }): boolean =>
  BROWSER.test(Creator) || BROWSER.test(Producer)

/**
 * Browsers draw what scrolls, hides its rest or was moved after all other text: headings, listings, and the notes and
 * links within a sentence. Here each stands where it does on the page. What stands beside other text, as columns and
 * cells do, stays in the order in which it was drawn, and so does a page with turned text.
 */
export function orderPrintedPage<Item extends TextItem>(items: Item[]): Item[] {
  const words = findWords(items)
  if (words.length > MOST_WORDS || items.some(({ transform }) => transform[1])) {
    return items
  }
  const lines = orderBlocks(findBlocks(findLines(words))).flatMap((block) => block.lines)
  const isDrawnSo = lines
    .flatMap((line) => line.words)
    .every((word, index) => word === words[index])
  return isDrawnSo ? items : lines.flatMap(writeLine)
}

function writeLine<Item extends TextItem>({ words }: Line<Item>): Item[] {
  const all = words.flatMap(({ items, blanks, right, height, index }, place) => {
    const next = words[place + 1]
    if (blanks.length > 0 && next?.index === index + 1) {
      return [...items, ...blanks]
    }
    const isApart = next && next.left - right > height * NARROWEST_BLANK
    return isApart ? [...items, { ...items.at(-1)!, str: ' ', width: 0 }] : items
  })
  return all.map((item, index) => ({ ...item, hasEOL: index === all.length - 1 }))
}

const isBeside = (one: Place, other: Place): boolean =>
  Math.abs(one.bottom - other.bottom) < Math.max(one.height, other.height) * 0.6

const isLeftOf = (one: Place, other: Place): boolean => one.right < other.left + 1

const getGap = (one: Place, other: Place): number =>
  Math.max(one.left - other.right, other.left - one.right)

const isHigher = (one: Place, other: Place, step: number): boolean =>
  step > 0 && step > Math.min(one.height, other.height) * 0.6 && getGap(one, other) < -1

const isAbove = (one: Place, other: Place): boolean => isHigher(one, other, one.bottom - other.top)

const beginsAbove = (one: Place, other: Place): boolean => isHigher(one, other, one.top - other.top)

/** Raised and lowered signs stand in the line of the largest. */
function joinInLine(parts: Place[]): Place {
  const { top, bottom, height } = maxBy(parts, 'height')!
  const left = Math.min(...parts.map((it) => it.left))
  const right = Math.max(...parts.map((it) => it.right))
  return { left, right, top, bottom, height }
}

function findPlace({ transform, width }: TextItem): Place {
  const [, , c, d, left, bottom] = transform as [number, number, number, number, number, number]
  return { left, right: left + width, top: bottom, bottom, height: Math.hypot(c, d) }
}

function findWords<Item extends TextItem>(items: Item[]): Word<Item>[] {
  const words: Word<Item>[] = []
  for (const item of items) {
    const last = words.at(-1)
    if (!item.str.trim()) {
      last?.blanks.push(item)
      continue
    }
    const place = findPlace(item)
    if (last && isBeside(last, place) && getGap(last, place) < place.height) {
      const all = [...last.items, ...last.blanks, item]
      words[words.length - 1] = { ...last, ...joinInLine([last, place]), items: all, blanks: [] }
    } else {
      words.push({ ...place, items: [item], blanks: [], index: words.length })
    }
  }
  return words
}

function findLines<Item>(words: Word<Item>[]): Line<Item>[] {
  const lines: Line<Item>[] = []
  for (const [index, word] of words.entries()) {
    const drawn = words.slice(0, index)
    const last = drawn.at(-1)
    const goesOn =
      last &&
      isBeside(last, word) &&
      isLeftOf(last, word) &&
      !drawn.some((it) => isLeftOf(last, it) && isLeftOf(it, word) && isBeside(it, word))
    const isLate = !goesOn && drawn.some((it) => isAbove(word, it))
    const fits = (line: Line<Item>, index: number) =>
      isWithin(word, line) || (isLate && goesOnAs(word, line, lines[index - 1], lines[index + 1]))
    const at = lines.findLastIndex((line, index) =>
      goesOn ? line.words.includes(last) : isBeside(line, word) && fits(line, index),
    )
    const line = lines[at]
    if (!line) {
      lines.push({ ...word, words: [word] })
      continue
    }
    const all = sortBy([...line.words, word], 'left')
    const joined = { ...joinInLine(all), words: all }
    if (!goesOn && word.right - word.left > line.right - line.left) {
      lines.splice(at, 1)
      lines.push(joined)
    } else {
      lines[at] = joined
    }
  }
  return lines
}

const isWithin = <Item>(word: Place, { words }: Line<Item>): boolean =>
  words.some((it) => isLeftOf(it, word)) && words.some((it) => isLeftOf(word, it))

/** The lines around show whether it ends there, as in a cell. */
function goesOnAs(word: Place, line: Line<unknown>, ...around: (Place | undefined)[]): boolean {
  const gap = Math.min(...line.words.map((it) => Math.abs(getGap(it, word))))
  const isLonger = (it: Place | undefined) =>
    it &&
    Math.abs(it.bottom - line.bottom) < line.height * WIDEST_STEP &&
    it.left < word.left + 1 &&
    it.right > word.right - 1
  return gap < word.height * (around.some(isLonger) ? 1 : WIDEST_BLANK)
}

function findBlocks<Item>(lines: Line<Item>[]): Block<Item>[] {
  const blocks: Block<Item>[] = []
  for (const line of lines) {
    const block = blocks.at(-1)
    const last = block?.lines.at(-1)
    const isNext =
      last &&
      isAbove(last, line) &&
      last.bottom - line.bottom < line.height * WIDEST_STEP &&
      !lines.some((it) => isAbove(last, it) && isAbove(it, line))
    if (block && isNext) {
      const { top } = block
      const { bottom } = line
      const all = [...block.lines, line]
      blocks[blocks.length - 1] = { ...joinInLine([block, line]), top, bottom, lines: all }
    } else {
      blocks.push({ ...line, lines: [line] })
    }
  }
  return blocks
}

/** Puts what was drawn before and after the main text into it. */
function orderBlocks<Item>(blocks: Block<Item>[]): Block<Item>[] {
  const ordered = findMainText(blocks)
  const main = new Set(ordered)
  const end = blocks.indexOf(ordered.at(-1)!)
  for (const [index, block] of blocks.entries()) {
    if (main.has(block)) {
      continue
    }
    const below = ordered.findIndex((it) => isAbove(block, it))
    const last = below < 0 ? ordered.length : below
    const drawn = blocks.slice(0, index)
    const isBefore = (it: Block<Item>) =>
      isAbove(it, block) || (beginsAbove(it, block) && drawn.includes(it))
    const first = ordered.findLastIndex(isBefore) + 1
    const next = ordered.indexOf(blocks[index - 1]!) + 1
    if (below < 0 && index > end) {
      ordered.push(block)
    } else if (first > last || (next >= first && next <= last)) {
      ordered.splice(next, 0, block)
    } else {
      const higher = ordered.slice(first, last).findIndex((it) => it.bottom <= block.top)
      ordered.splice(higher < 0 ? last : first + higher, 0, block)
    }
  }
  return ordered
}

/** The longest run from top to bottom. */
function findMainText<Item>(blocks: Block<Item>[]): Block<Item>[] {
  const runs: Block<Item>[][] = []
  for (const [index, block] of blocks.entries()) {
    const last = blocks[index - 1]
    if (last && block.top < last.bottom + last.height) {
      runs.at(-1)!.push(block)
    } else {
      runs.push([block])
    }
  }
  return maxBy(runs, (run) => sumBy(run, ({ lines }) => lines.length)) ?? []
}
