/*
 * Offers SQLite to RxDB as a storage. Each collection becomes an instance on the connection of its
 * database's name, so collections of one database share one file, and gets its statistics looked
 * after once it is open.
 */
import {
  ensureRxStorageInstanceParamsAreCorrect,
  RXDB_VERSION,
  type RxStorage,
  type RxStorageInstanceCreationParams,
} from 'rxdb'
import { openConnection, type StatementObserver } from '#/database/storage/connection'
import { keepStatisticsFresh } from '#/database/storage/documentStatistics'
import { observeStatements } from '#/database/storage/statementObserver'
import { SQLiteStorageInstance, type StorageInternals } from '#/database/storage/storageInstance'
import * as platformSqlite from '#/platform/sqlite'
import type { Sqlite } from '#/platform/sqlite/types'

export interface SQLiteStorageSettings {
  sqlite: Sqlite
  observe: StatementObserver
}

/** Keeps the document database's collections in one SQLite file. */
export class SQLiteStorage implements RxStorage<StorageInternals, object> {
  readonly name = 'sqlite'
  readonly rxdbVersion = RXDB_VERSION

  constructor(private readonly settings: SQLiteStorageSettings) {}

  async createStorageInstance<T>(
    params: RxStorageInstanceCreationParams<T, object>,
  ): Promise<SQLiteStorageInstance> {
    // Runs before `openConnection`, which counts a user of the file, so refused parameters leave
    // that count alone.
    ensureRxStorageInstanceParamsAreCorrect(params)
    const { sqlite, observe } = this.settings
    const instance = new SQLiteStorageInstance(
      params,
      openConnection(sqlite, params.databaseName, observe),
    )
    // If this fails, the method rejects before any timer for the statistics is set.
    await instance.internals.databasePromise
    keepStatisticsFresh(instance)
    return instance
  }
}

export const getDatabaseStorage = (): SQLiteStorage =>
  new SQLiteStorage({ sqlite: platformSqlite, observe: observeStatements })
