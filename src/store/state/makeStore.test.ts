/*
 * Counts what a selecting subscription reports over three writes.
 */
import { expect, test, vi } from 'vitest'
import { makeStore } from '#/store/state/makeStore'

test('a watcher hears of its own value only, with the one before', () => {
  const store = makeStore({ a: 1, b: 1 })
  const listener = vi.fn()
  const stop = store.subscribe(({ a }) => a, listener)
  store.setState({ b: 2 })
  store.setState({ a: 2 })
  stop()
  store.setState({ a: 3 })
  // The write to b leaves a at 1, and the third comes after the stop.
  expect(listener.mock.calls).toEqual([[2, 1]])
})
