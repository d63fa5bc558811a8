/*
 * Reads feed folders and pinned feeds from the persistent state, splits the mixed list by kind,
 * and turns the folders into a lookup by feed id. Each step is memoized on the one before.
 */
import { useMemo } from 'react'
import { isRssFolder, isRssPinnedItem } from '#/filters-compiler/viewConstants'
import type { RssFolder, RssFolderOrItem, RssPinnedItem } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'

/**
 * One shared list, because a new `[]` at each drawing would make the memos below run again.
 */
const NONE: RssFolderOrItem[] = []

/** The person's feed folders, and the feeds pinned beside them, in their order. */
export const useRssFoldersAndItems = (): RssFolderOrItem[] =>
  globalState(({ persistent }) => persistent.rssFoldersAndItems) ?? NONE

export function usePinnedRssFoldersAndItems(): {
  rssFolders: RssFolder[]
  pinnedRssItems: RssPinnedItem[]
} {
  const entries = useRssFoldersAndItems()
  return useMemo(
    () => ({
      rssFolders: entries.filter(isRssFolder),
      pinnedRssItems: entries.filter(isRssPinnedItem),
    }),
    [entries],
  )
}

export const useRssFolders = (): RssFolder[] => usePinnedRssFoldersAndItems().rssFolders

export function useFoldersByFeedId(): Record<string, RssFolder[]> {
  const folders = useRssFolders()
  return useMemo(() => getFoldersByFeedId(folders), [folders])
}

/** By feed id, the folders that hold the feed. */
export function getFoldersByFeedId(folders: RssFolder[]): Record<string, RssFolder[]> {
  const foldersByFeedId: Record<string, RssFolder[]> = {}
  for (const folder of folders) {
    for (const { rssSourceId } of folder.childrenRssItems) {
      // A feed in several folders collects them in folder order. A folder that holds the same feed
      // twice is listed twice.
      foldersByFeedId[rssSourceId] = [...(foldersByFeedId[rssSourceId] ?? []), folder]
    }
  }
  return foldersByFeedId
}
