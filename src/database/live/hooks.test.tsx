// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { registerDatabaseHookSwitches } from '#/database/live/hookSwitches'
import {
  useCount,
  useFind,
  useFindByIds,
  useFindOne,
  useFindOnePartial,
} from '#/database/live/hooks'
import { getStorage } from '#/database/live/storedQueries'
import { useFindInfinite } from '#/database/live/useFindInfinite'
import { makeDocument, startTestLibrary } from '#/database/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import { captureException } from '#/platform/crashReporter'

// Vitest hoists this call above the imports, so the hooks under test get the mocked
// `captureException` as well and its calls can be counted.
vi.mock('#/platform/crashReporter')

startTestLibrary()
// Unmounting stops the live queries of a test's hooks; otherwise they would go on listening while
// the next test writes.
afterEach(cleanup)

const options = { eventName: 'test' }
const getDocuments = () => database.collections.documents
/**
 * The object whose `query` the tests below replace, to make a query fail or hang.
 */
const getDocumentStorage = () => getStorage(database.getInstance().collections.documents!)

const inLocation = (location: string) => ({
  selector: { triage_status: location },
  sort: [{ 'localOnly.indexFields.saved_at_desc': 'asc' as const }],
})

/**
 * `saved_at` falls by one with each index, so d0 is the latest and the sort of `inLocation` gives
 * d0, d1, d2 and so on. The expected orders below rest on this.
 */
const addDocuments = (count: number) =>
  getDocuments().bulkInsert(
    Array.from({ length: count }, (_, index) =>
      makeDocument(`d${index}`, { saved_at: 1_700_000_000_000 - index }),
    ),
    options,
  )

const idsOf = (documents: Document[]) => documents.map(({ id }) => id)

/** Long enough for everything that a write sets off. */
const pause = () => act(() => new Promise((resolve) => setTimeout(resolve, 60)))

test('a record that was read before is there in the first drawing, as it is by now', async () => {
  await addDocuments(2)
  const list = renderHook(() => useFind('documents', inLocation('new')))
  await waitFor(() => expect(list.result.current[0]).toHaveLength(2))
  // With the list gone, no hook listens when the title is patched. The new title can reach the
  // next hook's first drawing only from records that are kept up to date outside the hooks.
  list.unmount()
  await getDocuments().findOneAndIncrementalPatch('d0', { title: 'New title' }, options)

  // Collects each drawing instead of the last one, so a first drawing without the record, or a
  // needless second one, would show up in the comparison.
  const drawn: unknown[] = []
  renderHook(() => {
    const [document, { isFetching }] = useFindOne('documents', 'd0')
    drawn.push([document?.title, isFetching])
  })
  await pause()
  expect(drawn).toEqual([['New title', false]])
})

test('a list follows its documents, and a change of one leaves the others alone', async () => {
  await addDocuments(4)
  let drawn = 0
  const { result } = renderHook(() => {
    drawn++
    // The limit shows three of the four documents, and the buffer leaves room for d3 to be held
    // ready behind them.
    return useFind('documents', { ...inLocation('new'), limit: 3 }, { limitBuffer: 10 })
  })
  // Nothing is awaited between rendering and this line, so it sees the state before the first
  // answer.
  expect(result.current).toMatchObject([[], { isFetching: true, isFetchingInitialInput: true }])
  await waitFor(() => expect(idsOf(result.current[0])).toEqual(['d0', 'd1', 'd2']))
  expect(result.current[1]).toMatchObject({ isFetching: false, data: result.current[0] })

  const before = result.current[0]
  await getDocuments().findOneAndIncrementalPatch('d1', { title: 'New title' }, options)
  await waitFor(() => expect(result.current[0][1]!.title).toBe('New title'))
  expect([result.current[0][0], result.current[0][2]]).toEqual([before[0], before[2]])
  // Identity matters here, not just equal content: a row component that compares its props by
  // reference is drawn again if an unchanged record becomes a new object.
  expect(result.current[0][0]).toBe(before[0])

  // Neither write touches a visible row: d3 lies behind the limit of three, and x is in another
  // location. The number of drawings must therefore stand still.
  const drawnBefore = drawn
  await getDocuments().findOneAndIncrementalPatch('d3', { title: 'Not shown' }, options)
  await getDocuments().insert(makeDocument('x', { triage_status: 'archive' }), options)
  await pause()
  expect(drawn).toBe(drawnBefore)

  // Deleting d0 opens a gap in the three visible rows, which d3 has to fill.
  await getDocuments().deleteByIds(['d0'], options)
  await waitFor(() => expect(idsOf(result.current[0])).toEqual(['d1', 'd2', 'd3']))
})

test('after a change of the query the old answer stays until the new one is there', async () => {
  await addDocuments(2)
  await getDocuments().insert(makeDocument('later', { triage_status: 'later' }), options)
  const { result, rerender } = renderHook(
    ({ location }) => useFind('documents', inLocation(location)),
    { initialProps: { location: 'new' } },
  )
  await waitFor(() => expect(idsOf(result.current[0])).toEqual(['d0', 'd1']))
  rerender({ location: 'later' })
  // Checked at once after the new query is passed in. The rows still belong to the old one, which
  // is why the updated flag is set and the initial flag is not.
  expect(result.current).toMatchObject([
    [{ id: 'd0' }, { id: 'd1' }],
    { isFetching: true, isFetchingInitialInput: false, isFetchingUpdatedInput: true },
  ])
  await waitFor(() => expect(idsOf(result.current[0])).toEqual(['later']))
  expect(result.current[1].isFetching).toBe(false)
})

test('records that were there in the first drawing stay when another one joins them', async () => {
  await addDocuments(2)
  const list = renderHook(() => useFind('documents', inLocation('new')))
  await waitFor(() => expect(list.result.current[0]).toHaveLength(2))
  // Each drawing is noted as its joined ids, so an empty string stands for a moment in which the
  // list was blank.
  const drawn: string[] = []
  const { rerender } = renderHook(
    ({ ids }) => drawn.push(idsOf(useFindByIds('documents', ids)[0]).join()),
    { initialProps: { ids: ['d0', 'd1'] } },
  )
  await pause()
  // No hook has read this record yet, so the answer for the three ids can't be complete in the
  // first drawing after the change, and the two older records have to bridge the gap.
  await getDocuments().insert(makeDocument('joining', { triage_status: 'later' }), options)
  rerender({ ids: ['d0', 'd1', 'joining'] })
  await waitFor(() => expect(drawn.at(-1)).toBe('d0,d1,joining'))
  expect(drawn).not.toContain('')
})

test('counts and records by id are live', async () => {
  await addDocuments(3)
  const { result } = renderHook(() => ({
    count: useCount('documents', { ...inLocation('new'), limit: 1 }),
    some: useFindByIds('documents', ['d2', 'missing', 'd0']),
    one: useFindOne('documents', 'd1'),
    none: useFindOne('documents', null),
    empty: useFindByIds('documents', []),
  }))
  await waitFor(() => expect(result.current.count[0]).toBe(3))
  // The order is that of the ids passed in, although d0 would come before d2 by date, and the id
  // without a record leaves no hole.
  await waitFor(() => expect(idsOf(result.current.some[0])).toEqual(['d2', 'd0']))
  await waitFor(() => expect(result.current.one[0]).toMatchObject({ id: 'd1' }))
  // Neither null nor an empty list of ids starts a query, so there is nothing to wait for and no
  // fetching is reported.
  expect(result.current.none).toMatchObject([null, { isFetching: false }])
  expect(result.current.empty).toMatchObject([[], { isFetching: false }])

  // One write has to reach three hooks: the count drops from 3 to 1, the list by ids loses d0, and
  // the single record becomes null.
  await getDocuments().deleteByIds(['d0', 'd1'], options)
  await waitFor(() => expect(result.current.count[0]).toBe(1))
  await waitFor(() => expect(idsOf(result.current.some[0])).toEqual(['d2']))
  await waitFor(() => expect(result.current.one[0]).toBeNull())
})

test('a reader of some fields is drawn again only when these change', async () => {
  await addDocuments(1)
  let drawn = 0
  const { result, rerender } = renderHook(
    ({ keysToPick }) => {
      drawn++
      return useFindOnePartial('documents', 'd0', { keysToPick })
    },
    { initialProps: { keysToPick: ['title'] as (keyof Document)[] } },
  )
  await waitFor(() => expect(result.current[0]).toEqual({ title: 'Title of d0' }))
  const drawnBefore = drawn
  // The record changes but its title does not, so the reader of the title must not be drawn again.
  await getDocuments().findOneAndIncrementalPatch('d0', { author: 'Somebody' }, options)
  await pause()
  expect(drawn).toBe(drawnBefore)

  await getDocuments().findOneAndIncrementalPatch('d0', { title: 'New' }, options)
  await waitFor(() => expect(result.current[0]).toEqual({ title: 'New' }))

  // This change is passed over as well, since the title is still the only field being read. The
  // hook therefore holds an outdated author when the keys change, and has to get the current one
  // then.
  await getDocuments().findOneAndIncrementalPatch('d0', { author: 'Somebody else' }, options)
  rerender({ keysToPick: ['author'] })
  await waitFor(() => expect(result.current[0]).toEqual({ author: 'Somebody else' }))
})

test('a query that fails answers its first value and is reported once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The mock is shared by the tests of this module, so calls from earlier ones would spoil the
  // count at the end.
  vi.mocked(captureException).mockClear()
  vi.spyOn(getDocumentStorage(), 'query').mockRejectedValue(new Error('disk I/O error'))
  const { result } = renderHook(() => useFind('documents', inLocation('new')))
  // A failure counts as settled: fetching ends and the initial empty list is answered, so a screen
  // doesn't wait forever.
  await waitFor(() => expect(result.current).toMatchObject([[], { isFetching: false }]))
  expect(captureException).toHaveBeenCalledTimes(1)
})

test('one switch turns all hooks off', async () => {
  await addDocuments(2)
  // A plain object that `get` reads anew each time, so the test can flip a switch by assignment.
  const switches = { areAllDatabaseHooksDisabled: false, isPersistentQueryCacheDisabled: true }
  const listeners = new Set<() => void>()
  registerDatabaseHookSwitches({
    get: (name) => switches[name],
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  })
  const { result } = renderHook(() => ({
    list: useFind('documents', inLocation('new')),
    long: useFindInfinite('documents', inLocation('new')),
    count: useCount('documents', inLocation('new')),
  }))
  await waitFor(() => expect(result.current.count[0]).toBe(2))
  await waitFor(() => expect(result.current.long[0]).toHaveLength(2))

  // The assignment alone tells nobody. React reads the switch again when the listeners are called,
  // and `act` applies the resulting drawings before the check.
  switches.areAllDatabaseHooksDisabled = true
  act(() => {
    for (const listener of listeners) {
      listener()
    }
  })
  // With the hooks off each one falls back to its initial value, and the long list claims to have
  // reached its end so that nobody asks it for more.
  expect(result.current).toMatchObject({
    list: [[], { isFetching: false }],
    long: [[], { isFetching: false, hasReachedEnd: true }],
    count: [0, { isFetching: false }],
  })
  // The registered source stays in place for the tests that follow, so the switch has to be turned
  // back or their hooks would remain off.
  switches.areAllDatabaseHooksDisabled = false
})

describe('a long list', () => {
  test('grows by pages to its end and stays live throughout', async () => {
    // With pages of 20, the 45 documents give lengths of 20, 40 and 45, the last page being only
    // partly filled.
    await addDocuments(45)
    const { result } = renderHook(() =>
      useFindInfinite('documents', inLocation('new'), { pageSize: 20 }),
    )
    const length = () => result.current[0].length
    const more = () => act(() => result.current[1].fetchMore())
    expect(result.current[1]).toMatchObject({ isFetching: true, isFetchingInitialInput: true })
    await waitFor(() => expect(length()).toBe(20))
    // The total is awaited separately from the rows, as it may arrive after them.
    await waitFor(() => expect(result.current[1].totalCount).toBe(45))
    expect(result.current[1]).toMatchObject({ isFetching: false, hasReachedEnd: false })

    more()
    expect(result.current[1].isFetching).toBe(true)
    await waitFor(() => expect(length()).toBe(40))
    more()
    await waitFor(() => expect(length()).toBe(45))
    expect(result.current[1]).toMatchObject({ isFetching: false, hasReachedEnd: true })

    // One document from the first page and one from the second: the loaded rows and the total both
    // go from 45 to 43.
    await getDocuments().deleteByIds(['d3', 'd30'], options)
    await waitFor(() => expect(length()).toBe(43))
    await waitFor(() => expect(result.current[1].totalCount).toBe(43))

    // A reset drops the rows and the total at once and then loads only the first page again.
    act(() => result.current[1].reset())
    expect(result.current).toMatchObject([[], { isFetching: true, totalCount: null }])
    await waitFor(() => expect(length()).toBe(20))
  })

  test('knows its end when the last page is exactly full', async () => {
    // Three pages of 10 hold exactly 30 documents, so the length of the third page doesn't tell
    // that nothing follows.
    await addDocuments(30)
    const { result } = renderHook(() =>
      useFindInfinite('documents', inLocation('new'), { pageSize: 10 }),
    )
    await waitFor(() => expect(result.current[0]).toHaveLength(10))
    for (const length of [20, 30]) {
      act(() => result.current[1].fetchMore())
      await waitFor(() => expect(result.current[0]).toHaveLength(length))
    }
    // Asks for a fourth page, which brings no rows. Once it is answered, the end has to be known.
    act(() => result.current[1].fetchMore())
    await waitFor(() =>
      expect(result.current[1]).toMatchObject({ hasReachedEnd: true, isFetching: false }),
    )

    // A `saved_at` of 1 sorts behind all the others, so the end that was reached is no longer the
    // end, and one more fetch brings row 31.
    await getDocuments().insert(makeDocument('oldest', { saved_at: 1 }), options)
    await waitFor(() => expect(result.current[1].hasReachedEnd).toBe(false))
    act(() => result.current[1].fetchMore())
    await waitFor(() => expect(result.current[0]).toHaveLength(31))
  })

  test('keeps the rows that somebody looks at, however many come in above', async () => {
    await addDocuments(45)
    // Read through the closure each time the hook asks, so the answer can change later without new
    // props.
    let isPlaceKept = true
    const { result, rerender } = renderHook(
      (areSubscriptionsPaused) =>
        useFindInfinite('documents', inLocation('new'), {
          pageSize: 20,
          areSubscriptionsPaused,
          getIsPlaceKept: () => isPlaceKept,
        }),
      { initialProps: false },
    )
    // The length shows how far the list has grown, and the last id shows whether the row at the
    // bottom is still the same.
    const getEnds = () => [result.current[0].length, result.current[0].at(-1)?.id]
    // The dates begin one above that of d0 and rise from there, so all 25 documents land above the
    // rows already shown.
    const addAbove = (name: string) =>
      getDocuments().bulkInsert(
        Array.from({ length: 25 }, (_, index) =>
          makeDocument(`${name}${index}`, { saved_at: 1_700_000_000_001 + index }),
        ),
        options,
      )
    await waitFor(() => expect(getEnds()).toEqual([20, 'd19']))
    await addAbove('live')
    // 20 rows and 25 new ones above them make 45, with d19 still last. A fixed limit of 20 would
    // have pushed it out.
    await waitFor(() => expect(getEnds()).toEqual([45, 'd19']))

    // The second batch arrives during the pause, so its 25 rows must be made up for on resuming:
    // 45 becomes 70, again ending in d19.
    rerender(true)
    await addAbove('paused')
    rerender(false)
    await waitFor(() => expect(getEnds()).toEqual([70, 'd19']))

    // What leaves makes room for the next, and nobody at the top needs more than the pages asked for.
    await getDocuments().deleteByIds(['d19', 'd3'], options)
    // Two rows leave and the next two, d20 and d21, move in. The length stays 70 while the last
    // row changes.
    await waitFor(() => expect(getEnds()).toEqual([70, 'd21']))
    // Once the place need not be kept, pausing and resuming takes the list back to the one page of
    // 20 that was asked for.
    isPlaceKept = false
    rerender(true)
    rerender(false)
    await waitFor(() => expect(result.current[0]).toHaveLength(20))
  })

  test('stands still while it is paused and catches up afterwards', async () => {
    await addDocuments(3)
    const { result, rerender } = renderHook(
      ({ areSubscriptionsPaused }) =>
        useFindInfinite('documents', inLocation('new'), { areSubscriptionsPaused }),
      { initialProps: { areSubscriptionsPaused: false } },
    )
    await waitFor(() => expect(result.current[1].totalCount).toBe(3))
    // Kept to compare by identity: a pause in which nothing was written must hand back the very
    // same array.
    const [shown] = result.current
    rerender({ areSubscriptionsPaused: true })
    rerender({ areSubscriptionsPaused: false })
    await pause()
    expect(result.current[0]).toBe(shown)

    rerender({ areSubscriptionsPaused: true })
    await getDocuments().deleteByIds(['d1'], options)
    await pause()
    // The deletion has happened, but both the rows and the total stay as they were until the pause
    // ends.
    expect(result.current).toMatchObject([{ length: 3 }, { totalCount: 3 }])
    rerender({ areSubscriptionsPaused: false })
    await waitFor(() => expect(idsOf(result.current[0])).toEqual(['d0', 'd2']))
    await waitFor(() => expect(result.current[1].totalCount).toBe(2))
  })
})

test('what a list showed last is there before its query has run', async () => {
  await addDocuments(3)
  const render = () =>
    renderHook(() =>
      useFind(
        'documents',
        { ...inLocation('new'), limit: 3 },
        { enablePersistentQueryCache: true },
      ),
    )
  const first = render()
  await waitFor(() => expect(first.result.current[0]).toHaveLength(3))
  // Leaves time for the answer to be remembered before the hook goes away.
  await pause()
  first.unmount()
  // d1 leaves the location while no list is listening, so the remembered answer is partly outdated
  // by the next start.
  await getDocuments().findOneAndIncrementalPatch('d1', { triage_status: 'archive' }, options)

  // This query never settles, so whatever the second hook shows can't have come from it.
  vi.spyOn(getDocumentStorage(), 'query').mockReturnValue(new Promise(() => {}))
  const second = render()
  // d1 no longer matches and must be missing from the remembered rows.
  await waitFor(() => expect(idsOf(second.result.current[0])).toEqual(['d0', 'd2']))

  // None of them is left, but there may be others: that is not yet an empty list.
  second.unmount()
  await getDocuments().deleteByIds(['d0', 'd2'], options)
  const third = render()
  await pause()
  expect(third.result.current).toMatchObject([[], { isFetching: true }])
})
