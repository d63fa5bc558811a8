import { compare, escapePathComponent } from 'fast-json-patch'
import { clone, type RxStorageChangeEvent } from 'rxdb'
import { convertStoredDocumentDataToJson } from '#/database/live/queries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import type { JsonPatchOperation, JsonPatchPair } from '#/foundations/stateTypes'

// biome-ignore lint/suspicious/noExplicitAny: changes of any collection
export type ChangeEvent = RxStorageChangeEvent<any>

/** The record as the server knows it; nothing for one that is deleted or was never there. */
const toSyncedRecord = (
  rawCollection: RawCollection,
  stored: StoredDocument | undefined,
): Document | undefined =>
  stored && !stored._deleted
    ? convertStoredDocumentDataToJson(
        rawCollection,
        // Only the fields themselves are taken out or replaced; what they hold is still the stored data.
        removeNonSyncingProperties({ ...stored } as Partial<Document>),
      )
    : undefined

function makeOperations(
  path: string,
  from: Document | undefined,
  to: Document | undefined,
): JsonPatchOperation[] {
  if (!from || !to) {
    return to ? [{ op: 'add', path, value: clone(to) }] : [{ op: 'remove', path }]
  }
  return compare(from, to).map(
    (operation) => ({ ...operation, path: path + operation.path }) as JsonPatchOperation,
  )
}

/** What changed, and how to take it back, in the terms of the synced state. */
export function createJsonPatchOperationsFromChangeEvents(
  events: readonly ChangeEvent[],
  rawCollection: RawCollection,
): JsonPatchPair {
  const forward: JsonPatchOperation[] = []
  const reverse: JsonPatchOperation[] = []
  const documentsBefore: Record<string, Document> = {}
  const documentsAfter: Record<string, Document> = {}
  for (const { documentId, documentData, previousDocumentData } of events) {
    const path = `/documents/${escapePathComponent(documentId)}`
    const before = toSyncedRecord(rawCollection, previousDocumentData)
    const after = toSyncedRecord(rawCollection, documentData)
    if (before) {
      documentsBefore[documentId] ??= before
    }
    if (after) {
      documentsAfter[documentId] = after
    }
    if (before || after) {
      forward.push(...makeOperations(path, before, after))
      // Taken back from the last change to the first: a record may have changed more than once.
      reverse.unshift(...makeOperations(path, after, before))
    }
  }
  return {
    forward,
    reverse,
    states: { before: { documents: documentsBefore }, after: { documents: documentsAfter } },
  }
}
