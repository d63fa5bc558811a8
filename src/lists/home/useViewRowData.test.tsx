// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { FilteredView } from '#/foundations/stateTypes'
import { useViewRowData } from '#/lists/home/useViewRowData'

let library: TestLibrary
afterEach(cleanup)
beforeEach(async () => {
  library = await startTestLibrary()
})

/**
 * Renders the row with room for two documents. The view's fields override a query for everything,
 * and rerender changes only isActive.
 */
const show = (view: Partial<FilteredView>, isActive = true) => {
  const onQueryEnded = vi.fn()
  const onQueryError = vi.fn()
  const hook = renderHook(
    (props: { isActive: boolean }) =>
      useViewRowData({
        view: { id: 'v', name: 'V', query: '*', ...view },
        maxNumberOfDocumentsPerRow: 2,
        onQueryEnded,
        onQueryError,
        ...props,
      }),
    { initialProps: { isActive } },
  )
  const getIds = () => hook.result.current.documents.map(({ id }) => id)
  return { ...hook, getIds, onQueryEnded, onQueryError }
}

test('a row starts when it may, holds the first documents and follows the library', async () => {
  await library.addDocuments({ id: 'a', saved_at: 1 }, { id: 'b', saved_at: 2 })
  const sortRules = [{ id: '1', key: 'saved_at', order: 'desc' } as const]
  // The query is stored with escapes, and the row starts out inactive, so nothing may be fetched
  // yet.
  const { result, rerender, getIds, onQueryEnded } = show(
    { query: 'in%3Ainbox', splitBy: 'triage_status', sortRules },
    false,
  )
  expect([getIds(), result.current.isFetching]).toEqual([[], false])

  rerender({ isActive: true })
  expect(result.current.isFetching).toBe(true)
  await waitFor(() => expect(getIds()).toEqual(['b', 'a']))
  expect(result.current.areThereMoreDocumentsNotFetched).toBe(false)
  expect(onQueryEnded).toHaveBeenCalledTimes(1)

  // Three documents now match, one more than the row holds: the newest two are shown and the
  // oldest gives way. The one saved for later stays out.
  await library.addDocuments({ id: 'c', saved_at: 3 }, { id: 'd', triage_status: 'later' })
  await waitFor(() => expect(getIds()).toEqual(['c', 'b']))
  expect(result.current.areThereMoreDocumentsNotFetched).toBe(true)

  // An inactive row keeps what it found last instead of emptying.
  rerender({ isActive: false })
  expect(getIds()).toEqual(['c', 'b'])
})

test('a row without documents, and one whose query is none, say so', async () => {
  const empty = show({ query: 'in:archive' })
  await waitFor(() =>
    expect(empty.result.current.extraMessage).toEqual({ category: 'rowEmptyMessage' }),
  )
  // The message needs no waiting, since the mistake is found while rendering and not by the
  // database.
  const broken = show({ query: '' })
  expect(broken.result.current.extraMessage).toEqual({
    category: 'rowErrorMessage',
    text: 'query is empty',
  })
  expect(broken.onQueryError).toHaveBeenCalled()
})

test('at midnight a row of today begins anew', async () => {
  const tonight = new Date(2026, 4, 5, 23, 59, 30).getTime()
  // Only the date and intervals are faked, so timeouts stay real; the faked clock also moves along
  // with real time.
  vi.useFakeTimers({ now: tonight, toFake: ['Date', 'setInterval'], shouldAdvanceTime: true })
  try {
    await library.addDocuments({ id: 'a', saved_at: tonight - 1000 })
    const { getIds } = show({ query: 'saved:today' })
    await waitFor(() => expect(getIds()).toEqual(['a']))
    // A minute after 23:59:30 it is 00:00:30 of the next day, so the first document is no longer
    // of today.
    await act(async () => vi.advanceTimersByTime(60_000))
    await library.addDocuments({ id: 'b', saved_at: Date.now() })
    await waitFor(() => expect(getIds()).toEqual(['b']))
  } finally {
    // Restored even after a failure, or later tests would run on the faked clock.
    vi.useRealTimers()
  }
})
