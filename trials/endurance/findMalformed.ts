/*
 * Holds the parts of a library against each other and returns one sentence for each flaw, or an
 * empty list. Documents are checked against the places in the settings, Home rows against the
 * views, and sidebar entries against feeds and views, with folders examined by `findFlawOfFolder`.
 */
import type { RssFolder } from '../../src/foundations/stateTypes'
import type { Library } from './protocol'

/** What no screen could show, or would show wrongly, in words. */
export function findMalformed(library: Library): string[] {
  const { documents, filteredViews = {}, rssFeeds = {}, rssFoldersAndItems = [], home } = library
  const places: string[] = library.settings.documentLocations
  const homeIds = home?.views ?? []
  // Ends here because the checks below call array methods on it. A missing Home counts as an empty
  // list.
  if (!Array.isArray(homeIds)) {
    return ['The Home rows are no list']
  }
  return [
    ...Object.entries(documents)
      .filter(([, { parent, triage_status = '' }]) => !parent && !places.includes(triage_status))
      .map(([id, { triage_status }]) => `The library has no "${triage_status}" for ${id}`),
    ...Object.entries(filteredViews)
      .filter(([id, view]) => view.id !== id || !view.name || typeof view.query !== 'string')
      .map(([id]) => `The view ${id} lacks its id, name or query`),
    ...Object.entries(rssFeeds)
      .filter(([, { url }]) => !url)
      .map(([id]) => `The feed ${id} has no address`),
    ...homeIds
      .filter((id, index) => !filteredViews[id] || homeIds.indexOf(id) !== index)
      .map((id) => `The Home row ${id} has no view, or is there twice`),
    ...rssFoldersAndItems.flatMap((entry, index) => {
      // Only the first flaw is told. Of two entries with one id, the first is judged by its
      // content and the second only as a duplicate.
      const flaw =
        rssFoldersAndItems.findIndex(({ id }) => id === entry.id) !== index
          ? 'is there twice'
          : 'childrenRssItems' in entry
            ? findFlawOfFolder(entry, library)
            : !rssFeeds[entry.rssSourceId] && 'has no feed'
      return flaw ? [`The sidebar's entry ${entry.id} ${flaw}`] : []
    }),
  ]
}

/**
 * The order matters: the later checks rely on `items` being an array and on the view being there.
 */
function findFlawOfFolder(folder: RssFolder, library: Library): string | undefined {
  const items = folder.childrenRssItems
  const view = library.filteredViews?.[folder.filteredViewId]
  if (!Array.isArray(items) || 'rssSourceId' in folder) {
    return 'is half a folder'
  }
  if (!view) {
    return 'has no view'
  }
  if (items.some(({ rssFolderId }) => rssFolderId !== folder.id)) {
    return 'holds what was put into another folder'
  }
  const feedIds = items.map(({ rssSourceId }) => rssSourceId)
  if (feedIds.some((id) => !library.rssFeeds?.[id])) {
    return 'holds a feed that is gone'
  }
  // Takes the word after each `rssSource:`, with or without a quote, so `rssSource:"a1" OR
  // rssSource:b2` gives a1 and b2. Both lists are sorted before comparing: order is free, but a
  // feed named twice must also be held twice. Without a query, only an empty folder passes.
  const shownIds = view.query?.match(/(?<=rssSource:"?)\w+/g) ?? []
  return shownIds.toSorted().join() === feedIds.toSorted().join()
    ? undefined
    : 'shows other feeds than it holds'
}
