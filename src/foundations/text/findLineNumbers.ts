import { groupBy, inRange, minBy, sortBy, sumBy } from 'lodash-es'
import type { LinePiece } from './readPdfLine'

/** Fewer may count anything. */
const MIN_NUMBERS = 8
/** Where the page before or after it counts lines, too. */
const MIN_FOLLOWING = 3
/** On the even grid of a printed bill. */
const MIN_ON_GRID = 4

/** Numbers below one another, each larger than the last by the same step. */
export interface Count<Piece> {
  numbers: Piece[]
  first: number
  /** What the next page would begin with. */
  next: number
  isOfLines: boolean
}

/**
 * Manuscripts in review have their lines counted in the margin. In a quotation, each number would stand between two
 * words. The ranks of a table stand beside fewer words, and the numbers of questions, steps or days where a text begins.
 */
export const findLineNumbers = <Piece extends LinePiece>(pages: Piece[][]): Set<Piece> =>
  new Set(
    followCounts(pages.map(findCounts))
      .flat()
      .flatMap(({ numbers, isOfLines }) => (isOfLines ? numbers : [])),
  )

/** What goes on counting from a page that counts its lines, or begins anew as that does, counts lines as well. */
export function followCounts<Piece extends LinePiece>(pages: Count<Piece>[][]): Count<Piece>[][] {
  const result = pages.map((counts) => counts.map((count) => ({ ...count })))
  const isAtSamePlace = (one: Count<Piece>, other: Count<Piece>) =>
    Math.abs(getRight(one.numbers) - getRight(other.numbers)) < one.numbers[0]!.height / 2
  const areOfOneText = (above: Count<Piece>, below: Count<Piece>) =>
    above.next === below.first || (above.first === below.first && isAtSamePlace(above, below))
  const pairs = result.slice(1).map((below, index) => [result[index]!, below] as const)
  for (const [above, below] of pairs) {
    for (const count of below) {
      count.isOfLines ||= above.some((it) => it.isOfLines && areOfOneText(it, count))
    }
  }
  for (const [above, below] of pairs.reverse()) {
    for (const count of above) {
      count.isOfLines ||= below.some((it) => it.isOfLines && areOfOneText(count, it))
    }
  }
  return result
}

/** All that stand in the margin of a page. */
export function findCounts<Piece extends LinePiece>(pieces: Piece[]): Count<Piece>[] {
  const numbers = pieces.filter(({ text }) => /^\s*\d{1,5}\s*$/.test(text))
  const words = sortBy(
    pieces.filter(({ text }) => /\p{L}/u.test(text)),
    'left',
  )
  if (numbers.length < MIN_FOLLOWING || words.length === 0) {
    return []
  }
  const [start, end] = [getLeft(words), getRight(words)]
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
  const isOfLines = (column: Piece[], step: number) => {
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
      column.length >= MIN_NUMBERS &&
      widths.filter((width) => width > (end - start) * 0.35).length > column.length / 2 &&
      // No list counts by five.
      (step === 5 || column.filter(goesOn).length > column.length * 0.3)
    )
  }
  // Its lines needn't stand on it. The axis of a chart is no farther out than all text.
  const isGrid = (column: Piece[], step: number) => {
    const gaps = column.slice(1).map(({ bottom }, index) => column[index]!.bottom - bottom)
    const beside = words.filter(({ bottom }) =>
      inRange(bottom, column.at(-1)!.bottom, column[0]!.bottom),
    )
    return (
      step === 5 &&
      column.length >= MIN_ON_GRID &&
      beside.length > column.length * 2 &&
      (getLeft(column) > end || getRight(column) < start) &&
      Math.min(...gaps) > column[0]!.height * 4 &&
      Math.max(...gaps) - Math.min(...gaps) < column[0]!.height / 4
    )
  }
  const counted = columns.flatMap((unsorted) => {
    const column = unsorted.toSorted((one, other) => other.bottom - one.bottom)
    const step = [1, 5].find((it) => counts(column, it))
    if (!step || column.length < MIN_FOLLOWING || !isInMargin(column)) {
      return []
    }
    return {
      numbers: column,
      first: Number(column[0]!.text),
      next: Number(column.at(-1)!.text) + step,
      isOfLines: isOfLines(column, step) || isGrid(column, step),
    }
  })
  return joinParts(counted)
}

/** Numbers of one digit begin farther to the right, and so seem to be a column of their own. */
function joinParts<Piece>(counts: Count<Piece>[]): Count<Piece>[] {
  const isPart = (part: Count<Piece>, { numbers }: Count<Piece>) =>
    part.numbers.length < numbers.length && part.numbers.every((it) => numbers.includes(it))
  return counts
    .filter((count) => !counts.some((other) => isPart(count, other)))
    .map((count) => ({
      ...count,
      isOfLines: count.isOfLines || counts.some((it) => it.isOfLines && isPart(it, count)),
    }))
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

/** From top to bottom. */
function counts(column: LinePiece[], step: number): boolean {
  const values = column.map(({ text }) => Number(text))
  const following = values.slice(1).filter((value, index) => value - values[index]! === step)
  return following.length > values.length * 0.9 - 1
}
