/*
 * Stores the saved views and picks some of them for the home page. A short list gives what is
 * special about each view; defaults, ids and order are filled in from its place and name.
 */
import type { FilteredView } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'
import { scienceFolder } from './addFeeds'
import { idOf } from './sampleShelf'

const DAY = 86_400_000

export function addViews(draft: LibraryDraft): void {
  const now = Date.now()
  const views: (Pick<FilteredView, 'name' | 'query'> & Partial<FilteredView>)[] = [
    { id: 'shortlist', name: 'Shortlist', query: 'tag:shortlist AND (in:inbox OR in:later)' },
    { name: '☕ Short reads', query: 'feed:false AND minutes__lt:5', splitBy: 'triage_status' },
    { name: 'Articles', query: 'type:article' },
    { name: 'Books', query: 'type:epub' },
    { name: 'PDFs', query: 'type:pdf' },
    { name: 'Newsletters', query: 'type:email', splitBy: 'seen', showCountBadge: true },
    { name: 'Videos', query: 'type:video' },
    { name: '🖍️ Highlighted', query: 'has:highlights', isUnpinned: true },
    {
      id: scienceFolder.viewId,
      name: 'Science & kitchen',
      query: `feed:true AND ${scienceFolder.feedIds.map((id) => `rssSource:"${id}"`).join(' OR ')}`,
      splitBy: 'seen',
      isUnpinned: true,
      rssFolderId: scienceFolder.id,
    },
  ]
  const filteredViews = Object.fromEntries(
    views.map((view, order): [string, FilteredView] => {
      // An id made from the name changes when the view is renamed. The folder's view brings its
      // own, because the folder already refers to it.
      const id = view.id ?? idOf(`view ${view.name}`)
      // The view is spread after the defaults so that it can replace them, and the id comes last
      // so that the computed one holds.
      const complete: FilteredView = {
        description: '',
        created: now - (150 - order) * DAY,
        order,
        sortRules: [{ id: idOf(`sort ${id}`), key: 'saved_at', order: 'desc' }],
        ...view,
        id,
      }
      return [id, complete]
    }),
  )
  draft.putMember('filteredViews', filteredViews)
  // Home stores ids but picks them by name: a view renamed only in the list above silently drops
  // out.
  draft.putMember('home', {
    views: Object.keys(filteredViews).filter((id) =>
      ['Shortlist', '☕ Short reads', 'Books', 'Newsletters'].includes(filteredViews[id]!.name),
    ),
  })
}
