// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { database } from '#/database/database'
import { makeGlobalTagData } from '#/database/tags/globalTags'
import { handleStateUpdateSideEffects, setActiveSchemaMigration } from '#/database/upperRoomCalls'
import type { Document } from '#/foundations/documents/documentTypes'
import type { FilteredView, PersistentState, RssFeed, SortRule } from '#/foundations/stateTypes'
import { useKeyboardLayout } from '#/other-clients/keyboardShortcuts'
import {
  useDocumentListSortRules,
  useFaviconUrlFromFeedId,
  useFilteredViewsStats,
  useFocusedDocumentListQuery,
  useNameFromFeedId,
  useProfileName,
  useProfileNameInitials,
  useViewsByTagId,
} from '#/other-clients/libraryHooks'
import {
  makeFeedUrlsUnique,
  useDocumentLocations,
  useFeedsStats,
  useMobileDeveloperSetting,
  useSavedFilteredViews,
} from '#/store/lists/libraryHooks'
import { resetGlobalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const options = { eventName: 'test' }
const setPersistent = (values: Partial<PersistentState>) =>
  updateState((state) => void Object.assign(state.persistent, values), options)

const makeViews = (...views: (Partial<FilteredView> & { id: string })[]) =>
  Object.fromEntries(views.map((view) => [view.id, { name: view.id, query: '*', ...view }]))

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
  const documents = [
    makeDocument('unseen', { last_status_update: 3 }),
    makeDocument('newest', { last_status_update: 5 }),
    makeDocument('seen', { firstOpenedAt: 4, last_status_update: 4 }),
  ]
  await database.collections.documents.bulkUpsert(documents, options)
})

beforeEach(resetGlobalState)

test('pinned views come by their order or their category, the others after them', async () => {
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

  await setPersistent({
    filteredViews: makeViews(
      { id: 'own' },
      { id: 'pdf', query: 'category:pdf' },
      { id: 'epub', query: 'type:epub' },
    ),
  })
  rerender()
  expect(getIds()).toEqual(['epub', 'pdf', 'own'])
})

test('views are counted one by one, and one that can not be counted holds up no other', async () => {
  const filteredViews = makeViews(
    { id: 'broken', query: 'what:ever' },
    { id: 'feed', query: 'rssSource:"feed"' },
  )
  await setPersistent({ filteredViews })
  const { result } = renderHook(() => useFilteredViewsStats())
  expect(result.current.hasFinishedCounts).toBe(false)
  await waitFor(() => expect(result.current.hasFinishedLastUpdate).toBe(true))
  expect(result.current.viewsWithStats).toEqual([
    { ...filteredViews.broken, count: 0, lastUpdate: undefined },
    { ...filteredViews.feed, count: 3, lastUpdate: 5 },
  ])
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
  expect(result.current.feedsWithStats).toEqual([
    { ...rssFeeds.feed, id: 'feed' },
    { ...rssFeeds.quiet, id: 'quiet' },
  ])
  rerender({ isEnabled: true })
  await waitFor(() => expect(result.current.hasFinishedCounts).toBe(true))
  expect(result.current.feedsWithStats.map(({ docsCount }) => docsCount)).toEqual([2, 0])
})

test('feeds with one address are told apart', () => {
  const feeds = { a: { url: 'x', name: 'A' }, b: { url: 'x', name: 'B' }, c: { name: 'C' } }
  expect(makeFeedUrlsUnique(feeds as unknown as Record<string, RssFeed>)).toEqual({
    a: { url: 'x', name: 'A' },
    b: { url: 'x (b)', name: 'B' },
    c: { url: 'C (c)', name: 'C' },
  })
})

test('screens read what the account holds, also while there is none of it', async () => {
  const { result } = renderHook(() => ({
    feed: [useNameFromFeedId('feed'), useFaviconUrlFromFeedId('feed'), useNameFromFeedId(null)],
    keyboard: useKeyboardLayout(),
    list: [useDocumentListSortRules('list'), useFocusedDocumentListQuery()],
    profile: [useProfileName(), useProfileNameInitials()],
    viewsByTag: useViewsByTagId(),
  }))
  expect(result.current).toEqual({
    feed: [undefined, undefined, undefined],
    keyboard: 'QwertyUS',
    list: [[], null],
    profile: [null, null],
    viewsByTag: {},
  })

  const rule: SortRule = { id: '1', key: 'title', order: 'asc' }
  const filteredViews = makeViews({ id: 'art', query: 'tag:art' })
  const rssFeeds = { feed: { url: 'a', name: 'Feed', image_url: 'i' } }
  await database.collections.global_tags.insert(makeGlobalTagData('Art'), {})
  await setPersistent({ filteredViews, keyboardLayout: 'German', rssFeeds })
  await updateState((state) => {
    state.client.listSortRules['list'] = [rule]
    state.client.profile = { first_name: 'Ann', last_name: 'Lee' }
    state.focusedDocumentListQuery = { selector: {} }
  }, options)
  await waitFor(() =>
    expect(result.current).toEqual({
      feed: ['Feed', 'i', undefined],
      keyboard: 'German',
      list: [[rule], { selector: {} }],
      profile: ['Ann Lee', 'AL'],
      viewsByTag: { art: [filteredViews['art']] },
    }),
  )
})

test('locations are repaired, and the feed only shows when asked for', async () => {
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
