import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { Change, RecordStore } from '../records/recordStore'
import type { ServerContext } from '../serverContext'

const TABLE = 'sharedDocuments'

/**
 * Accounts may have documents of one id, and so of one public address: it stays that of the first that is shared, as
 * people may have passed it on.
 */
export const noteOwner = (store: RecordStore, accountId: string, documents: Document[]): Change[] =>
  documents
    .filter(({ id, sharedAt }) => sharedAt && !store.table(TABLE).has(id))
    .map(({ id }) => [TABLE, id, accountId])

/** With the library that it lies in. */
export function findShared(
  server: ServerContext,
  id: string,
): { library: Library; document: Document } | undefined {
  const owner = server.store.table<string>(TABLE).get(id)
  const library = owner && server.accounts.all.has(owner) ? server.libraryOf(owner) : undefined
  const document = library?.document(id)
  return library && document?.sharedAt ? { library, document } : undefined
}
