import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm'
import { nodeDevice } from '#/platform/nodeDevice'
import { createSqliteClient } from './client'
import { createSqliteEngine } from './engine'

const KEY = Symbol.for('ombrel.sqlite3')
const holder = globalThis as unknown as { [KEY]?: ReturnType<typeof sqlite3InitModule> }

/** Outlives the modules like the databases do: one of them can't use the memory of another. */
holder[KEY] ??= sqlite3InitModule()

const engine = holder[KEY].then((sqlite3) => {
  const files = nodeDevice.databases as Map<string, Database>
  return createSqliteEngine({
    open(name) {
      const database = files.get(name) ?? new sqlite3.oo1.DB(':memory:')
      files.set(name, database)
      // What an earlier run of the app had not committed is gone, as in a file.
      if (!sqlite3.capi.sqlite3_get_autocommit(database)) database.exec('ROLLBACK')
      return database
    },
    // The memory stands for the disk: it keeps what was written when nobody has the file open.
    close: () => {},
    exists: (name) => files.has(name),
    delete(name) {
      files.get(name)?.close()
      files.delete(name)
    },
  })
})

export const { openDatabase, databaseExists, deleteDatabase } = createSqliteClient(
  async (requests) => (await engine)(requests),
)
