/*
 * Puts a web address into the library as a document before anything of the page is known, and
 * returns that document. Title and category come from the address alone; a long address is
 * shortened for the title.
 */
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { categoryOfAddress } from './parseDocument'
import { shorten } from './shorten'

/** Until it has been read, its address stands for its title. */
export function addPage(
  library: Library,
  url: string,
  fields: Pick<Document, 'source'> & Partial<Pick<Document, 'saved_at' | 'tags'>>,
): Document {
  const document = newDocument({
    url,
    title: shorten(url, 350),
    category: categoryOfAddress(url),
    triage_status: firstLibraryLocation(library.state),
    ...fields,
  })
  library.change((draft) => draft.putDocument(document))
  return document
}
