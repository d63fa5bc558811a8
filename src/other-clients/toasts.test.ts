/*
 * Puts mock functions in the place of the toast display, then presses the button of the toast that
 * was shown.
 */
import { expect, test, vi } from 'vitest'
import { createCancelableToast, removeAllToasts } from '#/other-clients/toasts'
import { type SimpleToast, toastRef } from '#/store/toasts'

test('what goes on can be cancelled from its toast', () => {
  const [show, hide, onCancelClick] = [vi.fn(() => () => {}), vi.fn(), vi.fn()]
  toastRef.current = { show, hide }
  createCancelableToast({ content: 'Uploading', onCancelClick })
  const [toast] = show.mock.lastCall as unknown as [SimpleToast]
  expect(toast).toMatchObject({ title: 'Uploading', buttonText: 'Cancel' })
  toast.onPress?.()
  removeAllToasts()
  // One hide comes from pressing the button and the other from removeAllToasts, while the cancel
  // callback runs just once.
  expect([onCancelClick.mock.calls.length, hide.mock.calls.length]).toEqual([1, 2])
})
