/*
 * Covers the path from route parameters to documents. The first table checks how a route, its
 * parameters and a saved view are described as a list. The next tests turn such a description into
 * a query and run it on a test library, with the threshold for seen documents given by hand. The
 * last table checks the titles of tabs.
 */
import { describe, expect, test } from 'vitest'
import { database } from '#/database/database'
import { MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import { toggleDocumentOpened } from '#/documents/documentActions'
import { startTestLibrary } from '#/documents/testLibrary'
import type { FilteredView } from '#/foundations/stateTypes'
import {
  describeDocumentList,
  getDocumentListQuery,
  getUIFriendlyNameFromFilteredViewScreen,
} from '#/lists/listQuery'
import type { DocumentListRouteParams } from '#/ui/routes'

const FEED = { isFeedView: true }
/**
 * An explicit false differs from a missing value: it decides by itself that seen items don't
 * remain.
 */
const LIBRARY = { isFilteredView: false, isFeedView: false }
const VIEW = { isFilteredView: true }
const makeView = (view: Partial<FilteredView>): FilteredView => ({
  id: 'v',
  name: 'V',
  query: 'tag:a',
  ...view,
})

// Each case gives a name, the screen's own route name, its parameters, the saved view and the
// expected fields. In the digest case the route name among the parameters, unseen, wins over
// FeedDigest.
test.each<[string, string, DocumentListRouteParams, FilteredView | undefined, object]>([
  [
    'a location',
    'later',
    LIBRARY,
    undefined,
    {
      filterByDocumentLocation: 'later',
      isViewWhereSeenItemsRemain: false,
      listId:
        'category:undefined-documentLocation:later-feedDocumentLocation:undefined-filter:undefined-splitByKey:undefined-splitByValue:undefined',
    },
  ],
  [
    'the unseen feed',
    'unseen',
    FEED,
    undefined,
    {
      filterByDocumentLocation: 'feed',
      filterByFeedDocumentLocation: 'unseen',
      isViewWhereSeenItemsRemain: true,
    },
  ],
  [
    'a view split by location',
    'splitByDocumentLocationArchive',
    VIEW,
    makeView({ splitBy: 'triage_status' }),
    {
      keyToSplitBy: 'triage_status',
      valueToSplitBy: 'archive',
      currentQuery: 'tag:a',
      isFilteringByOneTag: true,
      listId:
        'category:undefined-documentLocation:undefined-feedDocumentLocation:undefined-filter:tag:a-splitByKey:triage_status-splitByValue:archive',
    },
  ],
  [
    'a view split by seen on a tab without a split',
    'splitByNothing',
    VIEW,
    makeView({ splitBy: 'seen' }),
    { keyToSplitBy: 'seen', isViewWhereSeenItemsRemain: true },
  ],
  [
    'a view stored with escapes',
    'splitByNothing',
    VIEW,
    makeView({ query: 'tag%3Aa%20AND%20in%3Alater' }),
    { currentQuery: 'tag:a AND in:later' },
  ],
  [
    'a digest of one feed',
    'FeedDigest',
    {
      ...FEED,
      ...VIEW,
      digestView: true,
      routeName: 'unseen',
      filterQuery: 'feed:true AND rssSource:f1',
    },
    undefined,
    {
      keyToSplitBy: 'seen',
      valueToSplitBy: 'splitBySeenStatusUnseen',
      isFilteringByOneRss: true,
      feedId: 'f1',
    },
  ],
  [
    'a query that is no query',
    'splitByNothing',
    { ...VIEW, filterQuery: 'in:' },
    undefined,
    { listId: expect.stringContaining('filter:undefined') },
  ],
])('%s', (_name, routeName, routeParams, savedView, expected) => {
  // Compares only the fields that a case lists; the others may hold anything.
  expect(describeDocumentList({ routeParams, routeName, savedView })).toMatchObject(expected)
})

describe('the documents of a list', () => {
  const sortRule = { id: '1', key: 'saved_at', order: 'desc' } as const
  // Gives the ids in list order, an empty array when nothing matches, and undefined when the query
  // doesn't compile.
  const find = async (
    routeName: string,
    routeParams: DocumentListRouteParams,
    seenThreshold: number,
    savedView?: FilteredView,
  ) => {
    const list = describeDocumentList({ routeParams, routeName, savedView })
    const query = getDocumentListQuery({ list, sortRule, seenThreshold })
    return query && (await database.collections.documents.findIds(query))
  }

  test('in the feed, what is seen stays in its tab until the list is refreshed', async () => {
    const library = await startTestLibrary()
    // Only two of the three are in the feed, and the one saved later comes first.
    await library.addDocuments(
      { id: 'old', triage_status: 'feed', saved_at: 1 },
      { id: 'new', triage_status: 'feed', saved_at: 2 },
      { id: 'elsewhere' },
    )
    // Taken before the document is opened, so the opening falls after the threshold, which is one
    // millisecond less than this.
    const opened = Date.now()
    expect(await find('unseen', FEED, opened)).toEqual(['new', 'old'])

    // Opened after the list was, the document still counts as unseen there.
    await toggleDocumentOpened('new')
    expect(await find('unseen', FEED, opened)).toEqual(['new', 'old'])
    // One millisecond is taken off again in the query, so adding two puts the threshold after the
    // opening even if both happen in the same millisecond.
    const refreshed = Date.now() + 2
    expect(await find('unseen', FEED, refreshed)).toEqual(['old'])
    expect(await find('seen', FEED, refreshed)).toEqual(['new'])
  })

  test('a split view holds only its part, and an unknown view nothing', async () => {
    const library = await startTestLibrary()
    const tags = { a: { name: 'a', created: MIN_TIMESTAMP } }
    // Both documents carry the tag that the view asks for, so only the split can tell them apart.
    await library.addDocuments({ id: 'inbox', tags }, { id: 'later', tags, triage_status: 'later' })
    const view = makeView({ splitBy: 'triage_status' })
    expect(await find('splitByDocumentLocationLater', VIEW, 1, view)).toEqual(['later'])
    // With neither a saved view nor a query the route name is taken for a location, and no
    // document lies in one of that name.
    expect(await find('splitByNothing', VIEW, 1)).toEqual([])
    // Here the view is known but its query has a mistake, which gives no query at all instead of
    // an empty answer.
    expect(await find('splitByNothing', VIEW, 1, makeView({ query: 'in:' }))).toBeUndefined()
  })
})

// Without a split the title comes from the first location in the list. With one it comes from the
// tab itself, even if the locations lack it, as in the third case.
test.each([
  ['splitByNothing', ['new', 'later', 'archive'], 'Inbox'],
  ['splitByNothing', ['later', 'shortlist', 'archive'], 'Later'],
  ['splitByDocumentLocationNew', ['later', 'archive'], 'Inbox'],
  ['splitBySeenStatusUnseen', ['later', 'archive'], 'Unseen'],
] as const)('the tab %s is titled %s', (screen, locations, title) => {
  expect(getUIFriendlyNameFromFilteredViewScreen(screen, [...locations])).toBe(title)
})
