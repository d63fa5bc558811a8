/*
 * Fills an account's library with its starting content, one time only. A `filteredViews` member in
 * the state marks the work as done, and help documents, views and home are written in one
 * `library.change`, so a failure leaves no mark and a later call can start over.
 */
import type { FilteredView } from '../library/documentTypes'
import type { Library } from '../library/library'
import { addHelpDocuments } from '../sample-library/addHelpDocuments'
import { SampleShelf } from '../sample-library/sampleShelf'
import type { ServerContext } from '../serverContext'

const firstViews: Pick<FilteredView, 'id' | 'name' | 'query'>[] = [
  { id: 'shortlist', name: 'Shortlist', query: 'tag:shortlist AND (in:inbox OR in:later)' },
  { id: 'articles', name: 'Articles', query: 'type:article' },
  { id: 'books', name: 'Books', query: 'type:epub' },
  { id: 'pdfs', name: 'PDFs', query: 'type:pdf' },
  { id: 'videos', name: 'Videos', query: 'type:video' },
]

/** The first views and the help documents. Apps may order this twice. */
export function setUpNewSpace(server: ServerContext, library: Library): void {
  // An empty record passes as set too, so somebody who has deleted every view doesn't get these
  // back.
  if (library.state.filteredViews) {
    return
  }
  library.change((draft) => {
    addHelpDocuments(new SampleShelf(draft, server.address), server.address)
    draft.putMember(
      'filteredViews',
      Object.fromEntries(
        firstViews.map((view, order): [string, FilteredView] => [
          view.id,
          {
            ...view,
            description: '',
            created: Date.now(),
            order,
            sortRules: [{ id: `${view.id}-sort`, key: 'saved_at', order: 'desc' }],
          },
        ]),
      ),
    )
    // These are ids from `firstViews`; rename them in both places.
    draft.putMember('home', { views: ['shortlist', 'articles', 'books'] })
    draft.putMember('rssFoldersAndItems', draft.member('rssFoldersAndItems') ?? [])
  })
}
