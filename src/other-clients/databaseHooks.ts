/*
 * Gives React components live counts and id lists for a database collection. For ids, useFind
 * reduces each stored document to an entry with its primary key, and the entries then become plain
 * strings. The resulting list is kept stable before it goes out, both as the first item of the
 * pair and as the data of the second.
 */
import { useMemo } from 'react'
import type { DatabaseCollections } from '#/database/database'
import type { DatabaseHookOptions, QuerySubscriptionResult } from '#/database/live/hooks'
import { useCount, useFind } from '#/database/live/hooks'
import { getPrimaryKeyFromDatabaseEntry } from '#/database/live/queries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { useDeepEqualMemo } from '#/foundations/hooks'
import type { MangoQuery } from '#/foundations/stateTypes'

type CollectionName = keyof DatabaseCollections
type Options = Pick<DatabaseHookOptions, 'isEnabled'>

/**
 * Kept outside the hooks so that each render passes the same object and the query does not look
 * new.
 */
const ALL: MangoQuery = { selector: {} }

export const getValuesFromMap = <T>(map: Map<unknown, T>): T[] => Array.from(map.values())

export const useCountAll = (
  collectionName: CollectionName,
  options?: Options,
): QuerySubscriptionResult<number> => useCount(collectionName, ALL, options)

const toEntry = (rawCollection: RawCollection, stored: StoredDocument) => ({
  id: getPrimaryKeyFromDatabaseEntry(stored, rawCollection),
})

const toIds = (entries: { id: string }[]) => entries.map(({ id }) => id)

export function useFindIds(
  collectionName: CollectionName,
  query: MangoQuery | null | undefined,
  { isEnabled }: Options = {},
): QuerySubscriptionResult<string[]> {
  const [ids, info] = useFind<{ id: string }, string[]>(collectionName, query, {
    isEnabled,
    convertStoredDocument: toEntry,
    postProcessData: toIds,
  })
  // A matching document can change without the set of ids changing; the deep comparison then keeps
  // the earlier array, so effects that depend on it stay quiet.
  const stableIds = useDeepEqualMemo(ids)
  // The data in info is replaced as well, so that both halves of the pair hold the same array.
  return useMemo(() => [stableIds, { ...info, data: stableIds }], [stableIds, info])
}

export const useFindAllIds = (
  collectionName: CollectionName,
  options?: Options,
): QuerySubscriptionResult<string[]> => useFindIds(collectionName, ALL, options)
