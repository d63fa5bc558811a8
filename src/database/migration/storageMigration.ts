import type { RxDatabase } from 'rxdb'
import { Cache } from '#/database/cache'
import { getDatabaseName, removeAllDatabases, withDatabaseFile } from '#/database/databaseFile'
import type { CollectionName } from '#/database/schemas/defineSchema'
import { schema } from '#/database/schemas/defineSchema'
import type { StateSyncingKeyValuePair } from '#/database/schemas/stateSyncingKeyValuePairsSchema'
import type { StateSyncingUpdate } from '#/database/schemas/stateSyncingUpdatesSchema'
import { getTableName, quoteIdentifier } from '#/database/storage/tables'
import { setActiveSchemaMigration, tellOfLostChanges } from '#/database/upperRoomCalls'
import { insertRecords } from '#/database/writes/recordWrites'
import { makeLogger } from '#/foundations/logger'
import type { StateFetchMeta } from '#/foundations/stateTypes'
import { databaseExists, deleteDatabase } from '#/platform/sqlite'
import { DiskImageMalformedError } from '#/platform/sqlite/errors'
import { readIntactRows } from '#/platform/sqlite/readIntactRows'
import type { SqliteDatabase } from '#/platform/sqlite/types'

/**
 * Tables of another form can't be converted. What they hold is fetched from the server again,
 * except for the changes that are still on their way there: these wait in the cache while the
 * tables are dropped and made anew.
 */

const logger = makeLogger('storageMigration')

const createMigrationKey = (name: string) => `__migration__-${name}`
const migrationStartedKey = createMigrationKey('started')
const stateSyncingUpdatesKey = createMigrationKey('state_syncing_updates')
const lastFetchKey = createMigrationKey('last_fetch')
const damagedKey = createMigrationKey('damaged')

const RESCUED_COLLECTION = 'state_syncing_updates'
const KEY_VALUE_COLLECTION = 'state_syncing_key_value_pairs'
const STORAGE_TOKEN_ID = 'storage-token|storageToken'

/** By their names, the versions of the collections that the file holds. */
type StoredVersions = Partial<Record<string, number>>

const getVersion = (name: CollectionName): number => schema[name].schema.version

async function readForm(): Promise<{ versions: StoredVersions; isOfOlderPlatform: boolean }> {
  try {
    const rows = await withDatabaseFile((connection) =>
      connection.read((run) =>
        run<{ id: string; token: string | null }>({
          query: `SELECT id, CASE id WHEN ? THEN data END AS token
            FROM ${quoteIdentifier(getTableName('_rxdb_internal', 0))} WHERE deleted = 0;`,
          params: [STORAGE_TOKEN_ID],
          method: 'detectDatabaseStorageVersion',
        }),
      ),
    )
    const versions: StoredVersions = {}
    for (const { id } of rows) {
      const [, name, version] = /^collection\|(.+)-(\d+)$/.exec(id) ?? []
      if (name) {
        versions[name] = Number(version)
      }
    }
    return {
      versions,
      // The platform notes its version beside the data since the form of the tables that we use now.
      isOfOlderPlatform: rows.some(({ token }) => token && !JSON.parse(token).data?.rxdbVersion),
    }
  } catch {
    // A file without that table was never a database of ours: there is nothing to convert.
    return { versions: {}, isOfOlderPlatform: false }
  }
}

/** Also after a return to an earlier version of the app: it would open empty tables beside those of the later one. */
async function isOfOtherForm(): Promise<boolean> {
  const { versions, isOfOlderPlatform } = await readForm()
  const names = Object.keys(schema) as CollectionName[]
  return (
    isOfOlderPlatform ||
    names.some((name) => (versions[name] ?? getVersion(name)) !== getVersion(name))
  )
}

/** For a damaged file: the next start of the app makes it anew. */
export const replaceAtNextStart = () => Cache.setItem(damagedKey, 1)

export async function startStorageMigration(): Promise<void> {
  if (!(await databaseExists(getDatabaseName()))) {
    return
  }
  if (await Cache.getItem(damagedKey)) {
    await rescueUpdates()
    // Its tables might not even be dropped.
    await deleteDatabase(getDatabaseName())
  } else if (await isOfOtherForm()) {
    await rescueUpdatesAndDropTables()
  }
}

export async function rescueUpdatesAndDropTables(): Promise<void> {
  await rescueUpdates()
  await removeAllDatabases()
}

/** After an interruption it goes on where it was: what was rescued first is what counts. */
async function rescueUpdates(): Promise<void> {
  await setActiveSchemaMigration(true)
  if (!(await Cache.getItem(migrationStartedKey))) {
    logger.info('Rescuing unsent changes before the tables are made anew')
    await Cache.setItem(stateSyncingUpdatesKey, await readUpdatesFromFile())
    await Cache.setItem(lastFetchKey, await readLastFetchFromFile())
    await Cache.setItem(migrationStartedKey, 1)
  }
}

type ReadTable = (all: SqliteDatabase['all'], table: string) => Promise<{ data: string }[]>

/** The JSON text of a list. */
async function readFromFile(collectionName: CollectionName, read: ReadTable): Promise<string> {
  const { versions } = await readForm()
  const table = getTableName(collectionName, versions[collectionName] ?? getVersion(collectionName))
  const rows = await withDatabaseFile((connection) =>
    connection.read((run) =>
      read(
        (query, params) => run({ query, params, method: 'readDataFromStores' }),
        quoteIdentifier(table),
      ),
    ),
  )
  return `[${rows.map(({ data }) => data).join(',')}]`
}

const readUpdates: ReadTable = async (all, table) => {
  const rows = await all<{ data: string }>(`SELECT json(data) AS data FROM ${table};`)
  if (rows.some(({ data }) => data === null)) {
    throw new DiskImageMalformedError('A record is missing')
  }
  return rows
}

const readIntactUpdates: ReadTable = async (all, table) => {
  const rows = await readIntactRows<{ data: string; isIntact: 0 | 1 }>(all, {
    columns: 'data, json_valid(data) AS isIntact',
    table,
    key: 'id',
  })
  return rows.filter(({ isIntact }) => isIntact)
}

/** Of a damaged file as many as can still be read. */
async function readUpdatesFromFile(): Promise<string> {
  try {
    return await readFromFile(RESCUED_COLLECTION, readUpdates)
  } catch (error) {
    if (!(error instanceof DiskImageMalformedError)) {
      throw error
    }
    const updates = await readFromFile(RESCUED_COLLECTION, readIntactUpdates).catch(() => '[]')
    await tellOfLostChanges()
    return updates
  }
}

/** The changes can do without it. */
const readLastFetchFromFile = (): Promise<string> =>
  readFromFile(KEY_VALUE_COLLECTION, (all, table) =>
    all(`SELECT json(data) AS data FROM ${table} WHERE id = 'stateFetchMeta';`),
  ).catch(() => '[]')

/** For a database that is closed or can't be opened: what was rescued from it, or else what its file holds. */
export async function findUnsentUpdates(): Promise<StateSyncingUpdate[]> {
  const rescued = await Cache.getItem<string>(stateSyncingUpdatesKey)
  if (!rescued && !(await databaseExists(getDatabaseName()))) {
    return []
  }
  const updates: (StateSyncingUpdate & { _deleted?: boolean })[] = JSON.parse(
    rescued ?? (await readUpdatesFromFile()),
  )
  return updates.filter(({ _deleted, sentToServer }) => !_deleted && sentToServer === 0)
}

/** When the library was last brought up to date to which they were made; null when that isn't known. */
export async function findLastFetch(): Promise<StateFetchMeta | null> {
  const rescued = await Cache.getItem<string>(lastFetchKey)
  const [row]: StateSyncingKeyValuePair[] = JSON.parse(rescued ?? (await readLastFetchFromFile()))
  return row?.value ? JSON.parse(row.value) : null
}

/** Puts the rescued changes back. Those that are there already, from an interrupted try, stay. */
export async function finishStorageMigration(instance: RxDatabase): Promise<void> {
  const keys = [migrationStartedKey, stateSyncingUpdatesKey, lastFetchKey, damagedKey]
  const saved = await Cache.getItems<unknown>(keys)
  if (!saved[migrationStartedKey]) {
    return
  }
  const putBack = (name: CollectionName, key: string) =>
    insertRecords(
      { rawCollection: instance.collections[name]! },
      JSON.parse(String(saved[key] ?? '[]')) ?? [],
    )
  await putBack(KEY_VALUE_COLLECTION, lastFetchKey)
  await putBack(RESCUED_COLLECTION, stateSyncingUpdatesKey)
  await Cache.removeItems(keys)
  logger.info('Unsent changes are back')
}
