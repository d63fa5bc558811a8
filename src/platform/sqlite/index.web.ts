import { createSqliteClient } from './client'
import { toSqliteError } from './errors'
import type { SqliteAnswer } from './messages'
import type { Sqlite } from './types'

interface WorkerAnswer {
  id: number
  answers?: SqliteAnswer[]
  error?: string
}

/** Each worker has a folder of its own: two can't share one. */
type WorkerName = 'databases' | 'search' | 'contents'

declare global {
  interface Window {
    /** Started by `public/index.html`. */
    earlyWorkers?: Partial<Record<WorkerName, Worker>>
    /** Ends the address of each program beside the bundle, and changes with them. */
    partsMark: string
  }
}

/** Answers each batch of requests in the worker of that name, which starts with the first one. */
function createClientOfWorker(name: WorkerName) {
  const waiting = new Map<number, (answer: WorkerAnswer) => void>()
  let worker: Worker | undefined
  let lastId = 0

  function startWorker(): Worker {
    const early = window.earlyWorkers?.[name]
    delete window.earlyWorkers?.[name]
    const started =
      early ?? new Worker(`/sqlite/worker.js${window.partsMark}`, { type: 'module', name })
    let hasStarted = false
    started.onmessage = ({ data }: MessageEvent<WorkerAnswer>) => {
      hasStarted = true
      waiting.get(data.id)?.(data)
      waiting.delete(data.id)
    }
    started.onerror = ({ message = 'its program did not load' }) => {
      if (!hasStarted) {
        // It will never answer; the next call starts another one.
        started.terminate()
        worker = undefined
      }
      for (const [id, answer] of waiting) {
        answer({ id, error: `The database could not be started: ${message}` })
      }
      waiting.clear()
    }
    return started
  }

  return createSqliteClient(
    (requests) =>
      new Promise((resolve, reject) => {
        worker ??= startWorker()
        const id = ++lastId
        waiting.set(id, ({ answers, error }) =>
          answers ? resolve(answers) : reject(toSqliteError(error ?? '')),
        )
        worker.postMessage({ id, requests })
      }),
  )
}

const databases = createClientOfWorker('databases')
const search = createClientOfWorker('search')
const contents = createClientOfWorker('contents')

/** These two work beside the library: a book being stored or indexed must hold up no list and no change. */
const getClient = (name: string): Sqlite =>
  name.startsWith('search') ? search : name === 'contents' ? contents : databases

export const openDatabase: Sqlite['openDatabase'] = (name) => getClient(name).openDatabase(name)
export const databaseExists: Sqlite['databaseExists'] = (name) =>
  getClient(name).databaseExists(name)
export const deleteDatabase: Sqlite['deleteDatabase'] = (name) =>
  getClient(name).deleteDatabase(name)
