// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createRssFolder, updateRssFolderIsCollapsedInMobile } from '#/documents/feeds/feedFolders'
import { addFeed } from '#/documents/feeds/feeds'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { RssFolder, RssPinnedItem } from '#/foundations/stateTypes'
import {
  addPinnedFeed,
  addRssIdsToRssFolder,
  addRssItemToRssFolder,
  deleteFeedSuggestions,
  getRssFolderOrItem,
  moveRssItemToRssFolder,
  removeFeedIdFromSidebar,
  removeRssItem,
  restoreDeletedFeedSuggestions,
  subscribeToSuggestedFeeds,
  toggleDocumentFeedSubscription,
  updateFeedDescription,
  updateFeedTitle,
  updatePinnedRssItemsOrder,
  updateRssFolderIsCollapsed,
  updateRssItemShowCountBadge,
  useAllRssItems,
  usePinnedRssItems,
  useRssItemByFeedId,
} from '#/other-clients/feeds'
import { shownAlerts } from '#/platform/alerts/index.node'
import { globalState } from '#/store/state/globalState'

const options = { userInteraction: 'tap' }

/**
 * A function instead of a value, so that an expectation reads the store as it stands after the
 * latest change.
 */
const state = () => globalState.getState().persistent

let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
})

test('suggestions that were sent away stay so by their signal, until it is restored', async () => {
  await deleteFeedSuggestions(['a', 'b'], 'saves', options)
  await deleteFeedSuggestions(['c'], 'saves', options)
  await deleteFeedSuggestions(['a'], 'tags', options)
  await restoreDeletedFeedSuggestions('tags', options)
  // The two calls for `saves` add up in order. Restoring `tags` empties that list alone and leaves
  // an empty array, not a missing key.
  expect(state().deletedRssSuggestions).toEqual({ saves: ['a', 'b', 'c'], tags: [] })
  expect(library.toasts.slice(-2)).toEqual([
    'Deleted 1 suggestions',
    'Restored tags signal suggestions',
  ])
  // The button takes back the restore, so `tags` gets its `a` again while `saves` stays as it was.
  await library.pressToastButton()
  expect(state().deletedRssSuggestions).toEqual({ saves: ['a', 'b', 'c'], tags: ['a'] })
})

test('subscribing to suggestions imports one item of each, and is taken back as one', async () => {
  const suggestions = ['a', 'b'].map((id) => ({ id, url: `https://${id}.example`, name: id }))
  await subscribeToSuggestedFeeds(suggestions, options)
  expect(state().rssFeeds).toMatchObject({ a: { name: 'a' }, b: { url: 'https://b.example' } })
  await library.acceptSentEvents()
  // The job is waited for, since it need not be in the state as soon as the events are accepted.
  // The array has to match in length too, so two feeds make one job, not one each.
  await vi.waitFor(() =>
    expect(Object.values(state().jobs ?? {})).toMatchObject([
      { arguments: { triggeredByClient: true, newArticlesToAdd: 1 } },
    ]),
  )
  expect(library.toasts).toEqual(['Subscribed to 2 feeds'])
  await library.pressToastButton()
  // `?? {}` accepts both outcomes of the undo: an empty record, or no record where there was none
  // before.
  expect(state().rssFeeds ?? {}).toEqual({})
})

test("subscribing to a document's feed is a switch, which asks before it ends", async () => {
  const feed = { url: 'https://feed.example' }
  const feedIds = () => Object.keys(state().rssFeeds ?? {})
  const toggle = (isSubscribed: boolean, feedId?: string) =>
    toggleDocumentFeedSubscription(feed, isSubscribed, feedId, 'All items go.', options)
  // Without a subscription the feed is added at once, with no alert. The call does not return the
  // new id, so it is read from the keys of the state.
  await toggle(false)
  const [feedId] = feedIds()
  // An item that belongs to the feed, to show that ending the subscription takes the feed's
  // documents along and that the undo brings them back.
  await library.addDocuments({
    id: 'item',
    triage_status: 'feed',
    source_specific_data: { rss_feed: feedId },
  })

  // This resolves once the alert is shown, not once it is answered, so the feed must still be
  // there on the next line.
  await toggle(true, feedId)
  expect(feedIds()).toEqual([feedId])
  const { title, buttons } = shownAlerts.at(-1)!
  expect(title).toBe('Warning: All items go. Continue?')
  // The handler's promise is not awaited here. The toast is the sign that the removal is through,
  // and only then are the feed and its item looked up.
  buttons.find(({ text }) => text === 'OK')?.onPress?.()
  await vi.waitFor(() => expect(library.toasts.at(-1)).toBe('RSS removed from feed'))
  expect([feedIds(), await library.getDocument('item')]).toEqual([[], null])
  await library.pressToastButton()
  expect([feedIds(), (await library.getDocument('item'))?.id]).toEqual([[feedId], 'item'])
})

test('a name and a description are changed one by one, and may be empty', async () => {
  const feedId = await addFeed({ url: 'https://feed.example', name: 'Feed' }, options)
  await updateFeedTitle(feedId, 'News', options)
  // The empty text has to be stored as such, not taken for a missing value, and must leave the
  // title from the step before alone.
  await updateFeedDescription(feedId, '', options)
  expect(state().rssFeeds?.[feedId]).toMatchObject({ name: 'News', description: '' })
  expect(library.toasts.slice(-2)).toEqual(['Title updated', 'Description updated'])
})

describe('the feed sidebar', () => {
  // Shows order and nesting in one value: a folder becomes an array of the ids of its feeds, a
  // pinned feed a plain string, as in `['p', ['a', 'b']]`.
  const sidebar = () =>
    state().rssFoldersAndItems!.map((entry) =>
      'childrenRssItems' in entry
        ? entry.childrenRssItems.map(({ rssSourceId }) => rssSourceId)
        : entry.rssSourceId,
    )
  // Goes by the id of the view, not through the sidebar, so the query can still be read after the
  // folder is gone.
  const queryOf = ({ filteredViewId }: RssFolder) => state().filteredViews?.[filteredViewId]?.query

  let folder: RssFolder
  beforeEach(async () => {
    // `addPinnedFeed` does nothing while `rssFeeds` is missing. An empty record is enough to let
    // `p` in.
    library.setPersistentState({ rssFeeds: {} })
    addPinnedFeed({ rssSourceId: 'p', options })
    folder = await createRssFolder('Folder', '', options)
    addRssIdsToRssFolder({ rssFolderId: folder.id, rssSourceIds: ['a', 'b'], options })
  })

  test('a pinned feed gets its place after the folders', () => {
    // The order counts among the pinned feeds alone: 0 puts `q` before `p`, yet behind the folder,
    // which stood second until now.
    addPinnedFeed({ rssSourceId: 'q', order: 0, options })
    expect(sidebar()).toEqual([['a', 'b'], 'q', 'p'])
  })

  test('a pinned feed moves into a folder, but not into one that does not exist', () => {
    const [pin] = state().rssFoldersAndItems as [RssPinnedItem]
    // The target is looked up before the pin is taken out, so an unknown folder leaves the sidebar
    // as it was and `p` is not lost.
    moveRssItemToRssFolder({ rssItemId: pin.id, rssFolderId: 'missing', options })
    expect(sidebar()).toEqual(['p', ['a', 'b']])
    moveRssItemToRssFolder({ rssItemId: pin.id, rssFolderId: folder.id, options })
    expect(sidebar()).toEqual([['a', 'b', 'p']])
  })

  test("a folder's feed is found by its item", () => {
    // Index 1 is the folder, because the setup pins `p` before it creates the folder.
    const [item] = (state().rssFoldersAndItems![1] as RssFolder).childrenRssItems
    updateRssItemShowCountBadge(item!.id, true, options)
    expect((state().rssFoldersAndItems![1] as RssFolder).childrenRssItems).toMatchObject([
      { showCountBadge: true },
      { showCountBadge: false },
    ])
    removeRssItem(item!.id, options)
    expect([sidebar(), queryOf(folder)]).toEqual([['p', ['b']], 'feed:true AND rssSource:b'])
    // Removing the folder takes its entry out of the sidebar but leaves its view, whose query
    // still reads as before.
    removeRssItem(folder.id, options)
    expect([sidebar(), queryOf(folder)]).toEqual([['p'], 'feed:true AND rssSource:b'])
  })

  test('folders come first when the pinned feeds are put in order, and the rest goes', () => {
    addPinnedFeed({ rssSourceId: 'q', options })
    addPinnedFeed({ rssSourceId: 'r', options })
    // The gap in the pattern skips the folder: the sidebar is now `p`, the folder, `q`, `r`.
    const [p, , q, r] = state().rssFoldersAndItems as RssPinnedItem[]
    updatePinnedRssItemsOrder([r!, p!], options)
    expect(sidebar()).toEqual([['a', 'b'], 'r', 'p'])
    // `q` has just left the sidebar by not being in the list. The item kept from before can still
    // be put into the folder.
    addRssItemToRssFolder({ rssFolderId: folder.id, rssItem: q!, options })
    expect(sidebar()).toEqual([['a', 'b', 'q'], 'r', 'p'])
  })

  test('a feed leaves the folder that is named, all but the folders, or every place', () => {
    // `a` now stands in two places, in the folder and pinned, so the next steps can tell the kinds
    // of removal apart.
    addPinnedFeed({ rssSourceId: 'a', options })
    removeFeedIdFromSidebar({ feedId: 'b', rssFolderId: folder.id, options })
    expect(sidebar()).toEqual(['p', ['a'], 'a'])
    removeFeedIdFromSidebar({ feedId: 'a', excludeFolders: true, options })
    expect(sidebar()).toEqual(['p', ['a']])
    removeFeedIdFromSidebar({ feedId: 'a', options })
    expect([sidebar(), queryOf(folder)]).toEqual([['p', []], 'feed:true'])
  })

  test('a folder is open on a phone and closed on a wide screen, or the other way', () => {
    const [pin] = state().rssFoldersAndItems!
    // The pin and the unknown id go through the same calls to show that they change nothing and do
    // not throw.
    for (const id of [folder.id, pin!.id, 'missing']) {
      updateRssFolderIsCollapsed(id, true, options)
      updateRssFolderIsCollapsedInMobile(id, false, options)
    }
    expect(getRssFolderOrItem(pin!.id)).toEqual(pin)
    expect(getRssFolderOrItem(folder.id)).toMatchObject({
      isCollapsedInSidebar: true,
      isCollapsedInMobileSidebar: false,
    })
    // An unknown id is searched for and gives `undefined`, while a missing id is answered with
    // `null` before any search.
    expect([getRssFolderOrItem('missing'), getRssFolderOrItem(null)]).toEqual([undefined, null])
  })

  test('a screen finds its entries, in folders and outside', () => {
    addPinnedFeed({ rssSourceId: 'b', options })
    const read = <Value>(hook: () => Value) => renderHook(hook).result.current
    const feedIds = (items: RssPinnedItem[]) => items.map(({ rssSourceId }) => rssSourceId)
    expect(feedIds(read(useAllRssItems))).toEqual(['p', 'a', 'b', 'b'])
    expect(feedIds(read(usePinnedRssItems))).toEqual(['p', 'b'])
    // `b` is both in the folder and pinned. The folder stands higher in the sidebar, so its entry
    // is the one found.
    expect(read(() => useRssItemByFeedId('b'))?.rssFolderId).toBe(folder.id)
    expect(read(() => useRssItemByFeedId(''))).toBeUndefined()
  })
})
