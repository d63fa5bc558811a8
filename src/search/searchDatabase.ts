import { captureException } from '#/platform/crashReporter'
import * as sqlite from '#/platform/sqlite'
import {
  DatabaseClosedError,
  DiskFullError,
  DiskImageMalformedError,
} from '#/platform/sqlite/errors'
import type { SqliteDatabase, SqliteRow, SqliteValue } from '#/platform/sqlite/types'

export interface Statement {
  query: string
  params?: readonly SqliteValue[]
}

/**
 * A database that is only an index: a failed statement is reported and skipped, and a failed select
 * finds nothing. Of a corrupt file the caller hears, and of a write for which there is no room.
 */
export class MobileSqliteDatabase {
  private openConnection: SqliteDatabase | undefined

  constructor(readonly filename: string) {}

  get connection(): SqliteDatabase {
    if (!this.openConnection) {
      throw new DatabaseClosedError('no connection')
    }
    return this.openConnection
  }

  async init(): Promise<void> {
    this.openConnection ??= await sqlite.openDatabase(this.file)
  }

  exists(): Promise<boolean> {
    return sqlite.databaseExists(this.file)
  }

  async select<Row = SqliteRow>(query: string, params?: readonly SqliteValue[]): Promise<Row[]> {
    const { connection } = this
    try {
      return await connection.all<Row>(query, params)
    } catch (error) {
      reportFailure(error, query)
      return []
    }
  }

  execute(query: string, params?: readonly SqliteValue[]): Promise<void> {
    return this.executeTogether([{ query, params }])
  }

  /** All of the statements take effect, or none. */
  async executeTogether(statements: Statement[]): Promise<void> {
    const { connection } = this
    let current = 'BEGIN;'
    try {
      await connection.run(current)
      for (const { query, params } of statements) {
        current = query
        await connection.run(query, params)
      }
      current = 'COMMIT;'
      await connection.run(current)
    } catch (error) {
      // Fails when SQLite has rolled back by itself.
      await connection.run('ROLLBACK;').catch(() => {})
      if (error instanceof DiskFullError) {
        throw error
      }
      reportFailure(error, current)
    }
  }

  /** Works on a file that can't be opened too. */
  async delete(): Promise<void> {
    this.openConnection = undefined
    await sqlite.deleteDatabase(this.file)
  }

  async close(): Promise<void> {
    const { connection } = this
    this.openConnection = undefined
    await connection.close()
  }

  private get file(): string {
    return `${this.filename}.sqlite`
  }
}

export const createSqliteDatabase = (name: string): MobileSqliteDatabase =>
  new MobileSqliteDatabase(name)

/** The values of a statement are people's texts: a report never carries them. */
function reportFailure(error: unknown, query: string): void {
  if (error instanceof DiskImageMalformedError) {
    throw error
  }
  captureException(error, { query })
}
