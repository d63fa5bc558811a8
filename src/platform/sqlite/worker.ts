import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { createSqliteEngine } from './engine'
import { DISK_FULL } from './errors'
import type { SqliteRequest } from './messages'

/** Named by who starts the worker. */
const FOLDER = `.ombrel-${self.name}`
const MOST_FILES = 24
const RETRY_MS = 50
const RETRIES = 100

/** To SQLite, missing room is an I/O error like any other. What the browser says goes to this log only. */
let lastFailure: unknown
Object.assign(self, {
  sqlite3ApiConfig: {
    error(...parts: unknown[]) {
      lastFailure = parts.at(-1)
      console.error(...parts)
    },
  },
})
const isForWantOfRoom = (error: unknown) =>
  (error as Error | undefined)?.name === 'QuotaExceededError'

const whenLoaded = sqlite3InitModule()

/** What has failed under a name fails under it again. */
let attempts = 0

async function openFolder() {
  const sqlite3 = await whenLoaded
  for (const last = attempts + RETRIES; ; ) {
    try {
      const pool = await sqlite3.installOpfsSAHPoolVfs({
        name: `ombrel-${++attempts}`,
        directory: FOLDER,
      })
      try {
        // Also where the app ended while its files were being made.
        await pool.reserveMinimumCapacity(MOST_FILES)
      } catch (error) {
        pool.pauseVfs()
        throw error
      }
      return pool
    } catch (error) {
      if (isForWantOfRoom(error)) throw new Error(DISK_FULL)
      // Just after a reload the page before may still hold the files for a moment.
      if (attempts === last) throw error
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    }
  }
}

const openEngine = () =>
  openFolder().then((pool) =>
    createSqliteEngine({
      open(name) {
        const database = new pool.OpfsSAHPoolDb(`/${name}`)
        try {
          // One connection owns the file, so the write-ahead log needs no shared memory.
          database.exec(`PRAGMA locking_mode = exclusive;
          PRAGMA journal_mode = wal;
          PRAGMA synchronous = normal;
          PRAGMA cache_size = -64000`)
          return database
        } catch (error) {
          // It would keep the file locked for the next try.
          database.close()
          throw error
        }
      },
      close: (_name, database) => database.close(),
      exists: (name) => pool.getFileNames().includes(`/${name}`),
      delete(name) {
        for (const suffix of ['', '-journal', '-wal']) pool.unlink(`/${name}${suffix}`)
      },
      hasRunFull: () => isForWantOfRoom(lastFailure),
    }),
  )

/** The files are taken at the first message: until then another tab may be their owner. */
let engine: ReturnType<typeof openEngine> | undefined

self.onmessage = async ({ data }: MessageEvent<{ id: number; requests: SqliteRequest[] }>) => {
  try {
    engine ??= openEngine().catch((error) => {
      // The next message tries again: there may be room by then.
      engine = undefined
      throw error
    })
    self.postMessage({ id: data.id, answers: (await engine)(data.requests) })
  } catch (error) {
    self.postMessage({ id: data.id, error: (error as Error).message })
  }
}
