import {
  addRssItemToRssFolderFromState,
  findRssFolder,
  removeFeedIdFromSidebarFromState,
  saveFilteredViewToState,
} from '#/documents/persistentStateMutators'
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

export const createPinnedItem = (rssSourceId: string, rssFolderId?: string): RssPinnedItem => ({
  id: ulid().toLowerCase(),
  rssSourceId,
  showCountBadge: false,
  ...(rssFolderId && { rssFolderId }),
})

export const getSidebar = ({ persistent }: GlobalState): RssFolderOrItem[] =>
  persistent.rssFoldersAndItems ?? []

/**
 * One write: a view without its folder would ask for nothing, and stand among the saved ones. Phones put a blank
 * behind a word that they have suggested, which is no part of the name.
 */
export async function createRssFolder(
  typedName: string,
  pathname: string,
  options: Options,
  rssSourceIds: string[] = [],
): Promise<RssFolder> {
  const folder: RssFolder = {
    id: ulid().toLowerCase(),
    filteredViewId: ulid().toLowerCase(),
    isCollapsedInSidebar: false,
    isCollapsedInMobileSidebar: true,
    childrenRssItems: [],
  }
  const { id: rssFolderId, filteredViewId: id } = folder
  const name = typedName.trim() || typedName
  await updateState(
    (state) => {
      const view = { id, name, query: '', splitBy: SplitByKey.Seen, isUnpinned: true, rssFolderId }
      saveFilteredViewToState(state, view, pathname)
      state.persistent.rssFoldersAndItems = [...getSidebar(state), folder]
      for (const rssSourceId of rssSourceIds) {
        const rssItem = createPinnedItem(rssSourceId, rssFolderId)
        addRssItemToRssFolderFromState({ state, rssFolderId, rssItem })
      }
    },
    { ...options, eventName: 'rss-folder-created' },
  )
  return folder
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

export function updateFolder(
  folderId: string,
  updates: Partial<RssFolder>,
  options: Options & { eventName: string },
): void {
  void updateState((state) => {
    Object.assign(findRssFolder(state, folderId) ?? {}, updates)
  }, options)
}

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
