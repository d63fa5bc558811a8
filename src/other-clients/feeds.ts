/*
 * Changes and reads the feed subscriptions, the dismissed suggestions and the sidebar of folders
 * and pinned feeds, which live in the persistent part of `globalState`. A change is mostly a
 * function that mutates the state it is given, handed to `updateState` or a helper together with
 * an event name. The sidebar functions start their update without waiting and return nothing, so a
 * caller is not told when it is done. A feed in a folder also stands in the query of the folder's
 * view, so taking it out has to change both. The hooks at the end derive flat lists from the same
 * sidebar.
 */
import { partition } from 'lodash-es'
import { useMemo } from 'react'
import { createPinnedItem, getSidebar, updateFolder } from '#/documents/feeds/feedFolders'
import type { NewFeed } from '#/documents/feeds/feeds'
import {
  addFeed,
  removeFeed,
  subscribeThenImport,
  updateStateWithToast,
} from '#/documents/feeds/feeds'
import {
  addRssItemToRssFolderFromState,
  findRssFolder,
  removeFeedFromFolderQuery,
  removeFeedIdFromSidebarFromState,
  removeRssEntryFromState,
  updateFeedDescriptionFromState,
  updateFeedTitleFromState,
} from '#/documents/persistentStateMutators'
import { toastSuccess } from '#/documents/toastSuccess'
import { isRssFolder, isRssPinnedItem } from '#/filters-compiler/viewConstants'
import type {
  RssFolder,
  RssFolderOrItem,
  RssPinnedItem,
  StateUpdateOptionsWithoutEventName,
  SuggestedFeed,
} from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'
import { usePinnedRssFoldersAndItems, useRssFoldersAndItems } from '#/store/lists/feedFolderHooks'
import { setCmdPaletteOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'

type Options = StateUpdateOptionsWithoutEventName

/**
 * Searches the top level only, so a feed inside a folder is not found by its id. Without an id or
 * a stored sidebar the answer is `null`; with an id that no entry has it is `undefined`. Pass
 * `state` to search another state than the current one.
 */
export function getRssFolderOrItem(
  id: string | null | undefined,
  state: GlobalState = globalState.getState(),
): RssFolderOrItem | null | undefined {
  const { rssFoldersAndItems } = state.persistent
  return id && rssFoldersAndItems ? rssFoldersAndItems.find((entry) => entry.id === id) : null
}

/**
 * Mutates the state it is given, so it belongs inside an update, as in `removeRssItem`. If the
 * folder or the item is not there, nothing changes.
 */
export function removeRssItemFromFolderFromState({
  state,
  rssFolderId,
  rssItemId,
}: {
  state: GlobalState
  rssFolderId: string
  rssItemId: string
}): void {
  const folder = findRssFolder(state, rssFolderId)
  const item = folder?.childrenRssItems.find(({ id }) => id === rssItemId)
  if (!folder || !item) {
    return
  }
  folder.childrenRssItems = folder.childrenRssItems.filter(({ id }) => id !== rssItemId)
  // The view behind the folder selects its feeds by query. Without this step it would still name a
  // feed that the folder no longer lists. The item was looked up before the filter because its
  // `rssSourceId` is needed here.
  removeFeedFromFolderQuery(state, folder, item.rssSourceId)
}

/**
 * Writes all the feeds in one update, so that the toast's button takes the whole batch back at
 * once. The import that follows asks for one new article.
 */
export async function subscribeToSuggestedFeeds(
  feeds: SuggestedFeed[],
  options: Options,
): Promise<void> {
  const userEvent = await subscribeThenImport(
    ({ persistent }) => {
      // The record may be missing before the first subscription. The id of the suggestion becomes
      // the key, so an entry already under that id is replaced, along with its `created` time.
      persistent.rssFeeds ??= {}
      for (const { id, url, name, description, image_url } of feeds) {
        persistent.rssFeeds[id] = { created: Date.now(), url, name, description, image_url }
      }
    },
    { ...options, eventName: 'rss-subscribed-to-suggested-feeds' },
    { newArticlesToAdd: 1 },
  )
  toastSuccess(`Subscribed to ${feeds.length} feeds`, userEvent)
}

/**
 * Without a feed nothing happens, and the command palette is left alone. Otherwise the palette
 * closes first. Adding is awaited, but for a removal the promise resolves once the alert is up,
 * before the user has answered.
 */
export async function toggleDocumentFeedSubscription(
  feed: NewFeed | null | undefined,
  isSubscribed: boolean,
  subscribedFeedId: string | null | undefined,
  warningText: string,
  options: Options,
): Promise<void> {
  if (!feed) {
    return
  }
  await setCmdPaletteOpen(false, { userInteraction: 'unknown' })
  // A removal needs the id of the subscription, so a call without one takes the adding path even
  // if `isSubscribed` is true.
  if (!isSubscribed || !subscribedFeedId) {
    await addFeed(feed, options)
    return
  }
  showAlert(`Warning: ${warningText} Continue?`, undefined, [
    { text: 'Cancel', style: 'cancel' },
    {
      text: 'OK',
      style: 'destructive',
      // The feed is removed only from this button. Cancel has no handler and leaves the
      // subscription as it is.
      onPress: () => removeFeed(subscribedFeedId, options),
    },
  ])
}

/** Names and descriptions. */

export const updateFeedTitle = (feedId: string, title: string, options: Options): Promise<void> =>
  updateStateWithToast(
    (state) => updateFeedTitleFromState({ state, feedId, title }),
    { ...options, eventName: 'feed-title-updated' },
    'Title updated',
  )

export const updateFeedDescription = (
  feedId: string,
  description: string,
  options: Options,
): Promise<void> =>
  updateStateWithToast(
    (state) => updateFeedDescriptionFromState({ state, feedId, description }),
    { ...options, eventName: 'feed-description-updated' },
    'Description updated',
  )

/** Suggestions that the user does not want to see, by the signal that they were made from. */

export const deleteFeedSuggestions = (
  entries: unknown[],
  signal: string,
  options: Options,
): Promise<void> =>
  updateStateWithToast(
    ({ persistent }) => {
      // The record and the list of this signal are both made on first use. Entries are appended
      // without a check for duplicates: `['a', 'b']` and then `['c']` give `['a', 'b', 'c']`.
      persistent.deletedRssSuggestions ??= {}
      persistent.deletedRssSuggestions[signal] ??= []
      persistent.deletedRssSuggestions[signal].push(...entries)
    },
    { ...options, eventName: `feed-delete-suggestions-${signal}-signal` },
    `Deleted ${entries.length} suggestions`,
  )

export const restoreDeletedFeedSuggestions = (signal: string, options: Options): Promise<void> =>
  updateStateWithToast(
    ({ persistent }) => {
      persistent.deletedRssSuggestions ??= {}
      // The list is emptied but its key stays, and the lists of other signals are not touched.
      persistent.deletedRssSuggestions[signal] = []
    },
    { ...options, eventName: `feed-restore-deleted-suggestions-${signal}-signal` },
    `Restored ${signal} signal suggestions`,
  )

/** Folders come first; each group keeps its order. */
const splitSidebar = (state: GlobalState) =>
  partition(getSidebar(state), isRssFolder) as [RssFolder[], RssPinnedItem[]]

/** Adding feeds. */

export function addPinnedFeed({
  rssSourceId,
  order,
  rssFolderId,
  options,
}: {
  rssSourceId: string
  /** The place among the pinned feeds; last without one. */
  order?: number
  /**
   * With a folder the feed goes into it, and `order` is not looked at.
   */
  rssFolderId?: string
  options: Options
}): void {
  void updateState(
    (state) => {
      // While no feeds are stored, nothing is pinned. An empty record passes this check.
      if (!state.persistent.rssFeeds) {
        return
      }
      const rssItem = createPinnedItem(rssSourceId, rssFolderId)
      if (rssFolderId) {
        addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
      } else if (order === undefined) {
        // Added at the very end, without sorting folders to the front, so a pin can stand above a
        // folder that is created later.
        state.persistent.rssFoldersAndItems = [...getSidebar(state), rssItem]
      } else {
        const [folders, pinnedItems] = splitSidebar(state)
        // The index counts pinned feeds only. With `p` and then a folder in the sidebar, pinning
        // `q` at 0 turns `[p]` into `[q, p]`, and the result is the folder, `q`, `p`. An index
        // past the end appends.
        pinnedItems.splice(order, 0, rssItem)
        state.persistent.rssFoldersAndItems = [...folders, ...pinnedItems]
      }
    },
    { ...options, eventName: 'pinned-feed-added' },
  )
}

/**
 * All the feeds go in within one update and under one event, in the order of `rssSourceIds`.
 */
export function addRssIdsToRssFolder({
  rssFolderId,
  rssSourceIds,
  options,
}: {
  rssFolderId: string
  rssSourceIds: string[]
  options: Options
}): void {
  void updateState(
    (state) => {
      for (const rssSourceId of rssSourceIds) {
        const rssItem = createPinnedItem(rssSourceId, rssFolderId)
        addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
      }
    },
    { ...options, eventName: 'pinned-feed-added' },
  )
}

/**
 * Takes a finished item, where `addPinnedFeed` makes a new one from the id of a feed.
 */
export function addRssItemToRssFolder({
  rssFolderId,
  rssItem,
  options,
}: {
  rssFolderId: string
  rssItem: RssPinnedItem
  options: Options
}): void {
  void updateState((state) => addRssItemToRssFolderFromState({ state, rssFolderId, rssItem }), {
    ...options,
    eventName: 'pinned-feed-added',
  })
}

/** Only a pinned feed at the top level moves. */
export function moveRssItemToRssFolder({
  rssItemId,
  rssFolderId,
  options,
}: {
  rssItemId: string
  rssFolderId: string
  options: Options
}): void {
  void updateState(
    (state) => {
      const item = getSidebar(state).find(({ id }) => id === rssItemId)
      // The folder is checked before the item is taken out. The other way round, an unknown folder
      // would cost the user the pin.
      if (!item || !isRssPinnedItem(item) || !findRssFolder(state, rssFolderId)) {
        return
      }
      removeRssEntryFromState(state, rssItemId)
      // The copy keeps the id and the settings of the item, such as its count badge, and changes
      // only the folder it names.
      const rssItem = { ...item, rssFolderId }
      addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
    },
    { ...options, eventName: 'rss-item-moved-to-folder' },
  )
}

/** Removing feeds. */

export function removeFeedIdsFromSidebar({
  feedIds,
  rssFolderId,
  excludeFolders = false,
  options,
}: {
  feedIds: string[]
  /**
   * Limits the removal to this folder, while `excludeFolders` limits it to the pins outside
   * folders. With neither, the feed leaves every place.
   */
  rssFolderId?: string
  excludeFolders?: boolean
  options: Options
}): void {
  void updateState(
    (state) => {
      for (const feedId of feedIds) {
        removeFeedIdFromSidebarFromState({ state, rssFolderId, excludeFolders, feedId })
      }
    },
    { ...options, eventName: 'feed-id-removed-from-folder' },
  )
}

export const removeFeedIdFromSidebar = ({
  feedId,
  ...rest
}: {
  feedId: string
  rssFolderId?: string
  excludeFolders?: boolean
  options: Options
}): void => removeFeedIdsFromSidebar({ ...rest, feedIds: [feedId] })

/** The entry itself, or the feed in the first folder that has it. A folder's view stays. */
export function removeRssItem(itemId: string, options: Options): void {
  void updateState(
    (state) => {
      // The top level comes first, so the id of a folder or a pin ends here. Only an id that is
      // not found there is looked for inside the folders.
      if (getSidebar(state).some(({ id }) => id === itemId)) {
        removeRssEntryFromState(state, itemId)
        return
      }
      const [folders] = splitSidebar(state)
      const folder = folders.find((it) => it.childrenRssItems.some(({ id }) => id === itemId))
      if (folder) {
        // Goes through the helper instead of filtering the children here, so that the query of the
        // folder's view loses the feed too.
        removeRssItemFromFolderFromState({ state, rssFolderId: folder.id, rssItemId: itemId })
      }
    },
    { ...options, eventName: 'rss-item-deleted' },
  )
}

/** How the sidebar shows its entries. */

/** Pinned feeds that are not in the list leave the sidebar. */
export function updatePinnedRssItemsOrder(pinnedItems: RssPinnedItem[], options: Options): void {
  void updateState(
    (state) => {
      const [folders] = splitSidebar(state)
      // The list replaces the whole group of pins, so callers must pass each one that is to stay.
      // From `p`, folder, `q`, `r`, the list `[r, p]` makes folder, `r`, `p`.
      state.persistent.rssFoldersAndItems = [...folders, ...pinnedItems]
    },
    { ...options, eventName: 'rss-items-order-updated' },
  )
}

/**
 * Sets the flag of the wide sidebar only. The one for phones is separate and keeps its value.
 */
export const updateRssFolderIsCollapsed = (
  folderId: string,
  isCollapsedInSidebar: boolean,
  options: Options,
): void =>
  updateFolder(
    folderId,
    { isCollapsedInSidebar },
    { ...options, eventName: 'rss-folder-is-collapsed-updated' },
  )

export function updateRssItemShowCountBadge(
  itemId: string,
  showCountBadge: boolean,
  options: Options,
): void {
  void updateState(
    (state) => {
      const [folders, pinnedItems] = splitSidebar(state)
      const pinnedItem = pinnedItems.find(({ id }) => id === itemId)
      const items = pinnedItem
        ? [pinnedItem]
        : folders.flatMap((folder) => folder.childrenRssItems.filter(({ id }) => id === itemId))
      for (const item of items) {
        // The steps above build new arrays around the same entries, so this assignment reaches the
        // entry in the state. An unknown id leaves the list empty and changes nothing.
        item.showCountBadge = showCountBadge
      }
    },
    { ...options, eventName: 'rss-item-show-count-badge-updated' },
  )
}

export const usePinnedRssItems = (): RssPinnedItem[] => usePinnedRssFoldersAndItems().pinnedRssItems

/** The pinned feeds in and outside folders, as they stand under each other. */
export function useAllRssItems(): RssPinnedItem[] {
  const entries = useRssFoldersAndItems()
  return useMemo(
    () => entries.flatMap((entry) => (isRssFolder(entry) ? entry.childrenRssItems : entry)),
    [entries],
  )
}

/**
 * A feed can be both in a folder and pinned; the entry that stands higher in the sidebar is
 * returned. An empty id gives `undefined` without a search.
 */
export function useRssItemByFeedId(feedId: string): RssPinnedItem | undefined {
  const items = useAllRssItems()
  return useMemo(
    () => (feedId ? items.find(({ rssSourceId }) => rssSourceId === feedId) : undefined),
    [items, feedId],
  )
}
