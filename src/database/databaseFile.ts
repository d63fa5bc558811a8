import { databaseLogger } from '#/database/databaseLogger'
import {
  type Connection,
  closeConnection,
  forgetConnection,
  openConnection,
} from '#/database/storage/connection'
import { observeStatements } from '#/database/storage/statementObserver'
import { quoteIdentifier } from '#/database/storage/tables'
import * as sqlite from '#/platform/sqlite'

/** Also the name of the file in the app's documents folder. */
export const getDatabaseName = (): string => 'sqlite'

/** Holds copies of the documents while indexes are tried out on them. */
export const TRIAL_DATABASE_NAME = 'indexTrial'

/** Works on the file beside the database itself, whether or not that is open. */
export async function withDatabaseFile<T>(use: (connection: Connection) => Promise<T>): Promise<T> {
  const connection = openConnection(sqlite, getDatabaseName(), observeStatements)
  try {
    return await use(await connection)
  } finally {
    await closeConnection(getDatabaseName(), connection)
  }
}

/** Drops every table; the file stays. */
export const removeAllDatabases = (): Promise<void> =>
  withDatabaseFile((connection) =>
    connection.transaction(async (run) => {
      const tables = await run<{ name: string }>({
        query:
          "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite~_%' ESCAPE '~';",
        method: 'removeAllDatabases',
      })
      for (const { name } of tables) {
        await run({
          query: `DROP TABLE IF EXISTS ${quoteIdentifier(name)};`,
          method: 'removeAllDatabases',
        })
      }
    }),
  )

export async function clearLocalDatabaseFile(): Promise<void> {
  forgetConnection(getDatabaseName())
  try {
    await sqlite.deleteDatabase(getDatabaseName())
    await sqlite.deleteDatabase(TRIAL_DATABASE_NAME)
  } catch (error) {
    // Its tables are dropped before, so a file that stays behind is empty.
    databaseLogger.warn('The file of the database could not be deleted', { error: String(error) })
  }
}
