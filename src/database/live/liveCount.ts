/*
 * Keeps the number of records that match a query, taking it from the storage first and then adding
 * changes in memory, which `apply` can do because `LiveQueryRun` loads an incomplete answer before
 * it applies anything.
 */
import { type LiveAnswer, LiveQuery } from '#/database/live/liveQuery'
import { fillQuery, getStorage } from '#/database/live/storedQueries'
import type { RawCollection } from '#/database/rawCollection'
import { customPrepareSQLiteQuery } from '#/database/storage/preparedQuery'
import type { ChangeEvent } from '#/database/writes/changePatches'
import type { MangoQuery } from '#/foundations/stateTypes'

/** The query has to be optimised already, and to ask for no part of its records. */
export function makeLiveCount(
  rawCollection: RawCollection,
  mangoQuery: MangoQuery,
): LiveQuery<number> {
  return new LiveQuery(rawCollection, mangoQuery, (): LiveAnswer<number> => {
    const query = fillQuery(rawCollection, mangoQuery)
    const storage = getStorage(rawCollection)
    const { matches } = customPrepareSQLiteQuery(storage.schema, query)
    let count: number | undefined

    // A record that starts to match gives 1 - 0 = 1, one that stops gives 0 - 1 = -1, and one that
    // matches before and after gives 0.
    const getDifference = ({ documentData, previousDocumentData }: ChangeEvent) =>
      Number(matches(documentData)) -
      Number(Boolean(previousDocumentData) && matches(previousDocumentData))

    return {
      isAffectedBy: (event) => getDifference(event) !== 0,
      apply(event) {
        count = count! + getDifference(event)
      },
      isIncomplete: () => count === undefined,
      async load() {
        const answer = await storage.count({ query })
        return {
          changeNumber: answer.changeNumber,
          // Held changes are ignored: the storage's number includes them already.
          take() {
            count = answer.count
          },
        }
      },
      read: () => count!,
    }
  })
}
