import { groupBy, inRange, minBy, sortBy, sumBy } from 'lodash-es'
import type { LinePiece } from './linePieces'

/** Fewer may count anything. */
const MIN_NUMBERS = 8

/**
 * Manuscripts in review have their lines counted in the margin. In a quotation, each number would stand between two
 * words. The ranks of a table stand beside fewer words, and the numbers of questions, steps or days where a text begins.
 */
export function findLineNumbers<Piece extends LinePiece>(pieces: Piece[]): Set<Piece> {
  const numbers = pieces.filter(({ text }) => /^\s*\d{1,5}\s*$/.test(text))
  if (numbers.length < MIN_NUMBERS) {
    return new Set()
  }
  const words = sortBy(
    pieces.filter(({ text }) => /\p{L}/u.test(text)),
    'left',
  )
  const widest = getRight(words) - getLeft(words)
  const columns = [
    ...Object.values(groupBy(numbers, ({ left, width, height }) => toSteps(left + width, height))),
    ...Object.values(groupBy(numbers, ({ left, height }) => toSteps(left, height))),
  ]
  const isInMargin = (column: Piece[]) => {
    const heights = column.map(({ bottom }) => bottom)
    const [lowest, highest] = [Math.min(...heights), Math.max(...heights)]
    const [left, right] = [getLeft(column), getRight(column)]
    return !words.some(
      (it) => inRange(it.bottom, lowest, highest) && it.left < right && it.left + it.width > left,
    )
  }
  const countsLines = (column: Piece[]) => {
    const lines = column.map((number) => findLine(words, number))
    const widths = lines.map((line) => sumBy(line, 'width'))
    const longest = Math.max(...widths)
    const goesOn = (number: Piece, index: number) => {
      const above = words
        .map(({ bottom }) => bottom)
        .filter((it) => it > number.bottom + number.height)
      const last = findLine(words, { ...number, bottom: Math.min(...above) })
      return (
        sumBy(last, 'width') > longest * 0.9 &&
        !/[.!?。！？]\s*$/.test(last.at(-1)!.text) &&
        /^\s*[\p{Ll}\p{Lo}]/u.test(lines[index]![0]?.text ?? '')
      )
    }
    return (
      widths.filter((width) => width > widest * 0.35).length > column.length / 2 &&
      // No list counts by five.
      (counts(column, 5) ||
        (counts(column, 1) && column.filter(goesOn).length > column.length * 0.3))
    )
  }
  return new Set(
    columns
      .filter((column) => column.length >= MIN_NUMBERS)
      .filter(isInMargin)
      .filter(countsLines)
      .flat(),
  )
}

/** The text beside a number, without that of another column. */
function findLine<Piece extends LinePiece>(words: Piece[], number: Piece): Piece[] {
  const parts: Piece[][] = []
  for (const piece of words) {
    if (Math.abs(piece.bottom - number.bottom) < number.height) {
      const last = parts.at(-1)
      if (last && piece.left - getRight(last) < piece.height * 0.9) {
        last.push(piece)
      } else {
        parts.push([piece])
      }
    }
  }
  const getDistance = (part: Piece[]) =>
    Math.max(getLeft(part) - number.left, number.left - getRight(part))
  return minBy(parts, getDistance) ?? []
}

const getLeft = (pieces: LinePiece[]): number => Math.min(...pieces.map(({ left }) => left))

const getRight = (pieces: LinePiece[]): number =>
  Math.max(...pieces.map(({ left, width }) => left + width))

const toSteps = (place: number, height: number): number => Math.round(place / (height / 2))

function counts(column: LinePiece[], step: number): boolean {
  const values = column
    .toSorted((one, other) => other.bottom - one.bottom)
    .map(({ text }) => Number(text))
  const following = values.slice(1).filter((value, index) => value - values[index]! === step)
  return following.length > values.length * 0.9 - 1
}
