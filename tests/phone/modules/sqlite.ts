import initSqlite, { type Database, type PreparedStatement } from '@sqlite.org/sqlite-wasm'

type Values = Record<string, string | number | null | Uint8Array>

/** Gives each method that works at once, like "runSync", its twin that answers later, "runAsync". */
function addAsyncTwins({ prototype }: { prototype: object }) {
  for (const name of Object.getOwnPropertyNames(prototype)) {
    if (!name.endsWith('Sync')) continue
    Object.defineProperty(prototype, name.replace(/Sync$/, 'Async'), {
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
      if (sweeps && sqlite.capi.sqlite3_next_stmt(this.database.pointer!, 0)) {
        onCrash(`Native crash: closing ${this.path} frees statements twice`)
      }
    }

    execSync(sql: string) {
      this.database.exec(sql)
    }

    prepareSync(statement: NativeStatement, sql: string) {
      statement.prepared = this.database.prepare(sql)
    }
  }

  class NativeStatement {
    prepared!: PreparedStatement

    runSync(_database: NativeDatabase, values: Values, blobs: Values) {
      this.prepared.reset(true)
      for (const [index, value] of Object.entries({ ...values, ...blobs })) {
        this.prepared.bind(Number(index) + 1, value)
      }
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

  return {
    has: (path: string) => databases.has(path),
    defaultDatabaseDirectory: '/data/SQLite',
    bundledExtensions: {},
    NativeDatabase,
    NativeStatement,
    ensureDatabasePathExistsSync() {},
    async ensureDatabasePathExistsAsync() {},
    async deleteDatabaseAsync(path: string) {
      databases.delete(path)
    },
  }
}
