/*
 * Carries out SQLite requests on the files of a given folder and returns an answer for each, in
 * order. An open file has one connection, a count of its users and a store of prepared statements.
 * It is closed when the last user leaves, or at once when somebody deletes it. A failure becomes
 * the answer to its own request, so the rest of the batch still runs.
 */
import type { Database, PreparedStatement } from '@sqlite.org/sqlite-wasm'
import { DISK_FULL, makeClosedError } from './errors'
import type { SqliteAnswer, SqliteRequest } from './messages'
import type { SqliteRow, SqliteValue } from './types'

/** Where the database files are. */
export interface DatabaseFolder {
  open(name: string): Database
  close(name: string, database: Database): void
  exists(name: string): boolean
  delete(name: string): void
  /** Whether the last failure was for want of room, where SQLite itself can't tell. */
  hasRunFull?(): boolean
}

/**
 * For each open file, not for all together.
 */
const KEPT_STATEMENTS = 100

class OpenFile {
  users = 0
  private readonly statements = new Map<string, PreparedStatement>()

  constructor(readonly database: Database) {}

  run(sql: string, params: readonly SqliteValue[], withRows: boolean): SqliteRow[] | undefined {
    // Outside the `try`: SQL that can't be prepared leaves no statement to reset.
    const statement = this.prepare(sql)
    try {
      if (params.length > 0) statement.bind(params as SqliteValue[])
      if (!withRows) {
        // Rows that nobody asked for are passed over, but the statement must still run to its end.
        while (statement.step());
        return undefined
      }
      const rows: SqliteRow[] = []
      let columns: string[] | undefined
      while (statement.step()) {
        // Read once, with the first row; an empty result never needs the names.
        columns ??= statement.getColumnNames([])
        const row: SqliteRow = {}
        for (let index = 0; index < columns.length; index++) {
          // Of two columns with the same name, the later one wins.
          row[columns[index]!] = statement.get(index) as SqliteValue
        }
        rows.push(row)
      }
      return rows
    } finally {
      // Also frees the bound texts, which may be whole articles.
      statement.reset(true)
    }
  }

  forgetStatements() {
    for (const statement of this.statements.values()) statement.finalize()
    this.statements.clear()
  }

  private prepare(sql: string): PreparedStatement {
    let statement = this.statements.get(sql)
    if (statement) {
      // It is put back below, which moves it to the end as the one used last.
      this.statements.delete(sql)
    } else {
      statement = this.database.prepare(sql)
    }
    // A Map keeps the order of insertion, so the first entry is the one unused for longest.
    this.statements.set(sql, statement)
    // The 101st statement pushes out the first entry, never itself, as it stands at the end.
    if (this.statements.size > KEPT_STATEMENTS) {
      const [oldestSql, oldest] = this.statements.entries().next().value!
      this.statements.delete(oldestSql)
      oldest.finalize()
    }
    return statement
  }
}

/** Answers requests one after the other. All users of a file share one connection. */
export function createSqliteEngine(folder: DatabaseFolder) {
  const files = new Map<string, OpenFile>()

  function close(name: string, file: OpenFile) {
    files.delete(name)
    // Statements belong to their connection, so they are finalized before it is closed.
    file.forgetStatements()
    folder.close(name, file.database)
  }

  function handle(request: SqliteRequest): SqliteRow[] | boolean | undefined {
    const { name } = request
    let file = files.get(name)
    switch (request.do) {
      case 'open':
        if (!file) {
          file = new OpenFile(folder.open(name))
          // Reached only if the folder could open the file, so a failed open leaves nothing behind
          // and can be tried again.
          files.set(name, file)
        }
        file.users++
        return
      case 'close':
        // Two opens need two closes: the count goes from 2 to 1, and only at 0 is the file closed.
        // Closing a file that isn't open does nothing.
        if (file && --file.users === 0) close(name, file)
        return
      case 'delete':
        // However many users it has: their next statement gets the closed error, unless the name
        // has been opened again.
        if (file) close(name, file)
        if (folder.exists(name)) folder.delete(name)
        return
      case 'exists':
        return folder.exists(name)
      default:
        if (!file) throw makeClosedError(name)
        return file.run(request.sql, request.params, request.do === 'all')
    }
  }

  return (requests: SqliteRequest[]): SqliteAnswer[] =>
    requests.map((request) => {
      try {
        return { value: handle(request) }
      } catch (error) {
        // Only the words are handed on; the client picks the error class by them.
        const message = error instanceof Error ? error.message : String(error)
        // The folder is asked only after an I/O error; one without this check leaves the message
        // as it is.
        const isForWantOfRoom = message.includes('disk I/O error') && folder.hasRunFull?.()
        return { error: isForWantOfRoom ? DISK_FULL : message }
      }
    })
}
