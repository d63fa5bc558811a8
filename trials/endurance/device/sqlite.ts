/*
 * Joins the SQLite client and engine within one process, on files in the folder that `getFolder`
 * names. Batches of requests pass through one promise chain, wait their way in virtual time and
 * then reach the engine request by request.
 */
import { existsSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { createSqliteClient } from '#/platform/sqlite/client'
import { createSqliteEngine } from '#/platform/sqlite/engine'
import type { SqliteAnswer, SqliteRequest } from '#/platform/sqlite/messages'
import { virtualTime } from '../virtualTime'
import { getFolder } from './folder'
import { openOnFiles } from './plainFiles'
import { takeStep } from './steps'

/** The way to the worker and back. Whatever else is due may happen in between. */
const WAY_MS = 0.1

const sqlite3 = await sqlite3InitModule()
const vfs = openOnFiles(sqlite3, takeStep)
const getPath = (name: string) => join(getFolder(), name)

const engine = createSqliteEngine({
  open(name) {
    const database = new sqlite3.oo1.DB({ filename: getPath(name), flags: 'c', vfs })
    // Exclusive locking has to come before the journal mode, because the VFS offers no shared
    // memory for the log.
    database.exec(`PRAGMA locking_mode = exclusive;
      PRAGMA journal_mode = wal;
      PRAGMA synchronous = normal;
      PRAGMA temp_store = memory`)
    return database
  },
  close: (_name, database) => database.close(),
  exists: (name) => existsSync(getPath(name)),
  delete(name) {
    for (const suffix of ['', '-journal', '-wal']) {
      rmSync(getPath(name) + suffix, { force: true })
    }
  },
})

function answer(requests: SqliteRequest[]): SqliteAnswer[] {
  return requests.flatMap((request) => {
    // A step before each request lets the client end in the middle of a batch, with the earlier
    // requests carried out.
    takeStep()
    return engine([request])
  })
}

let lastAnswer: Promise<unknown> = Promise.resolve()

export const { openDatabase, databaseExists, deleteDatabase } = createSqliteClient((requests) => {
  const answers = lastAnswer.then(async () => {
    await virtualTime.wait(WAY_MS)
    return answer(requests)
  })
  // The next batch starts its wait only when this one is answered: three sent together are due
  // after about 0.1, 0.2 and 0.3 ms.
  lastAnswer = answers
  return answers
})
