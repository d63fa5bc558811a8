// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useDeepEqualMemo, useStatePlusLiveValueRef, useThrottle } from '#/foundations/hooks'

// The throttle measures time by the clock as well as by timers; the fake ones move both together.
beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms))

test('a throttled function calls the latest render, at most once in its time', () => {
  const calls: string[] = []
  const { result, rerender } = renderHook(
    ({ name }) => useThrottle((value: number) => calls.push(`${name}${value}`), 100),
    { initialProps: { name: 'a' } },
  )
  // Taken from the first render and never fetched again, so `b3` below can come only through the
  // reference that `useThrottle` updates after each render.
  const { current } = result
  current(1)
  // Falls within the 100 ms that the first call opened. It is dropped, not postponed, because
  // `trailing` is off by default.
  current(2)
  rerender({ name: 'b' })
  expect(result.current).toBe(current)
  pass(100)
  current(3)
  expect(calls).toEqual(['a1', 'b3'])
})

test('an equal copy keeps the identity of a value', () => {
  const first = { ids: [1] }
  const { result, rerender } = renderHook(({ value }) => useDeepEqualMemo(value), {
    initialProps: { value: first },
  })
  rerender({ value: { ids: [1] } })
  expect(result.current).toBe(first)
  rerender({ value: { ids: [2] } })
  expect(result.current).toEqual({ ids: [2] })
})

test('two updates in one go build on each other', () => {
  const { result } = renderHook(() => useStatePlusLiveValueRef(1))
  const [, setValue, ref] = result.current
  act(() => {
    setValue((value) => value + 1)
    setValue((value) => value + 1)
    // Checked before React renders again. Each updater starts from the reference, so 1 becomes 2
    // and then 3; starting from the rendered value, both would give 2.
    expect(ref.current).toBe(3)
  })
  expect(result.current[0]).toBe(3)
})
