import { applyOperation, compare, deepClone, type Operation } from 'fast-json-patch'
import { isEqual, partition, xor } from 'lodash-es'
import { getFeedItemQueryFromFeedId, isRssFolder } from '#/filters-compiler/viewConstants'
import { getMemberPath } from '#/foundations/recordPaths'
import type {
  ChangedState,
  JsonPatchOperation,
  JsonPatchPair,
  ListChange,
  Lists,
  PersistentState,
  RssFolderOrItem,
} from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { mergeLists, mergeSidebars } from '#/syncing/lists/mergeLists'
import { normalisePersistentState } from '#/syncing/normalisePersistentState'

/**
 * Patches name the entries of the feed sidebar and the Home rows by position, which is true only of
 * the list that they were made from. So an event keeps that list, and its change is made anew for the
 * list that it meets: the server's when it is sent, the device's when it is undone.
 */

const SIDEBAR_PATH = '/rssFoldersAndItems'
const HOME_ROWS_PATH = '/home/views'

export const isListOperation = ({ path }: JsonPatchOperation): boolean =>
  /^\/(rssFoldersAndItems|home\/views)(\/|$)|^\/home$/.test(path)

/** Another device may have put it into a list meanwhile. */
const removesViewOrFeed = ({ op, path }: JsonPatchOperation): boolean =>
  op === 'remove' && /^\/(filteredViews|rssFeeds)\/[^/]+$/.test(path)

const getLists = (state: ChangedState): Lists => ({
  sidebar: state.rssFoldersAndItems ?? [],
  homeRows: state.home?.views ?? [],
  viewIds: Object.keys(state.filteredViews ?? {}),
})

/** Nothing for a change that no list has to follow. */
export function findListChange({ forward, states }: JsonPatchPair): ListChange | undefined {
  return states && forward.some((it) => isListOperation(it) || removesViewOrFeed(it))
    ? { before: getLists(states.before), after: getLists(states.after) }
    : undefined
}

export const reverseListChange = ({ before, after }: ListChange): ListChange => ({
  before: after,
  after: before,
})

/**
 * The patch for `state`, whatever has become of its lists, views and feeds. Changes of lists come
 * last, behind tests that the lists still are as in `state`, and with them the queries of folders.
 */
export function fitToState(
  patch: JsonPatchOperation[],
  listChange: ListChange | undefined,
  state: PersistentState,
): JsonPatchOperation[] {
  const { filteredViews = {}, rssFeeds = {}, rssFoldersAndItems, home } = state
  const next = normalisePersistentState<PersistentState>(
    deepClone({ filteredViews, rssFeeds, rssFoldersAndItems, home }),
  )
  const fitting = patch.filter(
    (operation) => !(listChange && isListOperation(operation)) && applyIfItFits(operation, next),
  )
  if (!listChange) {
    return fitting
  }

  const { sidebar, homeRows } = mergeChange(listChange, next)
  const changes = Object.entries({ [SIDEBAR_PATH]: sidebar, [HOME_ROWS_PATH]: homeRows })
    .map(([path, list]) => ({ path, list, present: getValueAt(state, path) ?? [] }))
    .filter(({ list, present }) => !isEqual(list, Object.values(present)))
  const folderQueries = sidebar
    .filter(isRssFolder)
    .map(({ filteredViewId }) => `${getMemberPath('/filteredViews', filteredViewId)}/query`)
  const [followers, others] = partition(fitting, ({ path }) => folderQueries.includes(path))
  return [
    ...others,
    ...changes.map(({ path, present }) => ({ op: 'test' as const, path, value: present })),
    ...changes.flatMap(({ path, list }) => writeList(state, path, list)),
    ...followers,
    ...fitFolderQueries(sidebar, listChange, next),
  ]
}

/** False for a change of a view or a feed that is gone. */
function applyIfItFits(operation: JsonPatchOperation, state: PersistentState): boolean {
  const { path } = operation
  if (!/^\/(filteredViews|rssFeeds)(\/|$)/.test(path)) {
    return true
  }
  const fits = Boolean(getValueAt(state, path.slice(0, path.lastIndexOf('/'))))
  if (fits) {
    applyOperation(state, deepClone(operation) as Operation)
  }
  return fits
}

/** Entries go with their view or their feed. */
function mergeChange({ before, after }: ListChange, state: PersistentState) {
  const { filteredViews = {}, rssFeeds = {} } = state
  const current = getLists(state)
  const hasFeed = ({ rssSourceId }: { rssSourceId: string }) => rssSourceId in rssFeeds
  const isGoneView = (id: string) =>
    !filteredViews[id] && (before.viewIds.includes(id) || after.viewIds.includes(id))
  return {
    sidebar: mergeSidebars({
      before: before.sidebar,
      after: after.sidebar,
      current: current.sidebar,
    }).flatMap((entry): RssFolderOrItem[] => {
      if (!isRssFolder(entry)) {
        return hasFeed(entry) ? [entry] : []
      }
      const childrenRssItems = entry.childrenRssItems.filter(hasFeed)
      return filteredViews[entry.filteredViewId] ? [{ ...entry, childrenRssItems }] : []
    }),
    homeRows: mergeLists(
      { before: before.homeRows, after: after.homeRows, current: current.homeRows },
      (id) => id,
    ).filter((id) => !isGoneView(id)),
  }
}

function writeList(state: PersistentState, path: string, list: unknown[]): JsonPatchOperation[] {
  const present = getValueAt(state, path)
  if (Array.isArray(present) && present.length > 0) {
    return compare(present, list).map(
      (operation) => ({ ...operation, path: path + operation.path }) as JsonPatchOperation,
    )
  }
  return path === HOME_ROWS_PATH && !state.home
    ? [{ op: 'add', path: '/home', value: { views: list } }]
    : [{ op: 'add', path, value: list }]
}

const listFeedIds = (sidebar: RssFolderOrItem[], folderId: string): string[] | undefined =>
  sidebar
    .filter(isRssFolder)
    .find(({ id }) => id === folderId)
    ?.childrenRssItems.map(({ rssSourceId }) => rssSourceId)

/** A folder's query names its feeds; one that was written for other feeds than it has by now is made anew. */
function fitFolderQueries(
  sidebar: RssFolderOrItem[],
  { before, after }: ListChange,
  state: PersistentState,
): JsonPatchOperation[] {
  return sidebar.filter(isRssFolder).flatMap(({ id, filteredViewId }) => {
    const feedIds = listFeedIds(sidebar, id)!
    const isChanged =
      !isEqual(listFeedIds(before.sidebar, id), listFeedIds(after.sidebar, id)) ||
      !isEqual(listFeedIds(getLists(state).sidebar, id), feedIds)
    const { query } = state.filteredViews![filteredViewId]!
    const namedIds = [...query.matchAll(/rssSource:"?([^\s")]+)/g)].map(([, feedId]) => feedId)
    if (!isChanged || xor(namedIds, feedIds).length === 0) {
      return []
    }
    const terms = feedIds.map(getFeedItemQueryFromFeedId).join(' OR ')
    const path = `${getMemberPath('/filteredViews', filteredViewId)}/query`
    return [{ op: 'replace', path, value: terms && `feed:true AND ${terms}` }]
  })
}
