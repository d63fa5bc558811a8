// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useDebounce } from '#/other-clients/timing'

beforeEach(() => vi.useFakeTimers())

afterEach(() => vi.useRealTimers())

/**
 * Wrapped in act so that state set by a timer is rendered before the next line reads the result.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms))

test('a debounced value follows after a pause, or at once with a new flush key', () => {
  const { result, rerender } = renderHook(
    ({ value, flushKey }) => useDebounce(value, 100, undefined, flushKey),
    { initialProps: { value: 1, flushKey: 'a' } },
  )
  rerender({ value: 2, flushKey: 'a' })
  pass(99)
  // Comes 99 ms into the wait for 2 and starts the 100 ms again, so 2 is never shown.
  rerender({ value: 3, flushKey: 'a' })
  pass(99)
  expect(result.current).toBe(1)
  pass(1)
  expect(result.current).toBe(3)

  rerender({ value: 4, flushKey: 'b' })
  expect(result.current).toBe(4)
})

test('a value that never rests is taken over once in the longest wait', () => {
  const { result, rerender } = renderHook(({ value }) => useDebounce(value, 100, 250), {
    initialProps: { value: 0 },
  })
  // The fifth pass reaches 250 ms, where the interval sets the flush flag; the rerender with 5
  // uses it up, so 6 has to wait again.
  const seen = [1, 2, 3, 4, 5, 6].map((value) => {
    pass(50)
    rerender({ value })
    return result.current
  })
  expect(seen).toEqual([0, 0, 0, 0, 5, 5])
})
