import { getDocuments, iterateThroughDocumentsInBatches } from '#/documents/stateGetters'
import { delay } from '#/foundations/delay'
import { foregroundGate } from '#/foundations/portalGate'
import { captureException } from '#/platform/crashReporter'
import type { DocumentSearchEngine } from '#/search/documentSearchEngine'
import type { createSqliteDatabase, MobileSqliteDatabase } from '#/search/searchDatabase'
import type { SearchDocument } from '#/search/searchDocument'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'

const CacheKey = {
  /** 1 when the index is complete. */
  SchemaVersion: 'searchSchemaVersion',
  LastUpdateAt: 'lastSearchSchemaUpdateAt',
} as const

const OLD_SEARCH_DB_NAME = 'search2'
const PAUSE_PER_BATCH_MS = 50

/**
 * Fills an index that is not complete with the documents of the library. The first download is not
 * slowed down by it: the index follows when the library is there.
 */
export class SchemaMigrator {
  isMigratingContentFromOldSearchDB = false
  /** During the first download there is nothing to index yet. */
  isAwaitingLibrary = false

  private engineInUse: DocumentSearchEngine | undefined
  private oldDatabase: MobileSqliteDatabase | undefined
  /** A rebuild goes on while it is the latest one. */
  private latestRebuild = 0

  init(engine: DocumentSearchEngine, createDatabase: typeof createSqliteDatabase): void {
    this.engineInUse = engine
    this.oldDatabase = createDatabase(OLD_SEARCH_DB_NAME)
  }

  get engine(): DocumentSearchEngine {
    return this.engineInUse ?? failUninitialized()
  }

  get oldSearchDB(): MobileSqliteDatabase {
    return this.oldDatabase ?? failUninitialized()
  }

  async migrateSchema(): Promise<void> {
    const version = (await background.getCacheItem(CacheKey.SchemaVersion)) ?? 0
    if (version === 0) {
      await this._migrateToSearchSchemaVersion1()
    } else if (version === 1) {
      await this.renewOutdatedRows()
      void this.renewTitles().catch(captureException)
    } else {
      throw new Error(`Unknown search schema version: ${version}`)
    }
  }

  /** The texts that an earlier version of the app has extracted, by parsed document. */
  async maybeLoadContentFromOldSearchDB(
    documents: SearchDocument[],
  ): Promise<Record<string, string> | undefined> {
    const ids = documents
      .filter(({ html_content }) => !html_content)
      .map(({ parsed_doc_id }) => parsed_doc_id)
    if (!this.isMigratingContentFromOldSearchDB || ids.length === 0) {
      return undefined
    }
    try {
      const rows = await this.oldSearchDB.select<{ id: string; body: string }>(
        `SELECT id, body FROM search WHERE id IN (${ids.map(() => '?').join(', ')});`,
        ids,
      )
      return Object.fromEntries(rows.map(({ id, body }) => [id, body]))
    } catch {
      // A corrupt file has nothing to give.
      await this._destroyOldSearchDB()
    }
  }

  async resetMigrationState(): Promise<void> {
    await background.setCacheItem(CacheKey.LastUpdateAt, null)
    await background.setCacheItem(CacheKey.SchemaVersion, 0)
  }

  async clearContentStore(): Promise<void> {
    await background.clearAllDocumentContentStores()
  }

  stopRebuilding(): void {
    this.latestRebuild++
    globalState.setState({ isMigratingSearchDatabase: false })
  }

  private async _migrateToSearchSchemaVersion1(): Promise<void> {
    await this._enableContentImportFromOldSearchDBIfExists()
    this.isAwaitingLibrary = !globalState.getState().persistentStateLoaded
    if (!this.isAwaitingLibrary) {
      void this._rebuildSearchDBFromDatabase()
      return
    }
    // Whatever is in the file belongs to a library that is gone.
    await this.engine.deleteDatabase()
    await this.engine.prepareDatabase()
    foregroundGate.once(BackgroundPortalEvent.PersistentStateLoaded, () => {
      this.isAwaitingLibrary = false
      void this._rebuildSearchDBFromDatabase()
    })
  }

  private async _enableContentImportFromOldSearchDBIfExists(): Promise<void> {
    const { oldSearchDB } = this
    try {
      if (!(await oldSearchDB.exists())) {
        return
      }
      await oldSearchDB.init()
      const [row] = await oldSearchDB.select<{ oldDbContentCount: number }>(
        'SELECT count(*) AS oldDbContentCount FROM search;',
      )
      this.isMigratingContentFromOldSearchDB = Boolean(row?.oldDbContentCount)
      if (!this.isMigratingContentFromOldSearchDB) {
        await oldSearchDB.close()
      }
    } catch {
      // Without the old texts, the contents are indexed as they arrive.
    }
  }

  private async renewTitles(): Promise<void> {
    const ids = await this.engine.findDocumentsTitledByAddress()
    for (const document of await getDocuments(ids)) {
      await this.engine.upsertDocuments([], [document])
    }
  }

  private async renewOutdatedRows(): Promise<void> {
    const ids = await this.engine.findOutdatedRows()
    if (ids.length > 0) {
      void this.rebuild(async (stopIfOutdated) => {
        // Earlier apps have indexed the summary that a text brought along, not the one that is shown.
        await iterateThroughDocumentsInBatches(
          { generated_summary: { $exists: true } },
          (batch) => {
            stopIfOutdated()
            return this.engine.upsertDocuments([], batch)
          },
        )
        for (const id of ids) {
          stopIfOutdated()
          await this.engine.renewRow(id)
        }
      })
    }
  }

  /** Goes on where an earlier run was broken off: what is in the index stays, with its text. */
  private _rebuildSearchDBFromDatabase(): Promise<void> {
    return this.rebuild(async (stopIfOutdated) => {
      await iterateThroughDocumentsInBatches(
        { 'localOnly.indexFields.triage_status_is_feed': false },
        async (batch) => {
          stopIfOutdated()
          await this.engine.upsertDocuments(batch)
          await delay(PAUSE_PER_BATCH_MS)
        },
      )
      stopIfOutdated()
      await this._completeMigrationToSchemaVersion1()
    })
  }

  private async rebuild(work: (stopIfOutdated: () => void) => Promise<void>): Promise<void> {
    const rebuild = ++this.latestRebuild
    const stopIfOutdated = () => {
      if (rebuild !== this.latestRebuild) {
        throw new RebuildStopped()
      }
    }
    globalState.setState({ isMigratingSearchDatabase: true })
    try {
      await work(stopIfOutdated)
    } catch (error) {
      // The next start goes on.
      if (!(error instanceof RebuildStopped)) {
        captureException(error)
      }
    } finally {
      if (rebuild === this.latestRebuild) {
        globalState.setState({ isMigratingSearchDatabase: false })
      }
    }
  }

  private async _completeMigrationToSchemaVersion1(): Promise<void> {
    if (this.isMigratingContentFromOldSearchDB) {
      await this._destroyOldSearchDB()
    }
    await background.setCacheItem(CacheKey.LastUpdateAt, Date.now())
    await background.setCacheItem(CacheKey.SchemaVersion, 1)
  }

  private async _destroyOldSearchDB(): Promise<void> {
    this.isMigratingContentFromOldSearchDB = false
    await this.oldSearchDB.delete()
  }
}

class RebuildStopped extends Error {}

function failUninitialized(): never {
  throw new Error('SchemaMigrator not initialized')
}
