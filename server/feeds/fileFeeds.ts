import { ulid } from 'ulid'
import type { LibraryDraft } from '../library/library'

const newId = () => ulid().toLowerCase()

/** Puts feeds into the sidebar's folder of that name, which is made if there is none. */
export function fileFeeds(draft: LibraryDraft, name: string, feedIds: string[]): void {
  const views = draft.member('filteredViews') ?? {}
  const sidebar = draft.member('rssFoldersAndItems') ?? []
  let folder = sidebar
    .filter((entry) => 'filteredViewId' in entry)
    .find(({ filteredViewId }) => views[filteredViewId]?.name === name)
  if (!folder) {
    folder = {
      id: newId(),
      filteredViewId: newId(),
      isCollapsedInSidebar: false,
      isCollapsedInMobileSidebar: true,
      childrenRssItems: [],
    }
    sidebar.push(folder)
    views[folder.filteredViewId] = {
      id: folder.filteredViewId,
      name,
      query: '',
      created: Date.now(),
      order: null,
      sortRules: [{ id: newId(), key: 'saved_at', order: 'desc' }],
      splitBy: 'seen',
      isUnpinned: true,
      rssFolderId: folder.id,
    }
  }
  const held = folder.childrenRssItems.map((it) => it.rssSourceId)
  for (const rssSourceId of new Set(feedIds.filter((it) => !held.includes(it)))) {
    const item = { id: newId(), rssSourceId, showCountBadge: false, rssFolderId: folder.id }
    folder.childrenRssItems.push(item)
  }
  const terms = folder.childrenRssItems.map(({ rssSourceId }) => `rssSource:"${rssSourceId}"`)
  views[folder.filteredViewId]!.query = `feed:true AND ${terms.join(' OR ')}`
  draft.putMember('filteredViews', views)
  draft.putMember('rssFoldersAndItems', sidebar)
}
