/*
 * Checks the mutators of saved views and feed folders directly on a state object, without a store
 * write. Before each test the state is rebuilt with folders a and b, their views and the pinned
 * feed x; a holds feeds x and y, b holds x. The assertions look at a folder's list of feeds as
 * well as the query of its view, since the two have to change together.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import {
  addDefaultPropertiesToFilteredView,
  addRssItemToRssFolderFromState,
  removeFeedIdFromSidebarFromState,
  removeFilteredViewFromState,
  saveFilteredViewToState,
} from '#/documents/persistentStateMutators'
import type { RssFolder } from '#/foundations/stateTypes'
import { getDefaultGlobalState } from '#/store/state/defaultState'
import type { GlobalState } from '#/store/state/stateTree'

/**
 * The id joins folder and feed, such as pin-a-x or pin-top-x, so the same feed can stand in
 * several places under different ids.
 */
const pinned = (rssSourceId: string, rssFolderId?: string) => ({
  id: `pin-${rssFolderId ?? 'top'}-${rssSourceId}`,
  rssSourceId,
  showCountBadge: false,
  rssFolderId,
})

const folder = (id: string): RssFolder => ({
  id,
  filteredViewId: `view-${id}`,
  isCollapsedInSidebar: false,
  isCollapsedInMobileSidebar: true,
  childrenRssItems: [],
})

let state: GlobalState
beforeEach(() => {
  // A deep clone, as the mutators change the state in place and the next test must not see that.
  state = structuredClone({ ...getDefaultGlobalState(), update: undefined }) as GlobalState
  state.persistent.rssFoldersAndItems = [folder('a'), pinned('x'), folder('b')]
  for (const id of ['a', 'b']) {
    saveFilteredViewToState(state, { id: `view-${id}`, name: id, query: '', rssFolderId: id })
  }
  // Runs after the folders and views are in place: without its folder an item is dropped, and
  // without the view no query is written.
  for (const [rssFolderId, feedId] of [
    ['a', 'x'],
    ['a', 'y'],
    ['b', 'x'],
  ] as const) {
    addRssItemToRssFolderFromState({ state, rssFolderId, rssItem: pinned(feedId, rssFolderId) })
  }
})

const queryOf = (id: string) => state.persistent.filteredViews![`view-${id}`]?.query
const feedsOf = (id: string) =>
  (
    state.persistent.rssFoldersAndItems!.find((it) => it.id === id) as RssFolder
  ).childrenRssItems.map(({ rssSourceId }) => rssSourceId)

describe('feed folders', () => {
  test("a folder's query follows its feeds", () => {
    expect(queryOf('a')).toBe('feed:true AND rssSource:"x" OR rssSource:"y"')

    removeFeedIdFromSidebarFromState({ state, rssFolderId: 'b', feedId: 'x' })
    expect(queryOf('b')).toBe('feed:true')
    expect(feedsOf('b')).toEqual([])
    expect(feedsOf('a')).toEqual(['x', 'y'])
    // Still two folders and the pinned x, because a given folder id leaves the pinned feeds alone.
    expect(state.persistent.rssFoldersAndItems).toHaveLength(3)

    // The emptied folder's query is back at feed:true, so the next feed starts it afresh instead
    // of being joined with OR.
    addRssItemToRssFolderFromState({ state, rssFolderId: 'b', rssItem: pinned('y', 'b') })
    expect(queryOf('b')).toBe('feed:true AND rssSource:"y"')
  })

  test('a feed that goes leaves every folder and the pinned feeds', () => {
    removeFeedIdFromSidebarFromState({ state, feedId: 'x' })
    expect(state.persistent.rssFoldersAndItems!.map(({ id }) => id)).toEqual(['a', 'b'])
    expect([feedsOf('a'), feedsOf('b')]).toEqual([['y'], []])
  })

  test('a view that goes takes its folder and its place on the home screen along', () => {
    state.persistent.home = { views: ['other', 'view-a'] }
    removeFilteredViewFromState(state, 'view-a')
    expect(state.persistent.home.views).toEqual(['other'])
    expect(state.persistent.rssFoldersAndItems!.map(({ id }) => id)).not.toContain('a')
    expect(queryOf('a')).toBeUndefined()
  })
})

test('a new view gets the last place, one default sort rule and the split of its address', () => {
  const view = { name: 'n', query: 'tag:a', sortRules: [] }
  // The empty sortRules of the view give way to the default rule, and seen is the path segment
  // after /split/.
  expect(addDefaultPropertiesToFilteredView({ view, pathname: '/x/split/seen/true' })).toEqual({
    ...view,
    id: expect.stringMatching(/^[0-9a-z]{26}$/),
    created: expect.any(Number),
    order: Number.POSITIVE_INFINITY,
    sortRules: [{ id: expect.any(String), key: 'saved_at', order: 'desc' }],
    splitBy: 'seen',
  })
})
