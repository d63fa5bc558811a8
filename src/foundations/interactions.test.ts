/*
 * Drives the module's shared count of interactions and its set of waiting tasks with fake timers.
 * Both outlive a test, so each test has to end what it began.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { beginInteraction, runAfterInteractions } from '#/foundations/interactions'

beforeEach(() => {
  vi.useFakeTimers()
})

test('work waits until the last interaction has ended', () => {
  const work = vi.fn()
  const endDrag = beginInteraction()
  const endSlide = beginInteraction()
  runAfterInteractions(work)

  endDrag()
  // Repeated on purpose: if it counted again, the count would fall from 2 to 0 and the work would
  // run during the slide.
  endDrag()
  vi.runAllTimers()
  expect(work).not.toHaveBeenCalled()

  endSlide()
  vi.runAllTimers()
  expect(work).toHaveBeenCalledOnce()
})

test('cancelled work does not run, and work that moves something holds up what comes after it', () => {
  const cancelled = vi.fn()
  const last = vi.fn()
  let end = () => {}
  runAfterInteractions(cancelled)()
  runAfterInteractions(() => {
    // Begun inside a task, this raises the count before the loop looks at `last`, which therefore
    // stays in the set until `end` is called.
    end = beginInteraction()
  })
  runAfterInteractions(last)

  vi.runAllTimers()
  expect(cancelled).not.toHaveBeenCalled()
  expect(last).not.toHaveBeenCalled()
  end()
  vi.runAllTimers()
  expect(last).toHaveBeenCalledOnce()
})
