import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  createRssFolder,
  updateFeedIdsInFolder,
  updateFoldersAssociatedToFeed,
} from '#/documents/feeds/feedFolders'
import { addFeed, updateFeedDetails } from '#/documents/feeds/feeds'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { RssFolder, RssPinnedItem } from '#/foundations/stateTypes'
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
    await addFeed({ url: 'https://ann:secret@nofeed.example' }, options)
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

  test('taken back, it takes the posts along that are there', async () => {
    const feedId = await addFeed({ url: 'https://feed.example' }, options)
    const ofFeed = { source_specific_data: { rss_feed: feedId } }
    await library.addDocuments({ id: 'a', category: 'rss', triage_status: 'feed', ...ofFeed })
    await library.pressToastButton()
    await vi.waitFor(async () => expect(await library.getDocument('a')).toBeFalsy())
    expect(state().rssFeeds).toEqual({})
  })

  test('a second time gives the feed that is there, and says so', async () => {
    const feedId = await addFeed({ url: 'https://feed.example' }, options)
    for (const url of ['https://feed.example ', 'feed.example', 'http://feed.example/']) {
      expect(await addFeed({ url }, options)).toBe(feedId)
    }
    expect(Object.keys(state().rssFeeds!)).toEqual([feedId])
    expect(library.toasts.at(-1)).toBe('You are already subscribed to this feed')
    const moved = { url: 'https://new.example', name: 'Moved', other_urls: ['https://old.example'] }
    library.setPersistentState({ rssFeeds: { moved } })
    expect(await addFeed({ url: 'https://old.example' }, options)).toBe('moved')
  })
})

test('empty details leave what is there, and an unknown feed is a failure', async () => {
  const feedId = await addFeed({ url: 'https://feed.example', name: 'Feed' }, options)
  await updateFeedDetails({ feedId, title: '', description: 'About', options })
  expect(state().rssFeeds?.[feedId]).toMatchObject({ name: 'Feed', description: 'About' })
  await expect(updateFeedDetails({ feedId: 'x', title: 'X', options })).rejects.toThrow(
    'Feed does not exist',
  )
})

describe('the feed sidebar', () => {
  const sidebar = () =>
    state().rssFoldersAndItems!.map((entry) =>
      'childrenRssItems' in entry
        ? entry.childrenRssItems.map(({ rssSourceId }) => rssSourceId)
        : entry.rssSourceId,
    )
  const queryOf = ({ filteredViewId }: RssFolder) => state().filteredViews?.[filteredViewId]?.query

  const pinned: RssPinnedItem = { id: 'pin', rssSourceId: 'p', showCountBadge: false }
  let folder: RssFolder
  beforeEach(async () => {
    library.setPersistentState({ rssFoldersAndItems: [pinned] })
    folder = await createRssFolder('Folder ', '', options, ['a', 'b'])
  })

  test('a folder, its view and its feeds are one change', () => {
    expect(library.sentEvents).toHaveLength(1)
    expect(sidebar()).toEqual(['p', ['a', 'b']])
    expect(state().filteredViews?.[folder.filteredViewId]).toMatchObject({
      name: 'Folder',
      rssFolderId: folder.id,
      splitBy: 'seen',
      isUnpinned: true,
      query: 'feed:true AND rssSource:"a" OR rssSource:"b"',
    })
    expect(library.toasts).toEqual([])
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
})
