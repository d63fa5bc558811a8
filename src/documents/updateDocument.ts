/*
 * Changes one or several documents by passing a mutator to the modify methods of the documents
 * collection. The mutator is wrapped first so that an edit in place also yields a document, and a
 * default error message naming the event is laid under the caller's options.
 */
import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoQuery } from '#/foundations/stateTypes'

/** Edits the document that it is given in place, or returns the one to store instead. */
export type DocumentMutator = (
  doc: Document,
  // biome-ignore lint/suspicious/noConfusingVoidType: a mutator that edits in place returns nothing
) => Document | void | Promise<Document | void>

/** The options of an operation that names its event itself. */
export type DocumentOperationOptions = Omit<DatabaseUpdateOptions, 'eventName'> & {
  eventName?: string
}

/**
 * A mutator that returns nothing has edited doc in place, so doc itself becomes the result. When
 * doc is empty, it is passed on and the mutator isn't called.
 */
const alwaysReturningDocument = (mutator: DocumentMutator) => async (doc: Document) =>
  doc && ((await mutator(doc)) ?? doc)

export function updateDocument(
  docIdOrQuery: string | MangoQuery,
  mutator: DocumentMutator,
  options: DatabaseUpdateOptions,
): Promise<DatabaseUpdateResult<Document | null>> {
  // The options are spread last, so a caller's errorMessageIfNothingFound, even false, replaces
  // the default.
  return database.collections.documents.findOneAndIncrementalModify(
    docIdOrQuery,
    alwaysReturningDocument(mutator),
    {
      errorMessageIfNothingFound: `updateDocument: no document found (eventName: ${options.eventName}, docIdOrQuery: ${JSON.stringify(docIdOrQuery)})`,
      ...options,
    },
  )
}

export function updateDocuments(
  idsOrQuery: string[] | MangoQuery,
  mutator: DocumentMutator,
  options: DatabaseUpdateOptions,
): Promise<DatabaseUpdateResult<Document[]>> {
  const { documents } = database.collections
  const mutate = alwaysReturningDocument(mutator)
  const optionsWithMessage = {
    errorMessageIfNothingFound: `updateDocuments: no documents found (eventName: ${options.eventName}, docIdOrQuery: ${JSON.stringify(idsOrQuery)})`,
    ...options,
  }
  // An array counts as ids even when it is empty; anything else is run as a query.
  return Array.isArray(idsOrQuery)
    ? documents.findByIdsAndIncrementalModify(idsOrQuery, mutate, optionsWithMessage)
    : documents.findAndIncrementalModify(idsOrQuery, mutate, optionsWithMessage)
}
