import { partition } from 'lodash-es'
import { saveFilteredView } from '#/documents/filteredViews'
import {
  addRssItemToRssFolderFromState,
  findRssFolder,
  removeFeedIdFromSidebarFromState,
  removeRssEntryFromState,
  removeRssItemFromFolderFromState,
} from '#/documents/persistentStateMutators'
import { isRssFolder, isRssPinnedItem } from '#/filters-compiler/viewConstants'
import { SplitByKey } from '#/foundations/documents/documentEnums'
import type {
  RssFolder,
  RssFolderOrItem,
  RssPinnedItem,
  StateUpdateOptionsWithoutEventName,
} from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import type { GlobalState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'

/**
 * The feed sidebar: folders and pinned feeds in one list. A folder owns a saved view, whose query
 * selects the documents of the folder's feeds. Most of these operations don't wait for their write.
 */

type Options = StateUpdateOptionsWithoutEventName

const createPinnedItem = (rssSourceId: string, rssFolderId?: string): RssPinnedItem => ({
  id: ulid().toLowerCase(),
  rssSourceId,
  showCountBadge: false,
  ...(rssFolderId && { rssFolderId }),
})

const getSidebar = ({ persistent }: GlobalState): RssFolderOrItem[] =>
  persistent.rssFoldersAndItems ?? []

/** Folders come first; each group keeps its order. */
const splitSidebar = (state: GlobalState) =>
  partition(getSidebar(state), isRssFolder) as [RssFolder[], RssPinnedItem[]]

export async function createRssFolder(
  name: string,
  pathname: string,
  options: Options,
): Promise<RssFolder> {
  const filteredViewId = await saveFilteredView(
    { name, query: '', splitBy: SplitByKey.Seen, isUnpinned: true },
    pathname,
    { userInteraction: 'keypress', showToast: false },
  )
  const folder: RssFolder = {
    id: ulid().toLowerCase(),
    filteredViewId,
    isCollapsedInSidebar: false,
    isCollapsedInMobileSidebar: true,
    childrenRssItems: [],
  }
  await updateState(
    (state) => {
      state.persistent.rssFoldersAndItems = [...getSidebar(state), folder]
      const view = state.persistent.filteredViews?.[filteredViewId]
      if (view) {
        view.rssFolderId = folder.id
      }
    },
    { ...options, eventName: 'rss-folder-created' },
  )
  return folder
}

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
  rssFolderId?: string
  options: Options
}): void {
  void updateState(
    (state) => {
      if (!state.persistent.rssFeeds) {
        return
      }
      const rssItem = createPinnedItem(rssSourceId, rssFolderId)
      if (rssFolderId) {
        addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
      } else if (order === undefined) {
        state.persistent.rssFoldersAndItems = [...getSidebar(state), rssItem]
      } else {
        const [folders, pinnedItems] = splitSidebar(state)
        pinnedItems.splice(order, 0, rssItem)
        state.persistent.rssFoldersAndItems = [...folders, ...pinnedItems]
      }
    },
    { ...options, eventName: 'pinned-feed-added' },
  )
}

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

/** Makes these the folder's feeds. Those that stay keep their places, new ones go to the end. */
export function updateFeedIdsInFolder({
  updatedFeedIds,
  rssFolderId,
  options,
}: {
  updatedFeedIds: string[]
  rssFolderId: string
  options: Options
}): void {
  void updateState(
    (state) => {
      const folder = findRssFolder(state, rssFolderId)
      if (!folder) {
        return
      }
      const presentFeedIds = folder.childrenRssItems.map(({ rssSourceId }) => rssSourceId)
      for (const feedId of presentFeedIds) {
        if (!updatedFeedIds.includes(feedId)) {
          removeFeedIdFromSidebarFromState({ state, rssFolderId, feedId })
        }
      }
      for (const feedId of updatedFeedIds) {
        if (!presentFeedIds.includes(feedId)) {
          const rssItem = createPinnedItem(feedId, rssFolderId)
          addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
        }
      }
    },
    { ...options, eventName: 'feed-ids-updated-from-folder' },
  )
}

/** Makes these the folders of the feed. */
export function updateFoldersAssociatedToFeed({
  updatedRssFolderIds,
  currentRssFolderIds,
  rssSourceId,
  options,
}: {
  updatedRssFolderIds: string[]
  currentRssFolderIds: string[]
  rssSourceId: string
  options: Options
}): void {
  void updateState(
    (state) => {
      for (const rssFolderId of currentRssFolderIds) {
        if (!updatedRssFolderIds.includes(rssFolderId)) {
          removeFeedIdFromSidebarFromState({ state, rssFolderId, feedId: rssSourceId })
        }
      }
      for (const rssFolderId of updatedRssFolderIds) {
        if (!currentRssFolderIds.includes(rssFolderId)) {
          const rssItem = createPinnedItem(rssSourceId, rssFolderId)
          addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
        }
      }
    },
    { ...options, eventName: 'folders-associated-to-feed-updated' },
  )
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
      if (!item || !isRssPinnedItem(item) || !findRssFolder(state, rssFolderId)) {
        return
      }
      removeRssEntryFromState(state, rssItemId)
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
      if (getSidebar(state).some(({ id }) => id === itemId)) {
        removeRssEntryFromState(state, itemId)
        return
      }
      const [folders] = splitSidebar(state)
      const folder = folders.find((it) => it.childrenRssItems.some(({ id }) => id === itemId))
      if (folder) {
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
      state.persistent.rssFoldersAndItems = [...folders, ...pinnedItems]
    },
    { ...options, eventName: 'rss-items-order-updated' },
  )
}

function updateFolder(
  folderId: string,
  updates: Partial<RssFolder>,
  options: Options & { eventName: string },
): void {
  void updateState((state) => {
    Object.assign(findRssFolder(state, folderId) ?? {}, updates)
  }, options)
}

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

export const updateRssFolderIsCollapsedInMobile = (
  folderId: string,
  isCollapsedInMobileSidebar: boolean,
  options: Options,
): void =>
  updateFolder(
    folderId,
    { isCollapsedInMobileSidebar },
    { ...options, eventName: 'rss-folder-is-collapsed-mobile-updated' },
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
        item.showCountBadge = showCountBadge
      }
    },
    { ...options, eventName: 'rss-item-show-count-badge-updated' },
  )
}
