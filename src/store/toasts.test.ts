/*
 * Checks what a toast host is asked to show for given options, by putting a mocked host in
 * `toastRef` before each test and reading its last `show` call. One test presses the button and
 * follows the order of its effects. The last covers content that is no string and a host that
 * isn't there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { undoDocumentAction } from '#/store/syncingCalls'
import { createToast, type SimpleToast, type ToastOptions, toastRef } from '#/store/toasts'

const show = vi.fn((_content: unknown, _options?: { duration?: number }) => () => {})
const hide = vi.fn()

beforeEach(() => {
  show.mockClear()
  hide.mockClear()
  toastRef.current = { show, hide }
})

const getShown = () => show.mock.lastCall as [SimpleToast, { duration: number }]

// A duration of 0 falls through `||` to the default. An empty `buttonText` survives `??`, so it
// isn't replaced by "Undo", yet the toast keeps the 4000 ms of an undoable one.
test.each<[string, Partial<ToastOptions>, string | undefined, number]>([
  ['a plain toast', {}, undefined, 2000],
  ['no duration', { duration: 0 }, undefined, 2000],
  ['an undoable one', { undoableUserEventId: 'a' }, 'Undo', 4000],
  ['an event to emit', { eventToEmitOnUndo: 'x' }, 'Undo', 4000],
  ['its own button', { buttonText: 'Open', duration: 300 }, 'Open', 300],
  ['no button wanted', { buttonText: '', undoableUserEventId: 'a' }, '', 4000],
  ['one that stays', { duration: false }, undefined, Number.POSITIVE_INFINITY],
])('%s', (_, options, buttonText, duration) => {
  createToast({ content: 'Done', ...options })
  expect(getShown()[0]).toMatchObject({ title: 'Done' })
  expect(getShown()[0].buttonText).toBe(buttonText)
  expect(getShown()[1]).toEqual({ duration })
})

test('the button first does what it is for, then undoes, tells and hides', () => {
  const order: string[] = []
  undoDocumentAction.register(async (id, interaction) => void order.push(`${id} ${interaction}`))
  appEventEmitter.once('undone', () => order.push('event'))
  hide.mockImplementationOnce(() => order.push('hidden'))
  createToast({
    content: 'Moved',
    eventToEmitOnUndo: 'undone',
    onButtonClick: () => order.push('click'),
    undoableUserEventId: 'a',
  })
  // The order is read right after the press, without waiting, so the undo handler has to be
  // reached synchronously.
  getShown()[0].onPress?.()
  expect(order).toEqual(['click', 'a click', 'event', 'hidden'])
})

test('without a mounted host, or with an error for a text, nothing breaks', () => {
  createToast({ content: new Error('private') as unknown as string })
  expect(getShown()[0].title).toBe('')
  toastRef.current = null
  expect(createToast({ content: 'Nobody sees this' })).toBe('')
})
