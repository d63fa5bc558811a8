/*
 * Gathers the database calls of one turn into a batch, hands it to `send` and settles each
 * caller's promise with the answer at the same place in the list. An opened database is only a
 * name and a flag on this side; its file is the business of whoever answers the requests.
 */
import { makeClosedError, toSqliteError } from './errors'
import type { SqliteAnswer, SqliteRequest } from './messages'
import type { Sqlite, SqliteDatabase } from './types'

interface Waiting {
  resolve(value: unknown): void
  reject(error: Error): void
}

/**
 * The calls of one turn travel together: crossing to a worker costs more than most statements.
 * `send` answers requests in their order.
 */
export function createSqliteClient(
  send: (requests: SqliteRequest[]) => Promise<SqliteAnswer[]>,
): Sqlite {
  // Grows in step with `waiting`: the same index means the same call.
  let requests: SqliteRequest[] = []
  let waiting: Waiting[] = []

  async function flush() {
    // Both lists are replaced before the wait, so calls made meanwhile form a batch of their own.
    const sent = waiting
    const batch = requests
    requests = []
    waiting = []
    try {
      const answers = await send(batch)
      sent.forEach(({ resolve, reject }, index) => {
        const answer = answers[index]!
        if ('error' in answer) reject(toSqliteError(answer.error))
        else resolve(answer.value)
      })
    } catch (error) {
      // When the sending itself fails, the whole batch fails with that error.
      for (const { reject } of sent) reject(error as Error)
    }
  }

  function ask<T>(request: SqliteRequest): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      // Only the first request schedules the flush: three calls in one turn make one `send` of
      // three requests.
      if (requests.length === 0) queueMicrotask(flush)
      requests.push(request)
      waiting.push({ resolve: resolve as Waiting['resolve'], reject })
    })
  }

  return {
    async openDatabase(name): Promise<SqliteDatabase> {
      await ask({ do: 'open', name })
      let isOpen = true
      const checkOpen = () => {
        if (!isOpen) throw makeClosedError(name)
      }
      return {
        async all(sql, params = []) {
          checkOpen()
          return ask({ do: 'all', name, sql, params })
        },
        async run(sql, params = []) {
          checkOpen()
          await ask({ do: 'run', name, sql, params })
        },
        async close() {
          if (!isOpen) return
          // Set before the wait, so a second `close` sends nothing and this user is counted off
          // only once.
          isOpen = false
          await ask({ do: 'close', name })
        },
      }
    },
    databaseExists: (name) => ask({ do: 'exists', name }),
    deleteDatabase: (name) => ask({ do: 'delete', name }),
  }
}
