import { setTimeout } from 'node:timers/promises'

export interface Result {
  what: string
  yardstick: string
  /** The medians, as the table shows them. */
  reached: string
  compared: string
  ratio: string
  limit: string
  isShort: boolean
  /** Why it is short, where the ratio doesn't say. */
  remark?: string
}

/** Where a group of rows hands in what it has measured. */
export interface Report {
  show(result: Result): void
  /** An error costs only the rows that this work was to measure. */
  attempt(rows: string, work: () => Promise<void>): Promise<void>
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b)
  const middle = sorted.length >> 1
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2
}

export async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

const formatMs = (ms: number) => `${ms.toFixed(ms < 10 ? 2 : 0)} ms`

/** What was just done is quick to do again, so neither side may follow right on the other. */
export const PAUSE_MS = 20

interface Comparison {
  what: string
  yardstick: string
  /** The ratio to reach. */
  limit: number
  rounds?: number
  /** Both answer the milliseconds that count, so that their preparations don't. */
  run(round: number): Promise<number>
  runYardstick(round: number): Promise<number>
}

/** The two take turns, so that whatever slows the machine down slows both. */
export async function compare({
  what,
  yardstick,
  limit,
  rounds = 5,
  run,
  runYardstick,
}: Comparison): Promise<Result> {
  const times: number[] = []
  const yardstickTimes: number[] = []
  // The first round only warms up.
  for (let round = 0; round <= rounds; round++) {
    await setTimeout(PAUSE_MS)
    const ms = await run(round)
    await setTimeout(PAUSE_MS)
    const yardstickMs = await runYardstick(round)
    if (round > 0) {
      times.push(ms)
      yardstickTimes.push(yardstickMs)
    }
  }
  const ratio = median(times) / median(yardstickTimes)
  return {
    what,
    yardstick,
    reached: formatMs(median(times)),
    compared: formatMs(median(yardstickTimes)),
    ratio: ratio.toFixed(2),
    limit: String(limit),
    isShort: ratio > limit,
  }
}
