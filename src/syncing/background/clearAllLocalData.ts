import { Cache } from '#/database/cache'
import { database } from '#/database/database'
import { clearLocalDatabaseFile, removeAllDatabases } from '#/database/databaseFile'
import { accountWork } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import { deletePdfFiles } from '#/foundations/documents/documentFiles'
import { makeLogger } from '#/foundations/logger'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { cacheDirectory, deleteFile, listDirectory } from '#/platform/files'
import { eraseRemovedTexts } from '#/platform/keyValueStore'
import { restartApp } from '#/platform/reload'
import { clearCache as clearChunks } from '#/syncing/background/chunks/documentChunkLoading'
import { findStateSyncer } from '#/syncing/background/currentSyncer'
import { contentStores } from '#/syncing/background/items/contentStores'
import { keepUnsentChanges } from '#/syncing/background/keepUnsentChanges'
import { forgetAccount } from '#/syncing/background/keptUpdates'
import { foreground } from '#/syncing/gates/foreground'

const logger = makeLogger('clearAllLocalData')

const MAX_WAIT_MS = 5000
const STEP_MS = 100

/** Removes everything that the app keeps on the device, and starts it anew. */
export async function clearAllLocalData(reload = true): Promise<void> {
  accountWork.end()
  await stopSyncing()
  await foreground.disableAllDatabaseHooks()
  // Its own timers would go on asking a file that is gone.
  await database.destroyInstance()
  // With the database closed, no change can come behind those that are kept.
  await keepUnsentChanges()
  const dropping = runAll([removeAllDatabases])
  const left = await runAll([
    Cache.clear,
    ...Object.values(contentStores).map((store) => () => store.clearCache()),
    clearChunks,
    deletePdfFiles,
    emptyCacheDirectory,
    foreground.searchDestroy,
  ])
  await dropping
  await clearLocalDatabaseFile()
  // On a full disk not even a removal finds room before the file has gone.
  await runAll(left)
  // Only now: if the app is ended on the way, the next sign-in finds that there is more to clear.
  if (!(await sessionIdStore.get())) {
    await runAll([forgetAccount])
  }
  await eraseRemovedTexts().catch((error) => {
    logger.error('Removed texts could not be erased', { error: String(error) })
  })
  if (reload) {
    await restartApp()
  }
}

/** Gives those that have failed. */
async function runAll(removals: (() => Promise<unknown>)[]): Promise<(() => Promise<unknown>)[]> {
  const results = await Promise.allSettled(removals.map((remove) => remove()))
  return removals.filter((_, index) => {
    const result = results[index]!
    if (result.status === 'rejected') {
      logger.error('A part of the local data could not be removed', {
        error: String(result.reason),
      })
    }
    return result.status === 'rejected'
  })
}

/** Copies of what was picked, shared or heard lie there. */
async function emptyCacheDirectory(): Promise<void> {
  const names = await listDirectory(cacheDirectory)
  await Promise.all(names.map((name) => deleteFile(cacheDirectory + name)))
}

async function stopSyncing(): Promise<void> {
  const stateSyncer = findStateSyncer()
  if (!stateSyncer) {
    return
  }
  stateSyncer.syncingStopped = true
  for (let waited = 0; !stateSyncer.safeToInterrupt() && waited < MAX_WAIT_MS; waited += STEP_MS) {
    await delay(STEP_MS)
  }
}
