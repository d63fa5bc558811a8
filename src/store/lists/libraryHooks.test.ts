// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { database } from '#/database/database'
import { handleStateUpdateSideEffects, setActiveSchemaMigration } from '#/database/upperRoomCalls'
import type { Document } from '#/foundations/documents/documentTypes'
import type { FilteredView, PersistentState, RssFeed } from '#/foundations/stateTypes'
import {
  makeFeedUrlsUnique,
  useDocumentLocations,
  useFeedsStats,
  useSavedFilteredViews,
} from '#/store/lists/libraryHooks'
import { useMobileDeveloperSetting } from '#/store/settings/developerSettings'
import { resetGlobalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const options = { eventName: 'test' }
/**
 * Object.assign returns its target; void drops that, so the callback only changes the state and
 * returns nothing.
 */
const setPersistent = (values: Partial<PersistentState>) =>
  updateState((state) => void Object.assign(state.persistent, values), options)

/**
 * Builds the record by id that the state holds. A view's own fields are spread last, so they win
 * over the name and query filled in here.
 */
const makeViews = (...views: (Partial<FilteredView> & { id: string })[]) =>
  Object.fromEntries(views.map((view) => [view.id, { name: view.id, query: '*', ...view }]))

// The documents are stored once for all tests, which only read them. The state, in contrast, is
// reset before each test, so every test sets the feeds or views that it needs.
beforeAll(async () => {
  handleStateUpdateSideEffects.register(async () => ({}))
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  setActiveSchemaMigration.register(() => {})
  await database.initialize()
  const makeDocument = (id: string, fields: Partial<Document>): Document => ({
    id,
    category: 'rss',
    saved_at: 1,
    source_specific_data: { rss_feed: 'feed' },
    triage_status: 'feed',
    ...fields,
  })
  // All three belong to the feed with id 'feed'. Only 'seen' has a firstOpenedAt, which leaves two
  // unseen documents, the number that the tests below expect.
  const documents = [
    makeDocument('unseen', { last_status_update: 3 }),
    makeDocument('newest', { last_status_update: 5 }),
    makeDocument('seen', { firstOpenedAt: 4, last_status_update: 4 }),
  ]
  await database.collections.documents.bulkUpsert(documents, options)
})

beforeEach(resetGlobalState)

test('pinned views come by their order or their category, the others after them', async () => {
  // 'unpinned' has the lowest order, 0, and still must come last, as pinning goes before order.
  // The null of 'new' counts as infinity and so puts it behind 2.
  const filteredViews = makeViews(
    { id: 'unpinned', order: 0, isUnpinned: true },
    { id: 'new', order: null },
    { id: 'second', order: 2 },
    { id: 'first', order: 1 },
  )
  await setPersistent({ filteredViews })
  const { result, rerender } = renderHook(() => useSavedFilteredViews())
  const getIds = () => result.current.map(({ id }) => id)
  expect(getIds()).toEqual(['first', 'second', 'new', 'unpinned'])

  // No view has an order now, so the category decides. Epub queries rank before pdf queries, and
  // the '*' of 'own' belongs to no category, so it moves from the first place to the last.
  await setPersistent({
    filteredViews: makeViews(
      { id: 'own' },
      { id: 'pdf', query: 'category:pdf' },
      { id: 'epub', query: 'type:epub' },
    ),
  })
  // The state was changed outside act, so the hook is rendered again before its result is read.
  rerender()
  expect(getIds()).toEqual(['epub', 'pdf', 'own'])
})

test("feeds come newest first with their unseen documents' number, once wanted", async () => {
  const rssFeeds = {
    quiet: { url: 'a', name: 'Quiet' },
    feed: { url: 'b', name: 'Feed', last_updated: 1 },
  }
  await setPersistent({ rssFeeds })
  const { result, rerender } = renderHook((props) => useFeedsStats(props), {
    initialProps: { isEnabled: false },
  })
  // Nothing is counted yet, so docsCount is missing altogether, but the order is already right:
  // 'quiet' has no last_updated, counts as 0 and falls behind the 1 of 'feed'.
  expect(result.current.feedsWithStats).toEqual([
    { ...rssFeeds.feed, id: 'feed' },
    { ...rssFeeds.quiet, id: 'quiet' },
  ])
  rerender({ isEnabled: true })
  await waitFor(() => expect(result.current.hasFinishedCounts).toBe(true))
  const getCounts = () => result.current.feedsWithStats.map(({ docsCount }) => docsCount)
  // 'quiet' has no documents. Its 0 shows that the first round of counting stores zeros too.
  expect(getCounts()).toEqual([2, 0])
})

test('a feed that comes back has its number, and a new one none until it has documents', async () => {
  const quiet = { url: 'a', name: 'Quiet' }
  await setPersistent({ rssFeeds: { quiet } })
  const { result } = renderHook(() => useFeedsStats())
  await waitFor(() => expect(result.current.hasFinishedCounts).toBe(true))
  // No feed here has a last_updated, so all tie at 0 and the stable sort keeps the order of this
  // record.
  const rssFeeds = { quiet, new: { url: 'c', name: 'New' }, feed: { url: 'b', name: 'Feed' } }
  await setPersistent({ rssFeeds })
  const getCounts = () => result.current.feedsWithStats.map(({ docsCount }) => docsCount)
  // 'new' and 'feed' arrive after the first round has finished. From then on a zero is not stored,
  // so 'new' stays undefined, while 'feed' gets its 2.
  await waitFor(() => expect(getCounts()).toEqual([0, undefined, 2]))
})

test('feeds with one address are told apart', () => {
  // The first feed with an address keeps it, and a later one gets its id added. The cast lets 'c'
  // go without an address, in which case its name stands in.
  const feeds = { a: { url: 'x', name: 'A' }, b: { url: 'x', name: 'B' }, c: { name: 'C' } }
  expect(makeFeedUrlsUnique(feeds as unknown as Record<string, RssFeed>)).toEqual({
    a: { url: 'x', name: 'A' },
    b: { url: 'x (b)', name: 'B' },
    c: { url: 'C (c)', name: 'C' },
  })
})

test('locations are repaired, and the feed only shows when asked for', async () => {
  // The stored list lacks 'later' and 'archive' and has 'feed' behind 'new'. The repair adds the
  // first two and moves 'feed' to the front.
  await setPersistent({ settings: { defaultPage: 'home', documentLocations: ['new', 'feed'] } })
  const { result } = renderHook(() => [
    useDocumentLocations(),
    useDocumentLocations({ shouldIncludeFeed: true }),
  ])
  expect(result.current).toEqual([
    ['new', 'later', 'archive'],
    ['feed', 'new', 'later', 'archive'],
  ])
})

test('diagnostics are off for everybody but staff', async () => {
  const setStaff = (is_staff: boolean) =>
    updateState(({ client }) => {
      // The setting is switched on in both rounds, so only is_staff can make the difference
      // between false and true.
      client.profile = { is_staff }
      client.mobileDeveloperSettings.showFpsCounter = true
    }, options)
  await setStaff(false)
  const { result, rerender } = renderHook(() => useMobileDeveloperSetting('showFpsCounter'))
  expect(result.current).toBe(false)
  await setStaff(true)
  rerender()
  expect(result.current).toBe(true)
})
