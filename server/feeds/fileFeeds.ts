/*
 * Keeps sidebar folders and the filtered views behind them in step while feeds are added or
 * swapped. A folder and its view point at each other by id, and the view's query names the
 * folder's feeds. Both functions read the two members from the draft, change them and put both
 * back.
 */
import { ulid } from 'ulid'
import type { RssFolder } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'

const newId = () => ulid().toLowerCase()

/** Puts feeds into the sidebar's folder of that name, which is made if there is none. */
export function fileFeeds(draft: LibraryDraft, name: string, feedIds: string[]): void {
  const views = draft.member('filteredViews') ?? {}
  const sidebar = draft.member('rssFoldersAndItems') ?? []
  // The name is stored on the view, so a folder is matched through its filteredViewId; entries
  // lacking that key are skipped.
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
  // With a held and a, b, b passed in, only one b is added.
  for (const rssSourceId of new Set(feedIds.filter((it) => !held.includes(it)))) {
    const item = { id: newId(), rssSourceId, showCountBadge: false, rssFolderId: folder.id }
    folder.childrenRssItems.push(item)
  }
  // Rebuilt from the full child list, so earlier feeds stay in the query and any other terms in it
  // are lost.
  views[folder.filteredViewId]!.query = makeQuery(folder)
  draft.putMember('filteredViews', views)
  draft.putMember('rssFoldersAndItems', sidebar)
}

function makeQuery({ childrenRssItems }: RssFolder): string {
  const terms = childrenRssItems.map(({ rssSourceId }) => `rssSource:"${rssSourceId}"`)
  return `feed:true AND ${terms.join(' OR ')}`
}

/** Puts one feed where another is, in the sidebar and in the queries of views. */
export function replaceInFolders(draft: LibraryDraft, oldId: string, newId: string): void {
  const views = draft.member('filteredViews') ?? {}
  for (const view of Object.values(views)) {
    // The id is compared whole, so a longer id that starts with oldId is left alone. An opening
    // quote is kept through key, and the closing one is outside the match.
    view.query = view.query?.replace(/(rss_?source:"?)([^\s")]+)/gi, (term, key, id) =>
      id === oldId ? key + newId : term,
    )
  }
  const replace = <Entry extends object>(entries: Entry[]): Entry[] => {
    const isFeed = (entry: Entry, id: string) => 'rssSourceId' in entry && entry.rssSourceId === id
    // Checked per list: where newId is already present the old entry is dropped, otherwise it is
    // renamed in place.
    const isHeld = entries.some((it) => isFeed(it, newId))
    return entries
      .filter((it) => !(isHeld && isFeed(it, oldId)))
      .map((it) => (isFeed(it, oldId) ? { ...it, rssSourceId: newId } : it))
  }
  const sidebar = replace(draft.member('rssFoldersAndItems') ?? [])
  for (const folder of sidebar.filter((it) => 'childrenRssItems' in it)) {
    const items = replace(folder.childrenRssItems)
    const view = views[folder.filteredViewId]
    // The list shrinks only when it had both feeds; the replaced query could then name newId
    // twice, so it is rebuilt.
    const heldBoth = items.length < folder.childrenRssItems.length
    folder.childrenRssItems = items
    if (view && heldBoth) {
      view.query = makeQuery(folder)
    }
  }
  draft.putMember('filteredViews', views)
  draft.putMember('rssFoldersAndItems', sidebar)
}
