/*
 * Moves the syncer's entries from the legacy cache into two database collections, and separately
 * discards the old state blob from there. The first migration sorts entries by the form of their
 * key, upserts both groups and then clears the cache. The second looks for the blob's key among
 * the stored pairs and, on finding it, deletes it along with the updates marked as sent. Run in
 * that order, it also catches a blob that was only just moved.
 */
import type { RxDatabase } from 'rxdb'
import { Cache } from '#/database/cache'
import type { Database } from '#/database/database'
import { databaseLogger } from '#/database/databaseLogger'
import type { StateSyncingKeyValuePair } from '#/database/schemas/stateSyncingKeyValuePairsSchema'
import type { StateSyncingUpdate } from '#/database/schemas/stateSyncingUpdatesSchema'
import { upsertRecords } from '#/database/writes/recordWrites'
import type { Document } from '#/foundations/documents/documentTypes'
import { stringifySafe } from '#/foundations/errors'

/**
 * Earlier versions kept the state syncer's data in the key-value cache, and the cached state together
 * with all documents.
 */

const LEGACY_CACHE_NAME = 'stateSyncing'
/**
 * The lazy id stops before a server mark at the very end: `update:a1(server=false)` gives `a1` and
 * `(server=false)`, while `update:a1` gives `a1` and no ending.
 */
const UPDATE_KEY = /^update:(.*?)(\(server=(?:true|false)\))?$/s
const LEGACY_STATE_KEY = 'persistentStateBlob'
const MAX_SUMMARY_LENGTH = 1024

const formatForWrite = (id: string, value: unknown): StateSyncingKeyValuePair => ({
  id,
  value: stringifySafe(value),
})

/**
 * Shortens the summaries in place, so the caller must do this before it turns the value into text.
 */
function trimDocumentsSummary(documents: Record<string, Document> | undefined): void {
  for (const document of Object.values(documents ?? {})) {
    if (document.summary) {
      document.summary = document.summary.slice(0, MAX_SUMMARY_LENGTH)
    }
  }
}

export async function migrateStateSyncingFromLegacyCache({
  instance,
}: {
  instance: RxDatabase
}): Promise<void> {
  const legacyCache = Cache.createInstance({ name: LEGACY_CACHE_NAME })
  const keys = await legacyCache.keys()
  if (keys.length === 0) {
    return
  }
  const updates: StateSyncingUpdate[] = []
  const keyValuePairs: StateSyncingKeyValuePair[] = []
  for (const [key, value] of Object.entries(await legacyCache.getItems<unknown>(keys))) {
    const [, updateId, ending] = UPDATE_KEY.exec(key) ?? []
    if (updateId !== undefined) {
      // Only an explicit false counts as unsent; a key without the mark becomes 1, which the later
      // migration may delete.
      const sentToServer = ending === '(server=false)' ? 0 : 1
      updates.push({ id: updateId, sentToServer, value: stringifySafe(value) })
    } else {
      if (key === LEGACY_STATE_KEY) {
        trimDocumentsSummary((value as { documents?: Record<string, Document> } | null)?.documents)
      }
      keyValuePairs.push(formatForWrite(key, value))
    }
  }
  const { state_syncing_key_value_pairs, state_syncing_updates } = instance.collections
  await Promise.all([
    upsertRecords({ rawCollection: state_syncing_key_value_pairs! }, keyValuePairs),
    upsertRecords({ rawCollection: state_syncing_updates! }, updates),
  ])
  // A failed upsert rejects before this point, so the cache keeps its entries for another run.
  await legacyCache.clear()
  databaseLogger.info('Migration from the legacy cache finished', { name: LEGACY_CACHE_NAME })
}

/** Without the old state the syncer fetches a new one; only updates that wait to be sent still count. */
export async function migrateStateSyncingToNewPersistentStateBlob(
  database: Database,
): Promise<void> {
  const { state_syncing_key_value_pairs: keyValuePairs, state_syncing_updates: updates } =
    database.collections__force
  if (!(await keyValuePairs.findOne(LEGACY_STATE_KEY))) {
    return
  }
  await keyValuePairs.deleteByIds([LEGACY_STATE_KEY], {})
  await updates.delete({ selector: { sentToServer: 1 } }, {})
  databaseLogger.info('Finished migration from persistentStateBlob')
}
