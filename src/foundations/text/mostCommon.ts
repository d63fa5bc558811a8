import { sumBy } from 'lodash-es'

/** 0 where there are none. */
export const mostCommon = (values: number[]): number =>
  weigh(values.map((value) => [value, 1]))[0]?.[0] ?? 0

/** Of all letters. Notes, tables and code may hold most of them. */
const LEAST_SHARE = 1 / 6
/** A title has fewer lines or, as on a poster, fewer letters. */
const LEAST_LINES = 3
const LEAST_LETTERS = 40
/** Shorter lines may be a title's. */
const SHORTEST_LINE = 20
/** Letters of one text may be a little larger in some of its lines. */
const ALIKE = 1.1

interface Row {
  size: number
  text: string
  above: string
}

/**
 * The size of the largest letters in which a good part of the text stands, even where most letters are smaller. Where
 * there is only a title and a few words, it is that of most letters, and not of most lines: a chart has many.
 */
export function findBodySize(lines: { size: number; text: string }[]): number {
  const rows = lines.map(({ size, text }, index) => ({
    size: Math.round(size),
    text,
    above: lines[index - 1]?.text ?? '',
  }))
  const texts = joinAlike(rows).flatMap((run) =>
    run.length >= LEAST_LINES && countLetters(run) >= LEAST_LETTERS
      ? run
      : run.filter(isOfSentence),
  )
  const least = countLetters(rows) * LEAST_SHARE
  const sizes = weigh(rows.map(({ size, text }) => [size, text.length])).map(([size]) => size)
  const ofText = sizes.filter((size) => countLetters(texts.filter((it) => it.size >= size)) > least)
  return Math.max(sizes[0] ?? 0, ...ofText)
}

const countLetters = (rows: Row[]): number => sumBy(rows, ({ text }) => text.length)

/** Remarks between listings are short, and in a photographed page each line has letters of another size. */
const isOfSentence = ({ text, above }: Row): boolean =>
  (text.length > SHORTEST_LINE && text.endsWith('.')) ||
  (above.length > SHORTEST_LINE && /^\p{Ll}/u.test(text))

function joinAlike(rows: Row[]): Row[][] {
  const runs: Row[][] = []
  for (const row of rows) {
    const run = runs.at(-1)
    const last = run?.at(-1)?.size ?? 0
    if (run && Math.max(last, row.size) <= Math.min(last, row.size) * ALIKE) {
      run.push(row)
    } else {
      runs.push([row])
    }
  }
  return runs
}

/** The heaviest first. */
function weigh(values: [value: number, weight: number][]): [value: number, weight: number][] {
  const sums = new Map<number, number>()
  for (const [value, weight] of values) {
    sums.set(value, (sums.get(value) ?? 0) + weight)
  }
  return [...sums].sort(([, a], [, b]) => b - a)
}
