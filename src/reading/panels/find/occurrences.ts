interface Occurrences {
  /** Found so far. */
  count: number
  /** The current one, from 0. */
  index: number
  /** The whole document has been searched. */
  isExhaustive: boolean
}

/** What the bar needs of the view that it searches. */
export interface Search extends Occurrences {
  isSearching: boolean
  start(query: string): void
  step(step: 1 | -1): void
}

export const getCounterText = ({ count, index, isExhaustive }: Occurrences): string =>
  count === 0 ? 'No matches' : `${index + 1} of ${count}${isExhaustive ? '' : '+'}`

/** Around the ends. */
export const getOccurrenceAfter = (index: number, step: 1 | -1, count: number): number =>
  (index + step + count) % count
