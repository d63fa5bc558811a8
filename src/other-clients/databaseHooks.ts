import { useMemo } from 'react'
import type {
  CollectionName,
  DatabaseHookOptions,
  QuerySubscriptionResult,
} from '#/database/live/hooks'
import { ALL, NO_ITEMS, useCount, useLiveFind, useQuerySubscription } from '#/database/live/hooks'
import { getPrimaryKeyFromDatabaseEntry } from '#/database/live/queries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { useDeepEqualMemo } from '#/foundations/hooks'
import type { MangoQuery } from '#/foundations/stateTypes'

export const getValuesFromMap = <T>(map: Map<unknown, T>): T[] => Array.from(map.values())

const toIds = (result: StoredDocument[], rawCollection: RawCollection) =>
  result.map((stored) => getPrimaryKeyFromDatabaseEntry(stored, rawCollection))

export const useCountAll = (
  collectionName: CollectionName,
  options?: Pick<DatabaseHookOptions, 'isEnabled'>,
): QuerySubscriptionResult<number> => useCount(collectionName, ALL, options)

export function useFindIds(
  collectionName: CollectionName,
  query: MangoQuery | null | undefined,
  options: Pick<DatabaseHookOptions, 'isEnabled'> = {},
): QuerySubscriptionResult<string[]> {
  const [ids, info] = useQuerySubscription<StoredDocument[], string[]>({
    liveQuery: useLiveFind(collectionName, query, options),
    initialDataValue: NO_ITEMS,
    toData: toIds,
  })
  const stableIds = useDeepEqualMemo(ids)
  return useMemo(() => [stableIds, { ...info, data: stableIds }], [stableIds, info])
}

export const useFindAllIds = (
  collectionName: CollectionName,
  options?: Pick<DatabaseHookOptions, 'isEnabled'>,
): QuerySubscriptionResult<string[]> => useFindIds(collectionName, ALL, options)
