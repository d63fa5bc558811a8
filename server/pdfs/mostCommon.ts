/** 0 where there are none. */
export const mostCommon = (values: number[]): number =>
  weigh(values.map((value) => [value, 1]))[0]?.[0] ?? 0

/** Code and notes in slightly smaller letters may be longer than the text, but no headings are half as long. */
const LEAST_SHARE = 0.5
const SLIGHTLY = 1.3

/** In letters, and not in lines, of which a chart may have more than the text. */
export function findBodySize(lines: { size: number; text: string }[]): number {
  const sizes = weigh(lines.map(({ size, text }) => [Math.round(size), text.length]))
  const [most, letters] = sizes[0] ?? [0, 0]
  const likely = sizes.filter(
    ([size, its]) => size <= most * SLIGHTLY && its >= letters * LEAST_SHARE,
  )
  return Math.max(0, ...likely.map(([size]) => size))
}

/** The heaviest first. */
function weigh(values: [value: number, weight: number][]): [value: number, weight: number][] {
  const sums = new Map<number, number>()
  for (const [value, weight] of values) {
    sums.set(value, (sums.get(value) ?? 0) + weight)
  }
  return [...sums].sort(([, a], [, b]) => b - a)
}
