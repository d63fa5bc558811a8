import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ReadingTrackerOptions, trackReading } from '#/reading/progress/trackReading'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A text of 10,000 words in which the reader has come to the middle. */
function startTracking(options: Partial<ReadingTrackerOptions> = {}) {
  const log: string[] = []
  const tracker = trackReading({
    isReadingTracked: true,
    fastestReading: 1000,
    saveDelayMs: 2000,
    totalWords: 10_000,
    initialWords: 5000,
    getStoredDepth: () => 0.5,
    noteScrollPosition: () => {},
    saveScrollPosition: ({ scrollDepth }) => log.push(`scrolled to ${scrollDepth}`),
    saveReadingPosition: ({ scrollDepth }) => log.push(`read to ${scrollDepth}`),
    onIsReadingChange: (isReading) => log.push(isReading ? 'reading' : 'skimming'),
    ...options,
  })
  log.length = 0
  return { tracker, log }
}

test('nothing is saved while the text moves; where it comes to rest counts as read', () => {
  const { tracker, log } = startTracking()
  for (let step = 1; step <= 100; step++) {
    vi.advanceTimersByTime(100)
    tracker.report({ scrollDepth: 0.5 + step / 10_000 }, true)
  }
  tracker.report({ scrollDepth: 0.51 }, false)
  vi.advanceTimersByTime(1999)
  expect(log).toEqual([])
  vi.advanceTimersByTime(1)
  expect(log).toEqual(['scrolled to 0.51', 'read to 0.51'])
})

test('a place is noted down as soon as the text rests: the app may be ended any moment', () => {
  const noted: unknown[] = []
  const { tracker } = startTracking({
    noteScrollPosition: ({ scrollDepth }) => noted.push(scrollDepth),
  })
  tracker.report({ scrollDepth: 0.505 }, true)
  tracker.report({ scrollDepth: 0.51 }, false)
  expect(noted).toEqual([0.51])
})

test.each([
  ['further up', { scrollDepth: 0.49 }, false],
  ['in passing', { scrollDepth: 0.51 }, true],
])('a place %s is kept as the place on the screen only', (_where, position, isPassing) => {
  const { tracker, log } = startTracking()
  vi.advanceTimersByTime(1000)
  tracker.report(position, isPassing)
  vi.advanceTimersByTime(60_000)
  expect(log).toEqual([`scrolled to ${position.scrollDepth}`])
})

test('whoever jumps ahead is skimming, until they settle: then they have read to there', () => {
  const { tracker, log } = startTracking()
  vi.advanceTimersByTime(1000)
  tracker.report({ scrollDepth: 0.7 }, false)
  vi.advanceTimersByTime(2000)
  expect(log).toEqual(['skimming', 'scrolled to 0.7'])
  vi.advanceTimersByTime(60_000)
  expect(log.slice(2)).toEqual(['reading', 'read to 0.7'])
})

test('where reading is not tracked, the place on the screen is saved all the same', () => {
  const { tracker, log } = startTracking({ isReadingTracked: false })
  tracker.report({ scrollDepth: 0.9 }, false)
  vi.advanceTimersByTime(60_000)
  expect(log).toEqual(['scrolled to 0.9'])
})

test.each([
  ['reading', 0.51, ['scrolled to 0.51', 'read to 0.51']],
  ['skimming', 0.7, ['skimming', 'scrolled to 0.7']],
])('who leaves while %s has what waited saved, once', (_state, scrollDepth, saved) => {
  const { tracker, log } = startTracking()
  vi.advanceTimersByTime(1000)
  tracker.report({ scrollDepth }, false)
  tracker.stop()
  expect(log).toEqual(saved)
  vi.advanceTimersByTime(60_000)
  expect(log).toEqual(saved)
})
