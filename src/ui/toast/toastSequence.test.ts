/*
 * Checks the timing of `createToastSequence` without drawing anything. `startSequence` gives it a
 * stage that logs each slide-in and fade-out with the milliseconds since the start and the current
 * title. The tests then move a fake clock and compare the log. Expected times add up from the
 * slide of 300, the toast's duration, 450 before a replacement and 1000 after a held toast is let
 * go.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SimpleToast, ToastContent } from '#/store/toasts'
import { createToastSequence } from '#/ui/toast/toastSequence'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const SLIDE = 300

/** Writes down what is seen, and when. */
function startSequence() {
  const seen: string[] = []
  const start = Date.now()
  let title = ''
  let running: ReturnType<typeof setTimeout>
  // The title changes only with `setContent`, so an `out` names the toast that leaves, even when
  // another is already waiting.
  const note = (event: string) => seen.push(`${Date.now() - start} ${event} ${title}`)
  const sequence = createToastSequence({
    setContent(content: ToastContent) {
      title = (content as SimpleToast).title
    },
    slideIn(onEnd) {
      note('in')
      // Keeps the rule of `ToastStage` that a replaced animation doesn't run its `onEnd`.
      clearTimeout(running)
      running = setTimeout(onEnd, SLIDE)
    },
    fadeOut: () => note('out'),
  })
  const show = (text: string, duration?: number) => sequence.show({ title: text }, { duration })
  return { ...sequence, seen, show }
}

test('a toast stays for its time, counted from the end of its slide', () => {
  const { seen, show } = startSequence()
  show('A', 2000)
  vi.runAllTimers()
  expect(seen).toEqual(['0 in A', '2300 out A'])
})

test('a toast that is held stays until it has been let go, and gives way to the next one all the same', () => {
  const { seen, show, setHeld } = startSequence()
  show('A', 2000)
  vi.advanceTimersByTime(2200)
  setHeld(true)
  vi.advanceTimersByTime(5000)
  // The time ran out at 2300 while held, so letting go at 7200 adds 1000 and the toast leaves at
  // 8200.
  setHeld(false)
  vi.runAllTimers()
  expect(seen).toEqual(['0 in A', '8200 out A'])
  show('B', 2000)
  setHeld(true)
  vi.runAllTimers()
  // B's time ran out at 10500 under the finger. C sends it away there and then, comes 450 later,
  // and no longer counts as held: 10950 + 300 + 2000 = 13250.
  show('C', 2000)
  vi.runAllTimers()
  expect(seen.slice(2)).toEqual(['8200 in B', '10500 out B', '10950 in C', '13250 out C'])
})

test('a toast that replaces a held one comes, though the finger leaves only then', () => {
  const { seen, show, setHeld } = startSequence()
  show('A', 2000)
  setHeld(true)
  vi.advanceTimersByTime(5000)
  show('B', 2000)
  // Hiding A has cleared `isOver`, so letting go starts no new timer. One would take the place of
  // the timer that brings B.
  setHeld(false)
  vi.runAllTimers()
  expect(seen).toEqual(['0 in A', '5000 out A', '5450 in B', '7750 out B'])
})

test('an endless toast stays until something hides it', () => {
  const { seen, show, hide } = startSequence()
  show('A', Number.POSITIVE_INFINITY)
  vi.advanceTimersByTime(1_000_000)
  expect(seen).toEqual(['0 in A'])
  hide()
  expect(seen).toEqual(['0 in A', '1000000 out A'])
})

test('of toasts in quick succession only the newest takes the place of the shown one', () => {
  const { seen, show } = startSequence()
  show('A')
  vi.advanceTimersByTime(1000)
  show('B')
  vi.advanceTimersByTime(100)
  // B was to come at 1450. C clears that timer at 1100 and starts its own 450, hence 1550.
  show('C', 2000)
  vi.runAllTimers()
  expect(seen.filter((event) => !event.includes('out'))).toEqual(['0 in A', '1550 in C'])
  expect(seen.at(-1)).toBe('3850 out C')
})

test('hiding also drops the toast that waits', () => {
  const { seen, show, hide } = startSequence()
  show('A')
  vi.advanceTimersByTime(1000)
  show('B')
  hide()
  vi.runAllTimers()
  expect(seen.filter((event) => event.includes('in B'))).toEqual([])
})

test('a toast that comes while another slides in replaces it at once', () => {
  const { seen, show } = startSequence()
  show('A')
  vi.advanceTimersByTime(100)
  // Until A's slide ends there is no timer in `slot`, so B is displayed without a fade or a delay.
  show('B', 2000)
  vi.runAllTimers()
  expect(seen).toEqual(['0 in A', '100 in B', '2400 out B'])
})
