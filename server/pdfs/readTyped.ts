import { groupBy, mapValues, maxBy, pickBy, sortBy, uniqBy } from 'lodash-es'
import type { TextItem as PdfItem, TextContent } from 'pdfjs-dist/types/src/display/api'
import type { LinePiece } from '../../src/foundations/text/linePieces'
import { mostCommon } from '../../src/foundations/text/mostCommon'
import type { TextItem } from '../../src/foundations/text/orderPrintedPage'

export interface DrawnText extends TextItem {
  /** Where letters are all equally wide, like those of a typewriter: from one to the next, in heights. */
  pitch?: number
}

export interface TypedPiece extends LinePiece {
  pitch?: number
}

/** Beside an empty place of half a letter stands another word. */
const LEAST_BLANK = 0.4
/** Between letters that are set apart, in widths of theirs. */
const LEAST_ROOM = 1.04
const MOST_ROOM = 0.2
const EXACT = 0.005
/** Fewer may agree by chance. */
const FEWEST_WORDS = 4
const MOST_EVEN = 0.8
const IDEOGRAPH = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}]/u

/** The texts of a page, and which of them are typed. */
export function markTyped({ items, styles }: TextContent): DrawnText[] {
  const texts = items.filter((item) => 'str' in item)
  const ofFonts = pickBy(
    groupBy(texts, 'fontName'),
    (pieces, name) => styles[name]?.fontFamily === 'monospace' || isNearlyTyped(pieces),
  )
  const fonts = mapValues(ofFonts, measureFont)
  return texts.map((item) => {
    const { pitch, letter } = fonts[item.fontName] ?? {}
    return { ...item, str: dropRoom(item, letter), pitch }
  })
}

/**
 * Some fonts of LaTeX have letters whose widths differ by a hair. Where letters are set apart, too, each one more makes
 * a word longer by the same.
 */
function isNearlyTyped(pieces: PdfItem[]): boolean {
  const words = sortBy(
    uniqBy(pieces, 'str').filter(({ str }) => /^(?=.*\p{L})\S{3,}$/u.test(str)),
    ({ str }) => str.length,
  )
  const [first, last] = [words[0], words.at(-1)]
  if (!first || !last || words.length < FEWEST_WORDS || first.str.length === last.str.length) {
    return false
  }
  const measure = ({ width, height }: PdfItem) => width / height
  const step = (measure(last) - measure(first)) / (last.str.length - first.str.length)
  return words.every((it) =>
    isLike(measure(it), measure(first) + step * (it.str.length - first.str.length), EXACT),
  )
}

/** In heights. */
const measureLetter = ({ str, width, height }: PdfItem): number =>
  Math.round((width / height / str.length) * 1000) / 1000

/** LaTeX can set the letters of code apart, but not a sign that stands alone: it tells how wide a letter is. */
function measureFont(pieces: PdfItem[]): { pitch?: number; letter?: number } {
  const measure = (word: RegExp) => pieces.filter(({ str }) => word.test(str)).map(measureLetter)
  const [signs, words] = [measure(/^\S$/), measure(/^\S{3,}$/)]
  const pitch = mostCommon(words.length > 0 ? words : measure(/\S/))
  const letter = mostCommon(signs)
  // The unseen words over a scan are stretched to their places.
  const isEven =
    words.filter((it) => isLike(it, pitch, MOST_ROOM)).length >= words.length * MOST_EVEN
  const isApart =
    isEven &&
    signs.length > 1 &&
    signs.every((it) => isLike(it, letter, EXACT)) &&
    pitch > letter * LEAST_ROOM
  if (isApart) {
    // The longer a word, the less it lacks of the room around it.
    return { pitch: Math.max(...words), letter }
  }
  return isEven ? { pitch } : {}
}

const isLike = (one: number, other: number, most: number): boolean =>
  Math.abs(one / other - 1) < most

/** The library takes the room beside a sign for a blank. */
const dropRoom = (item: PdfItem, letter: number | undefined): string =>
  letter && !isLike(measureLetter(item), letter, EXACT)
    ? item.str.replace(/(?<=\S) (?=\S)/g, '')
    : item.str

/** A line of code with all its blanks. Its number may be drawn in other letters. */
export function readTyped(line: TypedPiece[]): string | undefined {
  const drawn = line.filter(({ text }) => text.trim())
  const isNumber = ({ text }: TypedPiece, index: number) => index === 0 && /^\s*\d+\s*$/.test(text)
  const isCode = drawn.every((it, index) =>
    it.pitch ? !IDEOGRAPH.test(it.text) : isNumber(it, index),
  )
  // Of two that are as long, the first may be the number.
  const { pitch, height } = maxBy(drawn.toReversed(), ({ text }) => text.length) ?? {}
  if (!isCode || !pitch || !height) {
    return undefined
  }
  const width = pitch * height
  return drawn
    .map(({ text, left }, index) => {
      const last = drawn[index - 1]
      const gap = last ? (left - last.left - last.width) / width : 0
      return (gap > LEAST_BLANK ? ' '.repeat(Math.max(1, Math.round(gap))) : '') + text
    })
    .join('')
    .trimEnd()
}
