/*
 * Opens the app's RxDB database at most once at a time, rebuilds its tables when their stored form
 * no longer fits, and hands out wrapped collections. A call to initialize runs start, which opens
 * the collections, installs the middleware, moves older state in and only then resolves the
 * promise that callers share. Two fields carry the state: instance is set as soon as RxDB has
 * opened, while initialization resolves after the last step. Ordinary access to collections waits
 * for the second, the forced one needs just the first.
 */
import { addRxPlugin, createRxDatabase, type RxDatabase, type RxError } from 'rxdb'
import { RxDBCleanupPlugin } from 'rxdb/plugins/cleanup'
import { RxDBMigrationSchemaPlugin } from 'rxdb/plugins/migration-schema'
import { type DatabaseCollection, getDatabaseCollection } from '#/database/collection'
import {
  clearLocalDatabaseFile,
  getDatabaseName,
  removeAllDatabases,
} from '#/database/databaseFile'
import { databaseLogger } from '#/database/databaseLogger'
import { adoptCollection, type SchemaConflict } from '#/database/migration/compatibleSchemas'
import {
  migrateStateSyncingFromLegacyCache,
  migrateStateSyncingToNewPersistentStateBlob,
} from '#/database/migration/legacyStateSyncing'
import {
  finishStorageMigration,
  rescueUpdatesAndDropTables,
  startStorageMigration,
} from '#/database/migration/storageMigration'
import { type CollectionName, defineSchema } from '#/database/schemas/defineSchema'
import { addDevelopmentChecks } from '#/database/schemas/developmentChecks'
import type { StateSyncingKeyValuePair } from '#/database/schemas/stateSyncingKeyValuePairsSchema'
import type { StateSyncingUpdate } from '#/database/schemas/stateSyncingUpdatesSchema'
import { getDatabaseStorage } from '#/database/storage/sqliteStorage'
import { additionalMiddleware } from '#/database/tags/globalTagCounts'
import {
  type HandleStateUpdateSideEffects,
  handleStateUpdateSideEffects,
  setActiveSchemaMigration,
} from '#/database/upperRoomCalls'
import { addMiddleware, withMiddleware } from '#/database/writes/writeMiddleware'
import type { DatabaseUpdateOptions } from '#/database/writes/writeSideEffects'
import { AccountGoneError, accountWork } from '#/foundations/accountWork'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import type { Document, GlobalTag } from '#/foundations/documents/documentTypes'
import { DeferredPromise } from '#/foundations/errors'
import { addBreadcrumb } from '#/platform/crashReporter'
import { sha256 } from '#/platform/sha256'
import { DiskFullError } from '#/platform/sqlite/errors'

const CLEANUP_INTERVAL_MS = 5 * 60_000
/**
 * 31 days, or 2,678,400,000 ms. RxDB keeps a deleted record as a marked row, and the cleanup
 * purges it once the deletion is older than this.
 */
const DELETED_RECORDS_LIFETIME_MS = 31 * 24 * 60 * 60_000
const MIN_COLLECTION_AGE_MS = 2 * 60_000

/**
 * The one code for which adoptCollection gets a try at keeping the tables; the other outdated code
 * leads straight to the rebuild.
 */
const OTHER_SCHEMA_CODE = 'DB6'
/** A collection is stored under another schema, or the whole file in another form, than this version's. */
const OUTDATED_CODES = [OTHER_SCHEMA_CODE, 'DM5']

/**
 * Lets writes pass `{}`, where writes to documents must give the full options, such as an
 * eventName.
 */
type WithoutSideEffects = Partial<DatabaseUpdateOptions>

/**
 * The keys must equal the names under which the collections are registered, since the proxy looks
 * them up by property name.
 */
export interface DatabaseCollections {
  documents: DatabaseCollection<Document>
  global_tags: DatabaseCollection<GlobalTag, WithoutSideEffects>
  state_syncing_key_value_pairs: DatabaseCollection<StateSyncingKeyValuePair, WithoutSideEffects>
  state_syncing_updates: DatabaseCollection<StateSyncingUpdate, WithoutSideEffects>
}

/**
 * The handler is looked up at each call, so replacing it takes effect at once.
 * additionalMiddleware is read once per start.
 */
interface DatabaseOptions {
  handleStateUpdateSideEffects: HandleStateUpdateSideEffects
  /** Runs once the write middleware is in place. */
  additionalMiddleware?: (database: Database) => Promise<void>
}

interface InitializeOptions {
  /** Called when the library can't be made anew either; it restarts the app. */
  onSchemaConflictError?: () => Promise<unknown>
}

function setUpPlugins(): void {
  if (isDevOrTest) {
    addDevelopmentChecks()
  }
  addRxPlugin(RxDBCleanupPlugin)
  addRxPlugin(RxDBMigrationSchemaPlugin)
}

/** Whoever asks after a sign-out has only come too late. */
const makeAccessError = (message: string): Error =>
  accountWork.hasEnded ? new AccountGoneError() : new Error(message)

/** Releases take the server's records as they are. */
async function makeStorage() {
  const storage = getDatabaseStorage()
  // The middleware is the outer layer around the validation, which is imported only in development
  // and tests.
  return withMiddleware(
    isDevOrTest
      ? (await import('#/database/schemas/validatedStorage')).withValidation(storage)
      : storage,
  )
}

export class Database {
  /**
   * Not null doesn't mean ready: it is set before the collections are defined and the migrations
   * have run.
   */
  instance: RxDatabase | null = null
  private initialization: DeferredPromise<RxDatabase> | null = null

  constructor(private readonly options: DatabaseOptions) {
    setUpPlugins()
  }

  /** Usable once the database is initialised. */
  readonly collections = this.makeCollectionAccess(false)
  /** Usable as soon as the collections exist, for what runs while the database is initialised. */
  readonly collections__force = this.makeCollectionAccess(true)

  /** The first caller starts it, all get its outcome; a failure stays until the app restarts. */
  initialize({ onSchemaConflictError }: InitializeOptions = {}): Promise<RxDatabase> {
    if (!this.initialization) {
      const initialization = new DeferredPromise<RxDatabase>()
      // Stored before start is called, so a second call in the same tick finds it and gets the
      // same promise. The onSchemaConflictError of such a later caller is ignored.
      this.initialization = initialization
      addBreadcrumb({ type: 'debug', message: 'db initialize' })
      this.start(onSchemaConflictError).then(initialization.resolve, (error) => {
        databaseLogger.error('Initialising the database failed', { error: String(error) })
        initialization.reject(error)
      })
    }
    return this.initialization
  }

  isInitialized(): boolean {
    return this.initialization?.status === 'resolved'
  }

  getInstance(): RxDatabase {
    if (!this.instance) {
      throw makeAccessError('Database not initialized')
    }
    return this.instance
  }

  /**
   * Steps in here must not use `collections` or await initialize: the first throws while the
   * promise is pending, the second would wait for itself.
   */
  private async start(onSchemaConflictError?: () => Promise<unknown>): Promise<RxDatabase> {
    await step('start the migration of older files', startStorageMigration)
    const instance = await this.openCollections(onSchemaConflictError)
    await step('install the middleware', () =>
      addMiddleware(this, this.options.additionalMiddleware),
    )
    try {
      // A failure here is only logged and the start goes on, whereas an error in the steps around
      // it rejects initialize.
      await migrateStateSyncingFromLegacyCache({ instance })
    } catch (error) {
      databaseLogger.warn('The legacy cache stays until the next start', { error: String(error) })
    }
    await step('migrate the cached state', () => migrateStateSyncingToNewPersistentStateBlob(this))
    await step('finish the migration of older files', () => finishStorageMigration(instance))
    // Runs at every successful start, so a listener hears false alone after a plain start, and
    // true then false after a rebuild.
    await setActiveSchemaMigration(false)
    return instance
  }

  /** Tables that don't fit this version are made anew, with the changes that were still unsent. */
  private async openCollections(
    onSchemaConflictError?: () => Promise<unknown>,
  ): Promise<RxDatabase> {
    try {
      return await step('open the collections', () => this.createDatabase())
    } catch (error) {
      // Errors from elsewhere carry no code, fall back to the empty string and are thrown on
      // unchanged.
      const { code = '', parameters } = error as Partial<RxError>
      if (!OUTDATED_CODES.includes(code)) {
        throw error
      }
      try {
        // The failed attempt may have left an open instance, which has to go before its tables are
        // changed or the same name is opened again.
        await this.closeInstance()
        if (code === OTHER_SCHEMA_CODE && (await adoptCollection(parameters as SchemaConflict))) {
          // Reopening may meet a further collection with the same conflict, which the nested call
          // then handles in the same way.
          return await this.openCollections(onSchemaConflictError)
        }
        // Documents come back empty, but unsent updates, say u1 and u2, are in their table again
        // by the time initialize resolves.
        await step('rescue unsent changes', rescueUpdatesAndDropTables)
        return await step('make the collections anew', () => this.createDatabase())
      } catch (secondError) {
        // For want of room nothing is cleared: the next start goes on from here.
        if (!onSchemaConflictError || secondError instanceof DiskFullError) {
          throw secondError
        }
        await onSchemaConflictError()
        // Never settles, so initialize stays pending and no later step runs on a missing database
        // while the app restarts. If the handler itself rejects, that error becomes the outcome.
        return new Promise<never>(() => {})
      }
    }
  }

  private async createDatabase(): Promise<RxDatabase> {
    const instance = await createRxDatabase({
      name: getDatabaseName(),
      storage: await makeStorage(),
      // The phone's engine lacks the platform's own way. Only schemas are hashed, and they are texts.
      hashFunction: (input) => sha256(input as string),
      allowSlowCount: true,
      multiInstance: false,
      cleanupPolicy: {
        runEach: CLEANUP_INTERVAL_MS,
        minimumDeletedTime: DELETED_RECORDS_LIFETIME_MS,
        minimumCollectionAge: MIN_COLLECTION_AGE_MS,
        awaitReplicationsInSync: true,
        waitForLeadership: true,
      },
    })
    // Set before defineSchema, so that closeInstance can reach the instance when a schema conflict
    // is thrown there.
    this.instance = instance
    await defineSchema(instance)
    return instance
  }

  private makeCollectionAccess(isAllowedEarly: boolean): DatabaseCollections {
    // Keyed by the raw collection, so repeated access gives the same wrapper, and a reopened
    // database gets new ones through the same proxy.
    const wrappers = new WeakMap<object, object>()
    return new Proxy({} as DatabaseCollections, {
      get: (_target, name) => {
        // Symbols are looked up by the runtime, as when printing. `then` is a string, however, so
        // returning this proxy from an async function rejects.
        if (typeof name !== 'string') {
          return undefined
        }
        if (!isAllowedEarly && !this.isInitialized()) {
          throw makeAccessError('database is not initialized (yet?)')
        }
        const rawCollection = this.getInstance().collections[name as CollectionName]
        if (!rawCollection) {
          throw new Error(`The collection ${name} does not exist`)
        }
        if (!wrappers.has(rawCollection)) {
          wrappers.set(
            rawCollection,
            getDatabaseCollection(rawCollection, (options) =>
              this.options.handleStateUpdateSideEffects(options),
            ),
          )
        }
        return wrappers.get(rawCollection)
      },
    })
  }

  /** Removes all records and the file itself. */
  async clear(): Promise<void> {
    // Lets a running start finish first. Without one this is null and passes at once; after a
    // failed one it throws and nothing is removed.
    await this.initialization
    await this.destroyInstance()
    await this.clearUninitializedDb()
    await clearLocalDatabaseFile()
  }

  /** For a database that can't be opened any more. */
  clearUninitializedDb(): Promise<void> {
    return removeAllDatabases()
  }

  async destroyInstance(): Promise<void> {
    if (this.instance) {
      // Reset before closing, so `collections` refuses access at once and the next initialize
      // starts afresh.
      this.initialization = null
      await this.closeInstance()
    }
  }

  private async closeInstance(): Promise<void> {
    const { instance } = this
    // Nobody may reach an instance that is closing.
    this.instance = null
    try {
      await instance?.close()
    } catch (error) {
      // Not thrown on, so a rebuild or clear continues even if closing fails.
      databaseLogger.error('Closing the database failed', { error: String(error) })
    }
  }

  /** For other clients. */
  assignOptions(options: Partial<DatabaseOptions>): void {
    Object.assign(this.options, options)
  }
}

async function step<T>(name: string, run: () => Promise<T>): Promise<T> {
  try {
    return await run()
  } catch (error) {
    addBreadcrumb({ type: 'debug', message: `db initialize - failed to ${name}` })
    // The same error object goes on, because openCollections reads its code and parameters.
    throw error
  }
}

export const database = new Database({ handleStateUpdateSideEffects, additionalMiddleware })
