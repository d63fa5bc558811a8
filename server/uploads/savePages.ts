import type { Library } from '../library/library'
import { makeTags, newDocument } from '../library/newDocument'
import { categoryOfAddress, parseDocument } from '../saving/parseDocument'
import { savedPages } from '../saving/savedPages'
import { shorten } from '../saving/shorten'
import type { ServerContext } from '../serverContext'
import type { ImportedPage } from './readInstapaperList'

/** Marks documents that wait for their turn to be read. */
export const IMPORT_SOURCE = 'Ombrel import'

/** Saves a list from elsewhere; pages that the library has are left alone. */
export function savePages(server: ServerContext, library: Library, pages: ImportedPage[]): void {
  const known = new Set(savedPages(library).keys())
  const documents = pages
    .filter(({ url }) => !known.has(url) && known.add(url))
    .map(({ url, title, location, savedAt, tags, notes }) =>
      newDocument({
        url,
        title: shorten(title, 350),
        category: categoryOfAddress(url),
        triage_status: location,
        source: IMPORT_SOURCE,
        tags: makeTags(tags),
        notes,
        ...(savedAt && { saved_at: savedAt }),
      }),
    )
  library.change((draft) => {
    for (const document of documents) {
      draft.putDocument(document)
    }
  })
  parseOneByOne(
    server,
    library,
    documents.map(({ id }) => id),
  )
}

/** A list may name a thousand pages of one site. */
export function parseOneByOne(server: ServerContext, library: Library, ids: string[]): void {
  void server.jobs.inBackground(async () => {
    for (const id of ids) {
      await parseDocument(server, library, id)
    }
  })
}
