import { createSqliteClient } from './client'
import type { SqliteAnswer } from './messages'

interface WorkerAnswer {
  id: number
  answers?: SqliteAnswer[]
  error?: string
}

const waiting = new Map<number, (answer: WorkerAnswer) => void>()
let worker: Worker | undefined
let lastId = 0

function startWorker(): Worker {
  const started = new Worker('/sqlite/worker.js', { type: 'module' })
  started.onmessage = ({ data }: MessageEvent<WorkerAnswer>) => {
    waiting.get(data.id)?.(data)
    waiting.delete(data.id)
  }
  started.onerror = (event) => {
    for (const [id, answer] of waiting) {
      answer({ id, error: `The database could not be started: ${event.message}` })
    }
    waiting.clear()
  }
  return started
}

export const { openDatabase, databaseExists, deleteDatabase } = createSqliteClient(
  (requests) =>
    new Promise((resolve, reject) => {
      worker ??= startWorker()
      const id = ++lastId
      waiting.set(id, ({ answers, error }) =>
        answers ? resolve(answers) : reject(new Error(error)),
      )
      worker.postMessage({ id, requests })
    }),
)
