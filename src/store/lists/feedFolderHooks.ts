import { useMemo } from 'react'
import { isRssFolder } from '#/filters-compiler/viewConstants'
import type { RssFolder } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'

/** The person's feed folders, in their order. */
export function useRssFolders(): RssFolder[] {
  const foldersAndItems = globalState(({ persistent }) => persistent.rssFoldersAndItems)
  return useMemo(() => (foldersAndItems ?? []).filter(isRssFolder), [foldersAndItems])
}

/** By feed id, the folders that hold the feed. */
export function getFoldersByFeedId(folders: RssFolder[]): Record<string, RssFolder[]> {
  const foldersByFeedId: Record<string, RssFolder[]> = {}
  for (const folder of folders) {
    for (const { rssSourceId } of folder.childrenRssItems) {
      foldersByFeedId[rssSourceId] = [...(foldersByFeedId[rssSourceId] ?? []), folder]
    }
  }
  return foldersByFeedId
}
