// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { createToast } from '#/store/toasts'
import { Toast } from '#/ui/toast/Toast'

// Under test, animations would end at once.
vi.mock('#/store/window/animationTiming', () => ({
  // Ends after its duration on a plain timer and moves no value, so the fake clock decides when a
  // slide or a fade is over.
  qvAnimatedTiming: (_value: unknown, { duration }: { duration: number }) => ({
    start: (onEnd: (result: { finished: boolean }) => void) =>
      setTimeout(() => onEnd({ finished: true }), duration),
  }),
}))

// Unmounting also empties `toastRef`, so the next test starts without a host.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('a toast that gives way to the next one takes no more touches', () => {
  vi.useFakeTimers()
  const { container } = render(<Toast />)
  const show = (content: string) => act(() => void createToast({ content, buttonText: 'Undo' }))
  const wait = (time: number) => act(() => void vi.advanceTimersByTime(time))
  /** What is drawn last lies on top. */
  const getTop = () => container.querySelector('[aria-live]')!.lastElementChild!.textContent
  show('First')
  wait(500)
  expect(getTop()).toBe('FirstUndo')
  show('Second')
  // The old content stays drawn through its fade, with the textless cover as the last child over
  // it.
  expect(container.textContent).toBe('FirstUndo')
  expect(getTop()).toBe('')
  // The fade empties the view after 300, the second toast comes at 450, and its `slideIn` takes
  // the cover away.
  wait(500)
  expect(getTop()).toBe('SecondUndo')
})

test('a toast that came before the app was drawn is shown then', () => {
  // There is no host yet: the toast waits for the `showEarlyToast` call in the effect of `Toast`.
  createToast({ content: 'Failed to upload' })
  const { container } = render(<Toast />)
  expect(container.textContent).toBe('Failed to upload')
})
