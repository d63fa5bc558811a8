/*
 * Builds the native side of a SQLite module on top of the WebAssembly build. One map from path to
 * in-memory database lives as long as the module made here, so a path that is closed and opened
 * again still has its data. A statement object starts empty: `prepareSync` of a database fills it,
 * then `runSync` rewinds it, binds the values and takes the first step, and the other methods step
 * on from there. `storage` and `damage` let a test make writing fail or break a database.
 */
import initSqlite, { type Database, type PreparedStatement } from '@sqlite.org/sqlite-wasm'

type Values = Record<string, string | number | null | Uint8Array>

/** Gives each method that works at once, like "runSync", its twin that answers later, "runAsync". */
function addAsyncTwins({ prototype }: { prototype: object }) {
  // Methods of a class aren't enumerable, so `Object.keys` would find none. The names are listed
  // before the loop adds to the prototype, so no twin is visited itself.
  for (const name of Object.getOwnPropertyNames(prototype)) {
    if (!name.endsWith('Sync')) continue
    Object.defineProperty(prototype, name.replace(/Sync$/, 'Async'), {
      // Being async, the twin turns an error thrown by the method into a rejected promise.
      async value(this: Record<string, (...values: unknown[]) => unknown>, ...values: unknown[]) {
        return this[name]!(...values)
      },
    })
  }
}

/** The phone's SQLite, with databases in memory. */
export async function makeSqliteModule(onCrash: (reason: string) => void) {
  const sqlite = await initSqlite()
  const databases = new Map<string, Database>()
  const storage = { isFull: false }

  class NativeDatabase {
    private readonly database: Database

    constructor(
      private readonly path: string,
      private readonly options?: { finalizeUnusedStatementsBeforeClosing?: boolean },
    ) {
      this.database = databases.get(path) ?? new sqlite.oo1.DB(':memory:')
      databases.set(path, this.database)
    }

    initSync() {}

    /** Unless told not to, the library frees every statement, and the full-text index then its own again. */
    closeSync() {
      const sweeps = this.options?.finalizeUnusedStatementsBeforeClosing !== false
      // Given 0, SQLite answers with the connection's first statement that isn't finalized yet, or
      // a null pointer if there is none. The database itself stays open for the next one who asks
      // for its path.
      if (sweeps && sqlite.capi.sqlite3_next_stmt(this.database.pointer!, 0)) {
        onCrash(`Native crash: closing ${this.path} frees statements twice`)
      }
    }

    execSync(sql: string) {
      this.database.exec(sql)
    }

    prepareSync(statement: NativeStatement, sql: string) {
      statement.prepared = this.database.prepare(sql)
      statement.needsRoom = /^\s*(INSERT|UPDATE|DELETE)/i.test(sql)
    }
  }

  class NativeStatement {
    prepared!: PreparedStatement
    needsRoom = false

    runSync(_database: NativeDatabase, values: Values, blobs: Values) {
      if (storage.isFull && this.needsRoom) {
        throw new Error('Error code 13: database or disk is full')
      }
      // Rewinds a statement that has been stepped, which SQLite demands before new values are
      // bound, and clears the old ones: a parameter left out this time is NULL.
      this.prepared.reset(true)
      for (const [index, value] of Object.entries({ ...values, ...blobs })) {
        // The keys count from 0 but SQLite from 1, so key "0" is bound to parameter 1.
        this.prepared.bind(Number(index) + 1, value)
      }
      // This takes the first row already, so a `getAllSync` that follows gives the rows from the
      // second on.
      return { lastInsertRowId: 0, changes: 0, firstRowValues: this.stepSync() ?? [] }
    }

    stepSync() {
      return this.prepared.step() ? this.prepared.get([]) : null
    }

    getAllSync() {
      const rows = []
      while (this.prepared.step()) rows.push(this.prepared.get([]))
      return rows
    }

    getColumnNamesSync() {
      return this.prepared.columnCount ? this.prepared.getColumnNames([]) : []
    }

    resetSync() {
      this.prepared.reset()
    }

    finalizeSync() {
      this.prepared.finalize()
    }
  }

  addAsyncTwins(NativeDatabase)
  addAsyncTwins(NativeStatement)

  // Forgets the path only: a `NativeDatabase` already open keeps its data, while the next one
  // opened there starts empty.
  const deleteDatabaseSync = (path: string) => void databases.delete(path)
  return {
    storage,
    /** Overwrites the first page of the database. */
    damage(name: string) {
      const [path] = [...databases.keys()].filter((path) => path.endsWith(`/${name}`))
      databases
        .get(path!)!
        .exec('UPDATE sqlite_dbpage SET data = zeroblob(length(data)) WHERE pgno = 1')
    },
    has: (path: string) => databases.has(path),
    defaultDatabaseDirectory: '/data/SQLite',
    bundledExtensions: {},
    NativeDatabase,
    NativeStatement,
    ensureDatabasePathExistsSync() {},
    async ensureDatabasePathExistsAsync() {},
    deleteDatabaseSync,
    deleteDatabaseAsync: async (path: string) => deleteDatabaseSync(path),
  }
}
