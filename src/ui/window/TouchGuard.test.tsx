// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { passOverTouches, TouchGuard } from '#/ui/window/TouchGuard'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('a clock that is set back does not keep touches from the app', () => {
  vi.useFakeTimers()
  const { container } = render(<TouchGuard />)
  const isUp = () => container.childElementCount > 0
  act(() => passOverTouches())
  act(() => vi.advanceTimersByTime(1000))
  vi.setSystemTime(Date.now() - 3_600_000)
  act(() => passOverTouches())
  expect(isUp()).toBe(true)
  act(() => vi.advanceTimersByTime(1000))
  expect(isUp()).toBe(false)
})
