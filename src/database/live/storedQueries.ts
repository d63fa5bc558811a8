import { type FilledMangoQuery, normalizeMangoQuery } from 'rxdb'
import { optimizeMangoQuery } from '#/database/live/queries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import type { SQLiteStorageInstance } from '#/database/storage/storageInstance'
import type { MangoQuery, MangoSelector } from '#/foundations/stateTypes'

// biome-ignore lint/suspicious/noExplicitAny: queries of any collection
type FilledQuery = FilledMangoQuery<any>

const asksForDeleted = (selector: MangoSelector): boolean =>
  '_deleted' in selector || [...(selector.$and ?? []), ...(selector.$or ?? [])].some(asksForDeleted)

/** Of several alternatives, only those that ask for deleted records match them. */
function leaveOutDeleted(selector: MangoSelector): MangoSelector {
  if (!asksForDeleted(selector)) {
    return { ...selector, _deleted: { $eq: false } }
  }
  const { $and, $or } = selector
  return {
    ...selector,
    ...($and && {
      $and: $and.map((part: MangoSelector) =>
        asksForDeleted(part) ? leaveOutDeleted(part) : part,
      ),
    }),
    ...($or?.some(asksForDeleted) && { $or: $or.map(leaveOutDeleted) }),
  }
}

/**
 * The query with everything filled in that the app leaves out. Deleted records stay in storage for
 * a while and match only a query that asks for them.
 */
export function fillQuery(rawCollection: RawCollection, query: MangoQuery): FilledQuery {
  const filled: FilledQuery = normalizeMangoQuery(rawCollection.schema.jsonSchema, query)
  filled.selector = leaveOutDeleted(filled.selector)
  if (filled.index && filled.index[0] !== '_deleted') {
    filled.index = ['_deleted', ...filled.index]
  }
  return filled
}

/**
 * Reads go straight to the storage. The platform's own queries would be answered in part from
 * memory, by rules for text and tags that differ from SQLite's.
 */
export const getStorage = (rawCollection: RawCollection): SQLiteStorageInstance =>
  rawCollection.storageInstance.originalStorageInstance as never

export async function findStoredDocuments(
  rawCollection: RawCollection,
  query: MangoQuery,
): Promise<StoredDocument[]> {
  const filled = fillQuery(rawCollection, optimizeMangoQuery(rawCollection, query))
  return (await getStorage(rawCollection).query({ query: filled })).documents
}

export const findStoredIds = (rawCollection: RawCollection, query: MangoQuery): Promise<string[]> =>
  getStorage(rawCollection).findIds({
    query: fillQuery(rawCollection, optimizeMangoQuery(rawCollection, query)),
  })

export const findStoredDocumentsByIds = (
  rawCollection: RawCollection,
  ids: readonly string[],
): Promise<StoredDocument[]> =>
  ids.length === 0
    ? Promise.resolve([])
    : getStorage(rawCollection).findDocumentsById([...new Set(ids)], false)

export async function countStoredDocuments(
  rawCollection: RawCollection,
  { selector }: MangoQuery,
): Promise<number> {
  const filled = fillQuery(rawCollection, optimizeMangoQuery(rawCollection, { selector }))
  return (await getStorage(rawCollection).count({ query: filled })).count
}
