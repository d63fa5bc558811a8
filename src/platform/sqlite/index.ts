import { Paths } from 'expo-file-system'
import { deleteDatabaseAsync, openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'
import { makeClosedError, toSqliteError } from './errors'
import type { Sqlite, SqliteDatabase, SqliteValue } from './types'

const directory = Paths.document.uri

/** The sweep before closing also frees the statements that a full-text index owns: a native crash. */
const OPTIONS = { finalizeUnusedStatementsBeforeClosing: false }

interface OpenFile {
  users: Set<SQLiteDatabase>
  /** Settles when every statement asked for so far has run: the library would run them in any order. */
  queue: Promise<unknown>
}

const openFiles = new Map<string, OpenFile>()

function inTurn<T>(file: OpenFile, work: () => Promise<T>): Promise<T> {
  const result = file.queue.then(work).catch((error: Error) => {
    throw toSqliteError(error.message)
  })
  // Who asked for it hears of a failure; the next statement runs all the same.
  file.queue = result.catch(() => {})
  return result
}

export const openDatabase: Sqlite['openDatabase'] = async (name): Promise<SqliteDatabase> => {
  const database = await openDatabaseAsync(name, OPTIONS, directory)
  // As in the browser's form: safe when the app dies, and a write needn't wait for the disk.
  try {
    await database.execAsync(
      'PRAGMA journal_mode = wal; PRAGMA synchronous = normal; PRAGMA cache_size = -32000',
    )
  } catch (error) {
    // A damaged file could not be deleted while it is open.
    await database.closeAsync()
    throw toSqliteError((error as Error).message)
  }
  const file = openFiles.get(name) ?? { users: new Set(), queue: Promise.resolve() }
  openFiles.set(name, file)
  file.users.add(database)

  const run = async <T>(work: () => Promise<T>): Promise<T> => {
    if (!file.users.has(database)) throw makeClosedError(name)
    return inTurn(file, work)
  }
  return {
    all: (sql, params = []) => run(() => database.getAllAsync(sql, params as SqliteValue[])),
    run: (sql, params = []) =>
      run(async () => {
        await database.runAsync(sql, params as SqliteValue[])
      }),
    async close() {
      if (file.users.delete(database)) await inTurn(file, () => database.closeAsync())
    },
  }
}

export const databaseExists: Sqlite['databaseExists'] = async (name) =>
  Paths.info(directory, name).exists

export const deleteDatabase: Sqlite['deleteDatabase'] = async (name) => {
  const file = openFiles.get(name)
  if (file) {
    openFiles.delete(name)
    const users = [...file.users]
    file.users.clear()
    await Promise.all(users.map((database) => inTurn(file, () => database.closeAsync())))
  }
  if (await databaseExists(name)) {
    await deleteDatabaseAsync(name, directory)
  }
}
