import { groupBy, inRange, sumBy } from 'lodash-es'
import type { LinePiece } from './readPdfLine'

/** A shorter column may be a list. */
const MIN_NUMBERS = 8
/** Some count each fifth line. */
const STEPS = [1, 5]

/**
 * Manuscripts in review have their lines counted in the margin. In a quotation, each number would stand between two
 * words. The ranks of a table stand beside fewer words.
 */
export function findLineNumbers<Piece extends LinePiece>(pieces: Piece[]): Set<Piece> {
  const numbers = pieces.filter(({ text }) => /^\s*\d{1,5}\s*$/.test(text))
  if (numbers.length < MIN_NUMBERS) {
    return new Set()
  }
  const words = pieces.filter(({ text }) => /\p{L}/u.test(text))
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
  const isBesideText = (number: Piece) => {
    const line = words.filter((it) => Math.abs(it.bottom - number.bottom) < number.height)
    const width = getRight(line) - getLeft(line)
    return width > widest * 0.35 && sumBy(line, 'width') > width * 0.8
  }
  return new Set(
    columns
      .filter((column) => column.length >= MIN_NUMBERS && counts(column))
      .filter(isInMargin)
      .filter((column) => column.filter(isBesideText).length > column.length / 2)
      .flat(),
  )
}

const getLeft = (pieces: LinePiece[]): number => Math.min(...pieces.map(({ left }) => left))

const getRight = (pieces: LinePiece[]): number =>
  Math.max(...pieces.map(({ left, width }) => left + width))

const toSteps = (place: number, height: number): number => Math.round(place / (height / 2))

function counts(column: LinePiece[]): boolean {
  const values = column
    .toSorted((one, other) => other.bottom - one.bottom)
    .map(({ text }) => Number(text))
  return STEPS.some((step) => {
    const following = values.slice(1).filter((value, index) => value - values[index]! === step)
    return following.length > values.length * 0.9 - 1
  })
}
