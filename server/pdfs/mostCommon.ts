import { sumBy } from 'lodash-es'

/** 0 where there are none. */
export const mostCommon = (values: number[]): number =>
  weigh(values.map((value) => [value, 1]))[0]?.[0] ?? 0

/** Notes and code may be longer than the text. */
const LEAST_SHARE = 0.5
/** Of all letters. A large title may run over, too. */
const LEAST_SENTENCES = 0.05
/** Shorter lines may be a title's. */
const SHORTEST_LINE = 20

/**
 * The size of the largest letters in which sentences go on from line to line, as they do in no heading and no table,
 * however long these are. Where only small print has such, it is that of most letters, and not of most lines: a chart has
 * many.
 */
export function findBodySize(lines: { size: number; text: string }[]): number {
  const rows = lines.map(({ size, text }) => ({ size: Math.round(size), text }))
  const weighLetters = (some: typeof rows) => weigh(some.map((it) => [it.size, it.text.length]))
  const sentences = weighLetters(
    rows.filter(({ size, text }, index) => {
      const above = rows.slice(Math.max(index - 2, 0), index)
      return (
        /^[\p{Ll}\p{Lo}]/u.test(text) &&
        above.length === 2 &&
        above.every((it) => it.size === size && it.text.length > SHORTEST_LINE)
      )
    }),
  )
  const [, most] = sentences[0] ?? [0, 0]
  const hasSentences = most > sumBy(rows, ({ text }) => text.length) * LEAST_SENTENCES
  const ofText = sentences.filter(([, its]) => hasSentences && its >= most * LEAST_SHARE)
  return Math.max(weighLetters(rows)[0]?.[0] ?? 0, ...ofText.map(([size]) => size))
}

/** The heaviest first. */
function weigh(values: [value: number, weight: number][]): [value: number, weight: number][] {
  const sums = new Map<number, number>()
  for (const [value, weight] of values) {
    sums.set(value, (sums.get(value) ?? 0) + weight)
  }
  return [...sums].sort(([, a], [, b]) => b - a)
}
