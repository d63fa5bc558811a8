import { groupBy, maxBy, sumBy, uniq } from 'lodash-es'
import { mostCommon } from './mostCommon'
import type { Matrix, TextItem } from './orderPrintedPage'

/** What stands in one line, hardly apart, and the blanks after it. */
interface Part<Item> {
  items: Item[]
  left: number
  right: number
  bottom: number
  /** Of its letters. */
  height: number
}

interface Column {
  left: number
  right: number
  lines: number
}

/** In heights of the letters. Most margins are further from the text. */
const WIDEST_BLANK = 0.82
const NARROWEST_BLANK = 0.12
const WIDEST_STEP = 2.2
/** The cells of a table are narrower. */
const NARROWEST_COLUMN = 20
/** So many end at its edge. Beside a ragged one, the rest of a line that is stretched would look like a note. */
const FEWEST_LINES = 3
/** In points. LaTeX lets hyphens and full stops stand out a little. */
const MOST_OVERHANG = 3

/**
 * LaTeX draws a note in the margin in the middle of the sentence that it belongs to. Here it follows that paragraph, or
 * comes before one that goes on over the end of the page.
 */
export function moveMarginNotes<Item extends TextItem>(items: Item[]): Item[] {
  const column = findColumn(findParts(items))
  if (!column || items.some(({ transform }) => transform[1])) {
    return items
  }
  const parts = findParts(items, column)
  const notes = findNotes(parts, column)
  if (notes.size === 0) {
    return items
  }
  const moved = new Set([...notes.values()].flat())
  const paragraphs: Part<Item>[][] = []
  for (const part of parts.filter((it) => !moved.has(it))) {
    const last = paragraphs.at(-1)?.at(-1)
    if (last && isOfParagraph(last, part, column)) {
      paragraphs.at(-1)!.push(part)
    } else {
      paragraphs.push([part])
    }
  }
  return paragraphs.flatMap((paragraph) => {
    const others = paragraph.flatMap((part) => notes.get(part) ?? [])
    const text = paragraph.flatMap((part, index) =>
      notes.has(part) || index === paragraph.length - 1
        ? writePart(part, paragraph[index + 1])
        : part.items,
    )
    if (others.length === 0) {
      return paragraph.flatMap((part) => part.items)
    }
    const isCut = !endsSentence(paragraph.at(-1)!) && !beginsWithin(paragraph[0]!)
    const written = others.flatMap((part) => writePart(part))
    return isCut ? [...written, ...text] : [...text, ...written]
  })
}

/** What stands in the margin, by the part of the sentence after which it was drawn. */
function findNotes<Item extends TextItem>(
  parts: Part<Item>[],
  column: Column,
): Map<Part<Item>, Part<Item>[]> {
  const isOutside = ({ left, right, height }: Part<Item>) =>
    right < column.left - height / 3 || left > column.right + height / 3
  const [highest, lowest] = [maxBy(parts, 'bottom')!, maxBy(parts, (it) => -it.bottom)!]
  const text = parts.filter((part) => !isOutside(part))
  const lines = text.filter((it) => !isBeside(it, highest) && !isBeside(it, lowest))
  const isInMargin = ({ left, right }: Part<Item>) =>
    !lines.some((it) => it.left < right - 1 && it.right > left + 1)
  const interrupted = text.slice(1).flatMap((next, index) => {
    const last = text[index]!
    const between = parts.slice(parts.indexOf(last) + 1, parts.indexOf(next))
    // What stands beside the next line is its number.
    return between[0] && isBeside(last, between[0]) ? [{ last, between, next }] : []
  })
  const isTable = interrupted.length > column.lines / 4
  const isNote = ({ last, between, next }: (typeof interrupted)[number]) =>
    !isTable &&
    /\p{L}/u.test(readPart(between[0]!)) &&
    between.every(isInMargin) &&
    (isBeside(last, next) || beginsWithin(next) || !endsSentence(last)) &&
    isOfParagraph(last, next, column)
  return new Map(interrupted.filter(isNote).map(({ last, between }) => [last, between]))
}

const getLeft = ({ transform }: TextItem): number => transform[4]!
const getRight = (item: TextItem): number => getLeft(item) + item.width

/** `column`: at its edges even a narrow blank leads to the margin. */
function findParts<Item extends TextItem>(items: Item[], column?: Column): Part<Item>[] {
  const parts: Part<Item>[] = []
  const isAtEdge = (right: number, left: number) =>
    column !== undefined &&
    ((right < column.right + 1 && left > column.right + 1) ||
      (right < column.left - 1 && left > column.left - 1))
  for (const item of items) {
    const [, , c, d, left, bottom] = item.transform as Matrix
    const last = parts.at(-1)
    const right = left + item.width
    if (last && !item.str.trim()) {
      last.items.push(item)
    } else if (
      last &&
      Math.abs(last.bottom - bottom) < last.height / 2 &&
      left > last.left &&
      left - last.right < last.height * WIDEST_BLANK &&
      !isAtEdge(last.right, left)
    ) {
      last.items.push(item)
      last.right = Math.max(last.right, right)
    } else {
      parts.push({ items: [item], left, right, bottom, height: Math.hypot(c, d) })
    }
  }
  return parts
}

/** Where most of the text stands. */
function findColumn<Item extends TextItem>(parts: Part<Item>[]): Column | undefined {
  const columns = Object.values(groupBy(parts, ({ left }) => Math.round(left)))
  const lines = maxBy(columns, (column) => sumBy(column, (it) => it.right - it.left)) ?? []
  const left = Math.min(...lines.map((it) => it.left))
  const minWidth = mostCommon(lines.map(({ height }) => height)) * NARROWEST_COLUMN
  const drawn = lines.map(({ items }) => items.filter(({ str }) => str.trim()))
  const rights = drawn.map((line) => line.map(getRight))
  const edge = mostCommon(
    rights.flatMap((line) => uniq(line.map(Math.round)).filter((it) => it > left + minWidth)),
  )
  // A note may stand so close that it looks like the end of a line.
  const ofText = drawn.flat().filter((it) => getLeft(it) < edge)
  const end = Math.max(...ofText.map(getRight))
  const right = end < edge + MOST_OVERHANG ? end : Math.max(...rights.flat())
  const isEven =
    rights.filter((line) => line.some((it) => it > right - 1 && it <= right)).length >= FEWEST_LINES
  return isEven && right - left > minWidth ? { left, right, lines: lines.length } : undefined
}

const readPart = <Item extends TextItem>({ items }: Part<Item>): string =>
  items.map(({ str }) => str).join('')

const beginsWithin = <Item extends TextItem>(part: Part<Item>): boolean =>
  /^\s*\p{Ll}/u.test(readPart(part))

const endsSentence = <Item extends TextItem>(part: Part<Item>): boolean =>
  /[.!?:;”"]\s*$/.test(readPart(part))

const isBeside = (part: Part<unknown>, other: Part<unknown>): boolean =>
  Math.abs(other.bottom - part.bottom) < part.height / 2

function isOfParagraph<Item extends TextItem>(
  part: Part<Item>,
  next: Part<Item>,
  { left, right }: Column,
): boolean {
  if (isBeside(part, next)) {
    return next.left > part.left && next.left - part.right < part.height * 2
  }
  const step = part.bottom - next.bottom
  const isFull = part.right > right - (right - left) / 4
  const isFlush = part.right > right - part.height && next.left < left + part.height / 2
  return (
    step > 0 &&
    step < part.height * WIDEST_STEP &&
    Math.abs(next.height - part.height) < part.height * 0.1 &&
    (isFlush || (isFull && beginsWithin(next)))
  )
}

/** Without the blanks that lead to the margin. */
function writePart<Item extends TextItem>(part: Part<Item>, next?: Part<Item>): Item[] {
  const drawn = part.items.slice(0, part.items.findLastIndex(({ str }) => str.trim()) + 1)
  const last = drawn.at(-1) ?? part.items[0]!
  const hasEOL = !next || !isBeside(part, next)
  const isApart = !hasEOL && next.left - part.right > part.height * NARROWEST_BLANK
  return [
    ...drawn.slice(0, -1),
    { ...last, hasEOL },
    ...(isApart ? [{ ...last, str: ' ', width: 0, hasEOL: false }] : []),
  ]
}
