import { ReadWriteLock } from '#/database/storage/readWriteLock'
import { delay } from '#/foundations/delay'
import type { Sqlite, SqliteDatabase, SqliteRow, SqliteValue } from '#/platform/sqlite/types'

export interface SqlStatement {
  query: string
  params?: readonly SqliteValue[]
  /** Who asks, for logs and reports. */
  method: string
}

export type RunStatement = <Row = SqliteRow>(statement: SqlStatement) => Promise<Row[]>

/** Stands around every statement: reports failures, measures, logs. */
export type StatementObserver = (statement: SqlStatement, run: RunStatement) => Promise<SqliteRow[]>

const MAX_BEGIN_ATTEMPTS = 5
const FIRST_RETRY_DELAY_MS = 10

/** One open database file, shared by all its collections. */
export class Connection {
  private readonly lock = new ReadWriteLock()
  private readonly run: RunStatement

  constructor(
    private readonly database: SqliteDatabase,
    observe: StatementObserver,
  ) {
    const runStatement: RunStatement = ({ query, params }) => database.all(query, params)
    this.run = (statement) => observe(statement, runStatement) as Promise<never>
  }

  /** Sees no transaction half done. `read` may run several statements; nothing changes between them. */
  read<T>(read: (run: RunStatement) => Promise<T>): Promise<T> {
    return this.lock.read(() => read(this.run))
  }

  /**
   * For what is whole by itself, such as a single statement. `announce` runs before anybody else gets
   * to read or write: listeners hear of a change before they can read what comes after it.
   */
  write<T>(write: (run: RunStatement) => Promise<T>, announce?: (result: T) => void): Promise<T> {
    return this.lock.write(async () => {
      const result = await write(this.run)
      announce?.(result)
      return result
    })
  }

  /** Like `write`, but all of it is stored or nothing. */
  transaction<T>(
    write: (run: RunStatement) => Promise<T>,
    announce?: (result: T) => void,
  ): Promise<T> {
    return this.write(async (run) => {
      await this.begin()
      try {
        const result = await write(run)
        await run({ query: 'COMMIT;', method: 'finishSqliteTransaction' })
        return result
      } catch (error) {
        await this.rollBack()
        throw error
      }
    }, announce)
  }

  close(): Promise<void> {
    return this.lock.write(() => this.database.close())
  }

  /** Another connection to the file, such as a migration's, may hold it for a moment. */
  private async begin(): Promise<void> {
    for (let attempt = 1; ; attempt++) {
      try {
        await this.run({ query: 'BEGIN;', method: 'openSqliteTransaction' })
        return
      } catch (error) {
        if (attempt === MAX_BEGIN_ATTEMPTS) {
          throw error
        }
        // A transaction that could be neither committed nor rolled back would block all that follow.
        await this.rollBack()
        await delay(FIRST_RETRY_DELAY_MS * 2 ** attempt)
      }
    }
  }

  private async rollBack(): Promise<void> {
    try {
      await this.database.run('ROLLBACK;')
    } catch {
      // SQLite rolls back by itself after some failures; then there is nothing left to do.
    }
  }
}

interface SharedConnection {
  connection: Promise<Connection>
  sqlite: Sqlite
  users: number
}

const connections = new Map<string, SharedConnection>()

/** Everybody who opens a file of the same name shares one connection, and closes it once. */
export function openConnection(
  sqlite: Sqlite,
  name: string,
  observe: StatementObserver,
): Promise<Connection> {
  const shared = connections.get(name)
  if (shared) {
    if (shared.sqlite !== sqlite) {
      throw new Error(`The database ${name} is already open through another SQLite binding`)
    }
    shared.users++
    return shared.connection
  }
  const connection = sqlite.openDatabase(name).then((database) => new Connection(database, observe))
  // Whoever uses the connection gets the failure; the next one who asks opens the file again.
  connection.catch(() => forgetConnection(name))
  connections.set(name, { connection, sqlite, users: 1 })
  return connection
}

export async function closeConnection(
  name: string,
  connection: Promise<Connection>,
): Promise<void> {
  const shared = connections.get(name)
  if (shared?.connection !== connection) {
    return
  }
  shared.users--
  if (shared.users === 0) {
    connections.delete(name)
    await (await connection).close()
  }
}

/** The file is about to be deleted, whoever still has it open. */
export const forgetConnection = (name: string): void => {
  connections.delete(name)
}
