import { maxBy, minBy, sortBy, sumBy, without } from 'lodash-es'
import {
  CLOSING_MARK,
  isBlankOrMark,
  joinTexts,
  type LinePiece,
  MIN_BLANK,
  NO_GAP,
  RTL_CHARACTER,
} from './linePieces'

/** In heights of the line: the library ends a piece at a wider gap. */
const MAX_GAP_WITHIN = 0.6

/**
 * Signs that the font of a line lacks are drawn in another one, before or after all the words between which they stand.
 * Here they come to their places.
 */
export const placeSigns = <Piece extends LinePiece>(line: Piece[]): Piece[] =>
  RTL_CHARACTER.test(joinTexts(line)) ? placeInRtlLine(line) : fillBlanks(line)

const isWithin = (it: LinePiece, outer: LinePiece): boolean =>
  it.left > outer.left - it.height * NO_GAP &&
  it.left + it.width < outer.left + outer.width + it.height * NO_GAP

const NARROW = /[\sוןיזנגاأإآ،؛]/
const WIDE = /[سشصض]/
/** In letters of usual width. */
const measure = (text: string): number =>
  sumBy([...text.replace(/\p{M}/gu, '')], (it) => (NARROW.test(it) ? 0.5 : WIDE.test(it) ? 2 : 1))

/**
 * The library makes one blank of the gap for a sign, whether or not there is a blank beside it, and doesn't tell where
 * the gap is. The widths of the letters do, nearly always.
 */
function cutAtSigns<Piece extends LinePiece>(piece: Piece, signs: Piece[]): Piece[] {
  const { text, left, width, height } = piece
  const sign = maxBy(signs, 'left')
  if (!sign || !text) {
    return text ? [piece] : []
  }
  const isOpening = /^[([{«]/.test(sign.text)
  // A gap for one of these and a blank is so wide that the library ends the piece there.
  const blank = /^[-־"'״׳/]$/.test(sign.text) ? 0 : height * 0.2
  const start = sign.left + sign.width + (isOpening ? blank : 0)
  const headWidth = left + width - start
  const unit = (width - sumBy(signs, 'width')) / measure(text)
  const gaps = [...text.matchAll(/^|(?<=\S) (?=\S)|$/g)].map(({ 0: gap, index }) => {
    const [head, rest] = [text.slice(0, index), text.slice(index + gap.length)]
    // No blank stands before a comma.
    const isSure = gap !== '' && CLOSING_MARK.test(rest[0]!)
    const distance = Math.abs(headWidth - unit * measure(head)) - (isSure ? height : 0)
    return { head, rest, isFull: isSure || gap === '', distance }
  })
  const { head, rest, isFull } = minBy(gaps, 'distance')!
  const restWidth = sign.left - (isOpening || isFull ? 0 : blank) - left
  return [
    ...cutAtSigns({ ...piece, text: rest, width: restWidth }, without(signs, sign)),
    ...(head ? [{ ...piece, text: head, left: start, width: headWidth }] : []),
  ]
}

/** Where a short word stands between two signs, the library takes it for a blank. */
function partSigns<Piece extends LinePiece>(piece: Piece): Piece[] {
  const [, first, last] = /^([\p{P}\p{S}]+) ([\p{P}\p{S}]+)$/u.exec(piece.text) ?? []
  if (!first || !last) {
    return [piece]
  }
  const width = piece.height * 0.3
  const left = piece.left + piece.width - width * last.length
  return [
    { ...piece, text: first, width: width * first.length },
    { ...piece, text: last, left, width: width * last.length },
  ]
}

/** A line with such signs is put in order from the left, as most are drawn. */
function placeInRtlLine<Piece extends LinePiece>(line: Piece[]): Piece[] {
  const drawn = line.filter(({ text }) => text.trim()).flatMap(partSigns)
  const signs = drawn.filter(({ text, width }) => width > 0 && /^[\p{P}\p{S}\p{N}]+$/u.test(text))
  const findSigns = (piece: Piece) =>
    piece.isRightToLeft && /\S \S/.test(piece.text)
      ? signs.filter((it) => it.width < it.height * MAX_GAP_WITHIN && isWithin(it, piece))
      : []
  const isDrawnOver = (piece: Piece, index: number) =>
    piece.text.trim()
      ? findSigns(piece).length > 0
      : signs.some((it) => it !== line[index + 1] && isWithin(it, piece))
  if (!line.some(isDrawnOver)) {
    return line
  }
  const isMark = (piece: Piece) => piece.width === 0 || isBlankOrMark(piece)
  const parts = drawn.flatMap((piece, index) => {
    // Marks are drawn before their letter.
    const { left } = drawn.slice(index).find((it) => !isMark(it)) ?? piece
    return isMark(piece) ? { ...piece, left, width: 0 } : cutAtSigns(piece, findSigns(piece))
  })
  return sortBy(parts, 'left').flatMap((piece, index, sorted) => {
    const last = sorted[index - 1] ?? piece
    const left = last.left + last.width
    const width = piece.left - left
    return width > piece.height * MIN_BLANK ? [{ ...piece, text: ' ', left, width }, piece] : piece
  })
}

const SPECIAL_SIGN = /^[\p{S}\p{No}]+$/u

/** Of such signs between the words of other scripts, the library leaves a blank of their width. */
function fillBlanks<Piece extends LinePiece>(line: Piece[]): Piece[] {
  const signs = new Map(
    line.flatMap((blank, index) => {
      const isInBlank = (it: Piece) => SPECIAL_SIGN.test(it.text) && isWithin(it, blank)
      const sign = blank.text.trim() ? undefined : line.slice(index + 2).find(isInBlank)
      return sign ? [[blank, sign]] : []
    }),
  )
  const moved = new Set(signs.values())
  return line.flatMap((piece, index) => {
    const sign = signs.get(piece)
    if (!sign) {
      const isBlankBeside = !piece.text.trim() && moved.has(line[index - 1]!)
      return moved.has(piece) || isBlankBeside ? [] : piece
    }
    const before = { ...piece, width: sign.left - piece.left }
    const left = sign.left + sign.width
    const after = { ...piece, left, width: piece.left + piece.width - left }
    const isBlank = ({ width, height }: Piece) => width > height * MIN_BLANK
    return [before, sign, after].filter((it) => it === sign || isBlank(it))
  })
}
