// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { passOverSlowTouch, passOverTouches, TouchGuard } from '#/ui/window/TouchGuard'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('where a sheet was opened, a slow second touch is passed over as well', () => {
  vi.useFakeTimers()
  const { container } = render(<TouchGuard />)
  act(() => {
    passOverTouches()
    passOverSlowTouch()
  })
  const isUpAfter = (time: number) => {
    // The times add up: the cover is still there after 500 and gone by 700.
    act(() => vi.advanceTimersByTime(time))
    return container.childElementCount > 0
  }
  expect([isUpAfter(500), isUpAfter(200)]).toEqual([true, false])
})

test('while the app is busy, no time passes for a second touch', () => {
  vi.useFakeTimers()
  let becomeIdle = () => {}
  // Keeps the callback instead of running it, so the test itself says when the app is idle.
  vi.stubGlobal('requestIdleCallback', (callback: () => void) => {
    becomeIdle = callback
  })
  const { container } = render(<TouchGuard />)
  act(() => passOverTouches())
  // However long the clock runs, the cover stays until the app is idle. The first idle moment
  // isn't enough, the second takes it away.
  for (const isUp of [true, false]) {
    act(() => vi.advanceTimersByTime(5000))
    expect(container.childElementCount > 0).toBe(true)
    act(() => becomeIdle())
    expect(container.childElementCount > 0).toBe(isUp)
  }
  vi.unstubAllGlobals()
})

test('a clock that is set back does not keep touches from the app', () => {
  vi.useFakeTimers()
  const { container } = render(<TouchGuard />)
  const isUp = () => container.childElementCount > 0
  act(() => passOverTouches())
  act(() => vi.advanceTimersByTime(1000))
  // This moves the clock back by an hour but leaves the timers alone. A guard that waited for the
  // clock to reach an earlier reading plus its duration would stay up for that hour.
  vi.setSystemTime(Date.now() - 3_600_000)
  act(() => passOverTouches())
  expect(isUp()).toBe(true)
  act(() => vi.advanceTimersByTime(1000))
  expect(isUp()).toBe(false)
})
