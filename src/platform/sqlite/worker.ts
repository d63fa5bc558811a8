import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { createSqliteEngine } from './engine'
import type { SqliteRequest } from './messages'

/** Named by who starts the worker. */
const FOLDER = `.ombrel-${self.name}`
const MOST_FILES = 24
const RETRY_MS = 50
const RETRIES = 100

const whenLoaded = sqlite3InitModule()

async function openFolder() {
  const sqlite3 = await whenLoaded
  for (let attempt = 1; ; attempt++) {
    try {
      return await sqlite3.installOpfsSAHPoolVfs({
        name: `ombrel-${attempt}`,
        directory: FOLDER,
        initialCapacity: MOST_FILES,
      })
    } catch (error) {
      // Just after a reload the page before may still hold the files for a moment.
      if (attempt === RETRIES) throw error
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    }
  }
}

const openEngine = () =>
  openFolder().then((pool) =>
    createSqliteEngine({
      open(name) {
        const database = new pool.OpfsSAHPoolDb(`/${name}`)
        // One connection owns the file, so the write-ahead log needs no shared memory.
        database.exec(`PRAGMA locking_mode = exclusive;
        PRAGMA journal_mode = wal;
        PRAGMA synchronous = normal;
        PRAGMA cache_size = -64000`)
        return database
      },
      close: (_name, database) => database.close(),
      exists: (name) => pool.getFileNames().includes(`/${name}`),
      delete(name) {
        for (const suffix of ['', '-journal', '-wal']) pool.unlink(`/${name}${suffix}`)
      },
    }),
  )

/** The files are taken at the first message: until then another tab may be their owner. */
let engine: ReturnType<typeof openEngine> | undefined

self.onmessage = async ({ data }: MessageEvent<{ id: number; requests: SqliteRequest[] }>) => {
  try {
    engine ??= openEngine()
    self.postMessage({ id: data.id, answers: (await engine)(data.requests) })
  } catch (error) {
    self.postMessage({ id: data.id, error: (error as Error).message })
  }
}
