import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  addRssIdsToRssFolder,
  createRssFolder,
  updateFeedIdsInFolder,
  updateFoldersAssociatedToFeed,
  updateRssFolderIsCollapsedInMobile,
} from '#/documents/feeds/feedFolders'
import { addFeed, updateFeedDetails } from '#/documents/feeds/feeds'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { RssFolder, RssPinnedItem } from '#/foundations/stateTypes'
import {
  addPinnedFeed,
  addRssItemToRssFolder,
  getRssFolderOrItem,
  moveRssItemToRssFolder,
  removeFeedIdFromSidebar,
  removeRssItem,
  subscribeToSuggestedFeeds,
  toggleDocumentFeedSubscription,
  updateFeedDescription,
  updateFeedTitle,
  updatePinnedRssItemsOrder,
  updateRssFolderIsCollapsed,
  updateRssItemShowCountBadge,
} from '#/other-clients/feeds'
import { shownAlerts } from '#/platform/alerts/index.node'
import { globalState } from '#/store/state/globalState'

const options = { userInteraction: 'tap' }
const state = () => globalState.getState().persistent

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

describe('subscribing', () => {
  const importJobs = () => Object.values(state().jobs ?? {}).map((job) => job.arguments)

  test('imports the feed once the server knows it', async () => {
    const feedId = await addFeed({ url: ' https://feed.example ' }, options)
    expect(state().rssFeeds?.[feedId]?.url).toBe('https://feed.example')
    expect(library.toasts).toEqual(['Adding newest 5 items...'])
    expect(importJobs()).toEqual([])

    await library.acceptSentEvents()
    await vi.waitFor(() => expect(library.backgroundCalls).toEqual([['pollLatestState', 20]]))
    await library.acceptSentEvents()
    expect(importJobs()).toEqual([{ triggeredByClient: true, only: feedId }])
  })

  test('tells when the server found no feed there, and can be taken back', async () => {
    await addFeed({ url: 'https://nofeed.example' }, options)
    await library.acceptSentEvents()
    await vi.waitFor(() => expect(importJobs()).toHaveLength(1))
    const [job] = Object.values(state().jobs ?? {})
    for (const status of ['started', 'failure'] as const) {
      library.setPersistentState({ jobs: { [job!.id]: { ...job!, status } } })
    }
    expect(library.toasts.at(-1)).toBe('No feed was found at https://nofeed.example')
    await library.pressToastButton()
    expect(state().rssFeeds).toEqual({})
  })

  test('a second time gives the feed that is there, and says so', async () => {
    const feedId = await addFeed({ url: 'https://feed.example' }, options)
    expect(await addFeed({ url: 'https://feed.example ' }, options)).toBe(feedId)
    expect(Object.keys(state().rssFeeds!)).toEqual([feedId])
    expect(library.toasts.at(-1)).toBe('You are already subscribed to this feed')
  })

  test('to suggestions imports one item of each, and is taken back as one', async () => {
    const suggestions = ['a', 'b'].map((id) => ({ id, url: `https://${id}.example`, name: id }))
    await subscribeToSuggestedFeeds(suggestions, options)
    expect(state().rssFeeds).toMatchObject({ a: { name: 'a' }, b: { url: 'https://b.example' } })
    await library.acceptSentEvents()
    await vi.waitFor(() =>
      expect(importJobs()).toEqual([{ triggeredByClient: true, newArticlesToAdd: 1 }]),
    )
    expect(library.toasts).toEqual(['Subscribed to 2 feeds'])
    await library.pressToastButton()
    expect(state().rssFeeds ?? {}).toEqual({})
  })

  test("to a document's feed is a switch, which asks before it ends", async () => {
    const feed = { url: 'https://feed.example' }
    const feedIds = () => Object.keys(state().rssFeeds ?? {})
    const toggle = (isSubscribed: boolean, feedId?: string) =>
      toggleDocumentFeedSubscription(feed, isSubscribed, feedId, 'All items go.', options)
    await toggle(false)
    const [feedId] = feedIds()
    await library.addDocuments({
      id: 'item',
      triage_status: 'feed',
      source_specific_data: { rss_feed: feedId },
    })

    await toggle(true, feedId)
    expect(feedIds()).toEqual([feedId])
    const { title, buttons } = shownAlerts.at(-1)!
    expect(title).toBe('Warning: All items go. Continue?')
    buttons.find(({ text }) => text === 'OK')?.onPress?.()
    await vi.waitFor(() => expect(library.toasts.at(-1)).toBe('RSS removed from feed'))
    expect([feedIds(), await library.getDocument('item')]).toEqual([[], null])
    await library.pressToastButton()
    expect([feedIds(), (await library.getDocument('item'))?.id]).toEqual([[feedId], 'item'])
  })
})

test('empty details leave what is there, and an unknown feed is a failure', async () => {
  const feedId = await addFeed({ url: 'https://feed.example', name: 'Feed' }, options)
  await updateFeedDetails({ feedId, title: '', description: 'About', options })
  expect(state().rssFeeds?.[feedId]).toMatchObject({ name: 'Feed', description: 'About' })
  await expect(updateFeedDetails({ feedId: 'x', title: 'X', options })).rejects.toThrow(
    'Feed does not exist',
  )

  await updateFeedDescription(feedId, '', options)
  await updateFeedTitle(feedId, 'News', options)
  expect(state().rssFeeds?.[feedId]).toMatchObject({ name: 'News', description: '' })
  expect(library.toasts.slice(-2)).toEqual(['Description updated', 'Title updated'])
  await library.pressToastButton()
  expect(state().rssFeeds?.[feedId]).toMatchObject({ name: 'Feed', description: '' })
})

describe('the feed sidebar', () => {
  const sidebar = () =>
    state().rssFoldersAndItems!.map((entry) =>
      'childrenRssItems' in entry
        ? entry.childrenRssItems.map(({ rssSourceId }) => rssSourceId)
        : entry.rssSourceId,
    )
  const queryOf = ({ filteredViewId }: RssFolder) => state().filteredViews?.[filteredViewId]?.query

  let folder: RssFolder
  beforeEach(async () => {
    library.setPersistentState({ rssFeeds: {} })
    addPinnedFeed({ rssSourceId: 'p', options })
    folder = await createRssFolder('Folder', '', options)
    addRssIdsToRssFolder({ rssFolderId: folder.id, rssSourceIds: ['a', 'b'], options })
  })

  test('a folder and its view know each other', () => {
    expect(state().filteredViews?.[folder.filteredViewId]).toMatchObject({
      rssFolderId: folder.id,
      splitBy: 'seen',
      isUnpinned: true,
      query: 'feed:true AND rssSource:"a" OR rssSource:"b"',
    })
    expect(library.toasts).toEqual([])
  })

  test('a pinned feed gets its place after the folders', () => {
    addPinnedFeed({ rssSourceId: 'q', order: 0, options })
    expect(sidebar()).toEqual([['a', 'b'], 'q', 'p'])
  })

  test("a folder's feeds keep their places when others come and go", () => {
    updateFeedIdsInFolder({ rssFolderId: folder.id, updatedFeedIds: ['c', 'b'], options })
    expect(sidebar()).toEqual(['p', ['b', 'c']])
    expect(queryOf(folder)).toBe('feed:true AND rssSource:b OR rssSource:"c"')
  })

  test('a feed changes its folder, and its old one loses it', async () => {
    const other = await createRssFolder('Other', '', options)
    updateFoldersAssociatedToFeed({
      rssSourceId: 'a',
      currentRssFolderIds: [folder.id],
      updatedRssFolderIds: [other.id],
      options,
    })
    expect(sidebar()).toEqual(['p', ['b'], ['a']])
    expect([folder, other].map(queryOf)).toEqual([
      'feed:true AND rssSource:b',
      'feed:true AND rssSource:"a"',
    ])
  })

  test('a pinned feed moves into a folder, but not into one that does not exist', () => {
    const [pin] = state().rssFoldersAndItems as [RssPinnedItem]
    moveRssItemToRssFolder({ rssItemId: pin.id, rssFolderId: 'missing', options })
    expect(sidebar()).toEqual(['p', ['a', 'b']])
    moveRssItemToRssFolder({ rssItemId: pin.id, rssFolderId: folder.id, options })
    expect(sidebar()).toEqual([['a', 'b', 'p']])
  })

  test("a folder's feed is found by its item", () => {
    const [item] = (state().rssFoldersAndItems![1] as RssFolder).childrenRssItems
    updateRssItemShowCountBadge(item!.id, true, options)
    expect((state().rssFoldersAndItems![1] as RssFolder).childrenRssItems).toMatchObject([
      { showCountBadge: true },
      { showCountBadge: false },
    ])
    removeRssItem(item!.id, options)
    expect([sidebar(), queryOf(folder)]).toEqual([['p', ['b']], 'feed:true AND rssSource:b'])
    removeRssItem(folder.id, options)
    expect([sidebar(), queryOf(folder)]).toEqual([['p'], 'feed:true AND rssSource:b'])
  })
  test('folders come first when the pinned feeds are put in order, and the rest goes', () => {
    addPinnedFeed({ rssSourceId: 'q', options })
    addPinnedFeed({ rssSourceId: 'r', options })
    const [p, , q, r] = state().rssFoldersAndItems as RssPinnedItem[]
    updatePinnedRssItemsOrder([r!, p!], options)
    expect(sidebar()).toEqual([['a', 'b'], 'r', 'p'])
    addRssItemToRssFolder({ rssFolderId: folder.id, rssItem: q!, options })
    expect(sidebar()).toEqual([['a', 'b', 'q'], 'r', 'p'])
  })

  test('a feed leaves the folder that is named, all but the folders, or every place', () => {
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
    for (const id of [folder.id, pin!.id, 'missing']) {
      updateRssFolderIsCollapsed(id, true, options)
      updateRssFolderIsCollapsedInMobile(id, false, options)
    }
    expect(getRssFolderOrItem(pin!.id)).toEqual(pin)
    expect(getRssFolderOrItem(folder.id)).toMatchObject({
      isCollapsedInSidebar: true,
      isCollapsedInMobileSidebar: false,
    })
    expect([getRssFolderOrItem('missing'), getRssFolderOrItem(null)]).toEqual([undefined, null])
  })
})
