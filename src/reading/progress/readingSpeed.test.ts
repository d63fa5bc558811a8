/*
 * Checks the speed estimate on a fake clock, which has to be in place before a calculator is made,
 * as that reads the time at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getWordsPerMinuteCalculator } from '#/reading/progress/readingSpeed'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000)

// 1200 words a second * (1 - e^(-1/60)) * 60 gives 1190; 40 a second over 30 s gives 944.
test.each([
  [1, 1190],
  [30, 944],
])('1200 words %i s after the movement before count as %i words a minute', (seconds, speed) => {
  const calculate = getWordsPerMinuteCalculator(0)
  pass(seconds)
  expect(Math.round(calculate(1200))).toBe(speed)
})

test('a jump is forgotten after a while of rest, and at once when the reader comes back', () => {
  const calculate = getWordsPerMinuteCalculator(0)
  pass(1)
  calculate(1200)
  pass(10)
  // 1190 has faded to about 1007 here, and a second later to 991.
  expect(calculate(1200)).toBeGreaterThan(1000)
  pass(1)
  expect(calculate(1200)).toBeLessThan(1000)

  const lookBack = getWordsPerMinuteCalculator(0)
  pass(1)
  lookBack(1200)
  pass(1)
  expect(lookBack(0)).toBeLessThan(50)
})
