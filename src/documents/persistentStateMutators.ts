/*
 * Changes saved views, feeds and the feed sidebar in place, in a state object that the caller
 * passes in. Folders and views refer to each other by id: a folder's filteredViewId names the view
 * whose query lists its feeds, and the view's rssFolderId names the folder. Adding or removing a
 * folder's feed therefore changes both its items and that query, and removing a view removes its
 * folder. A missing folder is passed over, whereas a missing feed, and by default a missing view
 * on update, raises an error.
 */
import { removeSubQueryFromQuery } from '#/filters-compiler/parser'
import {
  getFeedItemQueryFromFeedId,
  getFeedTrueAndFeedItemQueryFromFeedId,
  isRssFolder,
  isRssPinnedItem,
} from '#/filters-compiler/viewConstants'
import type { SplitByKey } from '#/foundations/documents/documentEnums'
import type { FilteredView, RssFeed, RssFolder, RssPinnedItem } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { DEFAULT_DOCUMENT_SORT_RULES } from '#/store/lists/sortRules'
import type { GlobalState } from '#/store/state/stateTree'

/** What store writes do to the synced state, inside the write. A refusal abandons the whole write. */

/** Saved views. */

export function addDefaultPropertiesToFilteredView({
  view,
  pathname = '',
}: {
  view: Omit<FilteredView, 'id'> & { id?: string }
  pathname?: string
}): FilteredView {
  // '/x/split/seen/true' gives 'seen'; a path without /split/ gives undefined and adds no splitBy.
  const splitByFromPath = pathname.split('/split/')[1]?.split('/')[0]
  const { key, order } = DEFAULT_DOCUMENT_SORT_RULES.filterView[0]!
  // Keys after the spread win over the view's own: created and sortRules are set anew whatever the
  // view holds, id and order only when it brings none, and splitBy only when it has none.
  return {
    ...view,
    id: view.id ?? ulid().toLowerCase(),
    created: Date.now(),
    order: view.order ?? Number.POSITIVE_INFINITY,
    sortRules: [{ id: ulid().toLowerCase(), key, order }],
    ...(splitByFromPath && !view.splitBy ? { splitBy: splitByFromPath as SplitByKey } : {}),
  }
}

export function saveFilteredViewToState(
  state: GlobalState,
  view: Omit<FilteredView, 'id'> & { id?: string },
  pathname = '',
): void {
  // The id is settled first, since it is also the key in filteredViews; a view already stored
  // under it is replaced.
  const completeView = addDefaultPropertiesToFilteredView({ view, pathname })
  state.persistent.filteredViews ??= {}
  state.persistent.filteredViews[completeView.id] = completeView
}

/** Takes the view's place on the home screen and its feed folder with it. */
export function removeFilteredViewFromState(state: GlobalState, viewId: string): void {
  const { filteredViews, home } = state.persistent
  const homeIndex = home?.views?.indexOf(viewId) ?? -1
  // Guards splice, which at -1 would take away the last view instead.
  if (homeIndex >= 0) {
    home!.views.splice(homeIndex, 1)
  }
  // Has to be read before the view is deleted, since the view is what leads to the folder here.
  const rssFolderId = filteredViews?.[viewId]?.rssFolderId
  if (rssFolderId) {
    removeRssEntryFromState(state, rssFolderId)
  }
  delete filteredViews?.[viewId]
}

export function updateFilteredViewInState({
  state,
  viewId,
  updates,
  shouldErrorIfItDoesntExist = true,
}: {
  state: GlobalState
  viewId: string
  updates: Partial<FilteredView>
  shouldErrorIfItDoesntExist?: boolean
}): void {
  const view = state.persistent.filteredViews?.[viewId]
  if (view) {
    // A shallow merge into the stored view: an array in updates, such as sortRules, replaces the
    // old one whole.
    Object.assign(view, updates)
  } else if (shouldErrorIfItDoesntExist) {
    throw new Error('No view with that ID in state')
  }
}

/** Feeds. */

function getFeedOrThrow(state: GlobalState, feedId: string): RssFeed {
  const { rssFeeds } = state.persistent
  if (!rssFeeds) {
    throw new Error('Feeds do not exist')
  }
  const feed = rssFeeds[feedId]
  if (!feed) {
    throw new Error('Feed does not exist')
  }
  return feed
}

export function updateFeedTitleFromState({
  state,
  feedId,
  title,
}: {
  state: GlobalState
  feedId: string
  title: string
}): void {
  getFeedOrThrow(state, feedId).name = title
}

export function updateFeedDescriptionFromState({
  state,
  feedId,
  description,
}: {
  state: GlobalState
  feedId: string
  description: string
}): void {
  getFeedOrThrow(state, feedId).description = description
}

/** The feed sidebar: folders, each with a view whose query selects the folder's feeds, and pinned feeds. */

export function findRssFolder(state: GlobalState, rssFolderId: string): RssFolder | undefined {
  const entry = state.persistent.rssFoldersAndItems?.find(({ id }) => id === rssFolderId)
  // A pinned feed under the same id counts as not found.
  return entry && isRssFolder(entry) ? entry : undefined
}

export function removeRssEntryFromState({ persistent }: GlobalState, entryId: string): void {
  if (persistent.rssFoldersAndItems) {
    // Drops the entry from the top-level list only; the folders' own items are not searched.
    persistent.rssFoldersAndItems = persistent.rssFoldersAndItems.filter(({ id }) => id !== entryId)
  }
}

export function addRssItemToRssFolderFromState({
  state,
  rssFolderId,
  rssItem,
}: {
  state: GlobalState
  rssFolderId: string
  rssItem: RssPinnedItem
}): void {
  const folder = findRssFolder(state, rssFolderId)
  if (!folder) {
    return
  }
  folder.childrenRssItems.push(rssItem)
  const view = state.persistent.filteredViews?.[folder.filteredViewId]
  if (view) {
    // A first feed x turns an empty query or feed:true into feed:true AND rssSource:"x"; a second
    // feed y appends OR rssSource:"y".
    view.query =
      !view.query || view.query === 'feed:true'
        ? getFeedTrueAndFeedItemQueryFromFeedId(rssItem.rssSourceId)
        : `${view.query} OR ${getFeedItemQueryFromFeedId(rssItem.rssSourceId)}`
  }
}

export function removeFeedFromFolderQuery(
  state: GlobalState,
  folder: RssFolder,
  feedId: string,
): void {
  const view = state.persistent.filteredViews?.[folder.filteredViewId]
  if (view?.query) {
    view.query = removeSubQueryFromQuery({
      query: view.query,
      subQuery: getFeedItemQueryFromFeedId(feedId),
    })
  }
}

export function removeFeedIdFromFolderFromState({
  state,
  rssFolderId,
  feedId,
}: {
  state: GlobalState
  rssFolderId: string
  feedId: string
}): void {
  const folder = findRssFolder(state, rssFolderId)
  // Covers both a missing folder and a feed that is not in it, so the query stays untouched when
  // no item goes.
  if (!folder?.childrenRssItems.some(({ rssSourceId }) => rssSourceId === feedId)) {
    return
  }
  folder.childrenRssItems = folder.childrenRssItems.filter(
    ({ rssSourceId }) => rssSourceId !== feedId,
  )
  removeFeedFromFolderQuery(state, folder, feedId)
}

/** Without a folder id: from every folder and from the pinned feeds. */
export function removeFeedIdFromSidebarFromState({
  state,
  rssFolderId,
  excludeFolders = false,
  feedId,
}: {
  state: GlobalState
  rssFolderId?: string
  excludeFolders?: boolean
  feedId: string
}): void {
  // Walks a copy, while removeRssEntryFromState puts a new list into the state.
  for (const entry of [...(state.persistent.rssFoldersAndItems ?? [])]) {
    if (isRssFolder(entry)) {
      // With a folder id, only that folder loses the feed and the pinned feeds stay;
      // excludeFolders without a folder id removes the pinned feed alone.
      if (!excludeFolders && (!rssFolderId || entry.id === rssFolderId)) {
        removeFeedIdFromFolderFromState({ state, rssFolderId: entry.id, feedId })
      }
    } else if (isRssPinnedItem(entry) && entry.rssSourceId === feedId && !rssFolderId) {
      removeRssEntryFromState(state, entry.id)
    }
  }
}
