// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { database } from '#/database/database'
import { makeGlobalTagData } from '#/database/tags/globalTags'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { FilteredView, SortRule } from '#/foundations/stateTypes'
import {
  getInitials,
  getViewsByTagId,
  useClientDocumentSettings,
  useDocumentListSortRules,
  useFaviconUrlFromFeedId,
  useFilteredViewsStats,
  useFocusedDocument,
  useFocusedDocumentListQuery,
  useNameFromFeedId,
  useProfileName,
  useProfileNameInitials,
  useViewsByTagId,
} from '#/other-clients/libraryHooks'
import { updateState } from '#/store/state/updateState'

const options = { eventName: 'test' }
/**
 * Only the id is required. The name defaults to the id and the query to `*`; `view` is spread
 * last, so given fields win. The result is keyed by id, as in the state.
 */
const makeViews = (...views: (Partial<FilteredView> & { id: string })[]) =>
  Object.fromEntries(views.map((view) => [view.id, { name: view.id, query: '*', ...view }]))

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})
// Unmounts the hooks of a finished test, so that they do not react to changes made by the next
// one.
afterEach(cleanup)

test('a screen follows the focus, with what this device has set for the document', async () => {
  await library.addDocuments({ id: 'pdf', category: 'pdf' })
  const { result } = renderHook(() => {
    const [document] = useFocusedDocument()
    return [document?.id, useClientDocumentSettings(document?.id)?.ttsSettings?.wordTrackingOffset]
  })
  // With no focus there is no document id either, and the settings hook has to cope with
  // `undefined`.
  expect(result.current).toEqual([undefined, undefined])
  await act(async () => {
    await updateState((state) => {
      state.focusedDocumentId = 'pdf'
      state.client.documents['pdf'] = { ttsSettings: { wordTrackingOffset: 3 } }
    }, options)
  })
  await waitFor(() => expect(result.current).toEqual(['pdf', 3]))
})

test('views are counted one by one, and one that can not be counted holds up no other', async () => {
  const fromFeed = { source_specific_data: { rss_feed: 'feed' }, triage_status: 'feed' } as const
  // The two times differ so that the result can show which one counts: the later, 5, becomes
  // `lastUpdate`.
  await library.addDocuments(
    { id: 'old', category: 'rss', last_status_update: 3, ...fromFeed },
    { id: 'new', category: 'rss', last_status_update: 5, ...fromFeed },
  )
  // The view with the unknown query comes first, so a failure that stopped the counting would
  // leave the second one without its numbers.
  const filteredViews = makeViews(
    { id: 'broken', query: 'what:ever' },
    { id: 'feed', query: 'rssSource:"feed"' },
  )
  library.setPersistentState({ filteredViews })
  const { result } = renderHook(() => useFilteredViewsStats())
  expect(result.current.hasFinishedCounts).toBe(false)
  await waitFor(() => expect(result.current.hasFinishedLastUpdate).toBe(true))
  // The failed view is still listed, with a count of 0 and no last update.
  expect(result.current.viewsWithStats).toEqual([
    { ...filteredViews.broken, count: 0, lastUpdate: undefined },
    { ...filteredViews.feed, count: 2, lastUpdate: 5 },
  ])
})

test('screens read what the account holds, also while there is none of it', async () => {
  const { result } = renderHook(() => ({
    feed: [useNameFromFeedId('feed'), useFaviconUrlFromFeedId('feed'), useNameFromFeedId(null)],
    list: [useDocumentListSortRules('list'), useFocusedDocumentListQuery()],
    profile: [useProfileName(), useProfileNameInitials()],
    viewsByTag: useViewsByTagId(),
  }))
  // What stands for nothing differs by hook: `undefined` for a feed, an empty list for sort rules,
  // `null` for the query and the profile, an empty record for the views.
  expect(result.current).toEqual({
    feed: [undefined, undefined, undefined],
    list: [[], null],
    profile: [null, null],
    viewsByTag: {},
  })

  const rule: SortRule = { id: '1', key: 'title', order: 'asc' }
  const filteredViews = makeViews({ id: 'art', query: 'tag:art' })
  const rssFeeds = { feed: { url: 'a', name: 'Feed', image_url: 'i' } }
  // The tag is made from `Art` but expected under `art`, the form that the query of the view uses.
  await database.collections.global_tags.insert(makeGlobalTagData('Art'), {})
  library.setPersistentState({ filteredViews, rssFeeds })
  await updateState((state) => {
    state.client.listSortRules['list'] = [rule]
    state.client.profile = { first_name: 'Ann', last_name: 'Lee' }
    state.focusedDocumentListQuery = { selector: {} }
  }, options)
  // The changes come from the database and from the state, so the hooks may catch up at different
  // moments; the whole result is compared until it fits.
  await waitFor(() =>
    expect(result.current).toEqual({
      feed: ['Feed', 'i', undefined],
      list: [[rule], { selector: {} }],
      profile: ['Ann Lee', 'AL'],
      viewsByTag: { art: [filteredViews['art']] },
    }),
  )
})

test('views are found by the tags that their queries name', () => {
  // Covers a quoted name with a space and capitals, a prefix in capitals, and a query that has the
  // word but no tag. `constructor` is also a property that plain objects inherit, so a careless
  // lookup would find a function there.
  const views = makeViews(
    { id: 'quoted', query: 'tag:"To Read" AND in:later' },
    { id: 'plain', query: 'TAG:art' },
    { id: 'object', query: 'tag:constructor' },
    { id: 'none', query: 'art' },
  )
  // A tag that no query names, like `unused`, gets no key at all, not an empty list.
  expect(getViewsByTagId(views, ['art', 'to read', 'unused', 'constructor'])).toEqual({
    art: [views.plain],
    'to read': [views.quoted],
    constructor: [views.object],
  })
})

// A first name of two words gives both letters by itself, in capitals. With an empty first name
// there are no initials, even if a last name is there.
test.each([
  ['mary ann', undefined, 'MA'],
  ['Ann', 'Lee', 'AL'],
  ['', 'Lee', null],
])('the initials of %s %s are %s', (firstName, lastName, initials) => {
  expect(getInitials(firstName, lastName)).toBe(initials)
})
