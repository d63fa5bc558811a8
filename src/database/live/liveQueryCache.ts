import { Cache } from '#/database/cache'
import { LiveQuery } from '#/database/live/liveQuery'
import type { LiveRecords, LiveRecordsQuery } from '#/database/live/liveRecords'
import { getPrimaryKeyFromDatabaseEntry } from '#/database/live/queries'
import { findStoredDocumentsByIds } from '#/database/live/storedQueries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('liveQueryCache')

/** Most queries have answered by then, and would only be held up by a second question. */
const PATIENCE_MS = 16

/** The ids that are known to be in the cache, by key: the same ones need not be written again. */
const cachedIds = new WeakMap<RawCollection, Map<string, string>>()

/**
 * Remembers which records answered the query, and shows them at the next start of the app until the
 * query itself has run.
 */
class RememberedQuery extends LiveQuery<StoredDocument[], LiveRecords> {
  override listen(
    listener: Parameters<LiveRecordsQuery['listen']>[0],
  ): ReturnType<LiveRecordsQuery['listen']> {
    const { collection } = this
    const { limit } = this.mangoQuery
    const key = `qc:${collection.name}:${JSON.stringify(this.mangoQuery)}`
    const known = cachedIds.get(collection) ?? new Map<string, string>()
    cachedIds.set(collection, known)
    let isAnswered = false

    const run = super.listen({
      ...listener,
      onResult(records) {
        isAnswered = true
        clearTimeout(patience)
        listener.onResult(records)
        const ids = records
          .slice(0, limit)
          .map((record) => getPrimaryKeyFromDatabaseEntry(record, collection))
        if (ids.join() !== known.get(key)) {
          known.set(key, ids.join())
          Cache.setItem(key, ids).catch(logFailure)
        }
      },
    })

    const showRemembered = async () => {
      const ids = await Cache.getItem<string[]>(key)
      if (ids && !isAnswered) {
        known.set(key, ids.join())
        const records = run.answer.arrange(await findStoredDocumentsByIds(collection, ids))
        // Without any, only the query itself can say that the list is empty.
        if (records.length > 0 && !isAnswered && !run.isStopped) {
          listener.onResult(records)
        }
      }
    }
    const patience = setTimeout(() => showRemembered().catch(logFailure), PATIENCE_MS)
    return run
  }
}

/** The query answers all the same, only later at the next start. */
const logFailure = (error: unknown) =>
  logger.warn('The answer of a query could not be remembered', { error: String(error) })

export const rememberAnswers = ({
  collection,
  mangoQuery,
  makeAnswer,
}: LiveRecordsQuery): LiveRecordsQuery => new RememberedQuery(collection, mangoQuery, makeAnswer)
