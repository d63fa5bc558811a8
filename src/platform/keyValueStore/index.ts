/*
 * Keeps texts in SQLite files, in a table whose primary key joins the store's name and the key, so
 * that stores can share a file. The operations go through `use`, which opens a file when it is
 * first needed and shares that opening through `openings`. When SQLite finds the file malformed,
 * `use` has it replaced and runs the work a second time, so work given to it must bear being
 * repeated.
 */
import { captureException } from '#/platform/crashReporter'
import { deleteDatabase, openDatabase } from '#/platform/sqlite'
import { DiskImageMalformedError } from '#/platform/sqlite/errors'
import { readIntactRows } from '#/platform/sqlite/readIntactRows'
import type { SqliteDatabase, SqliteValue } from '#/platform/sqlite/types'
import type { EraseRemovedTexts, KeyValueFile, OpenKeyValueStore } from './types'

const FILES: KeyValueFile[] = ['key-values', 'contents']

/**
 * Holds promises rather than databases, so that calls made while a file is still opening wait for
 * the same opening instead of starting another.
 */
const openings: Partial<Record<KeyValueFile, Promise<SqliteDatabase>>> = {}

async function open(file: KeyValueFile): Promise<SqliteDatabase> {
  const database = await openDatabase(file)
  await database.run(
    'CREATE TABLE IF NOT EXISTS entries (store TEXT, key TEXT, value TEXT, PRIMARY KEY (store, key))',
  )
  return database
}

const insertEntry = (database: SqliteDatabase, entry: SqliteValue[]) =>
  database.run('INSERT OR REPLACE INTO entries (store, key, value) VALUES (?, ?, ?)', entry)

/** Makes a new file with what can still be read of the damaged one. Contents come again from the server. */
async function replace(file: KeyValueFile, damaged?: SqliteDatabase): Promise<SqliteDatabase> {
  // Rows must be read before the file is deleted below. When the opening itself failed there is no
  // database to read from, and the new file starts empty, as it does for "contents".
  const entries =
    damaged && file !== 'contents'
      ? await readIntactRows<Record<'store' | 'key' | 'value', string>>(damaged.all, {
          columns: 'store, key, value',
          table: 'entries',
          key: 'rowid',
        })
      : []
  await deleteDatabase(file)
  const database = await open(file)
  await Promise.all(
    entries.map(({ store, key, value }) => insertEntry(database, [store, key, value])),
  )
  return database
}

function startOpening(file: KeyValueFile, opening: Promise<SqliteDatabase>) {
  // A failed opening is forgotten, so the next call tries again, while those already waiting get
  // the error.
  openings[file] = opening.catch((error) => {
    delete openings[file]
    throw error
  })
  return openings[file]
}

/** Without these files the app doesn't start, so a damaged one is replaced, and the work done again. */
async function use<T>(
  file: KeyValueFile,
  work: (database: SqliteDatabase) => Promise<T>,
): Promise<T> {
  const opening = openings[file] ?? startOpening(file, open(file))
  let database: SqliteDatabase | undefined
  try {
    database = await opening
    return await work(database)
  } catch (error) {
    if (!(error instanceof DiskImageMalformedError)) {
      throw error
    }
    // Others may have met the same damage, and have the file replaced already.
    if (!openings[file] || openings[file] === opening) {
      // Reached only by the first to meet the damage: the opening it used is still the current
      // one, or has removed itself after failing. Later ones find a newer promise and skip to the
      // last line.
      captureException(error, { file })
      // Puts the new promise in place at once, without a wait in between, so that nobody else
      // starts a second replacement.
      void startOpening(file, replace(file, database))
    }
    // Not guarded again: if this run fails too, the caller gets the error.
    return work(await openings[file]!)
  }
}

export const keyValueStore: OpenKeyValueStore = (name, file = 'key-values') => {
  async function getMany(keys: readonly string[]): Promise<Record<string, string>> {
    // The keys travel as one JSON text that `json_each` unfolds into rows, so the statement stays
    // the same for one key or thousands and doesn't meet SQLite's limit on parameters.
    const rows = await use(file, ({ all }) =>
      all<{ key: string; value: string }>(
        'SELECT key, value FROM entries WHERE store = ? AND key IN (SELECT value FROM json_each(?))',
        [name, JSON.stringify(keys)],
      ),
    )
    return Object.fromEntries(rows.map(({ key, value }) => [key, value]))
  }

  return {
    getMany,
    get: async (key) => (await getMany([key]))[key] ?? null,
    set: (key, text) => use(file, (database) => insertEntry(database, [name, key, text])),
    remove: (...keys) =>
      use(file, ({ run }) =>
        run('DELETE FROM entries WHERE store = ? AND key IN (SELECT value FROM json_each(?))', [
          name,
          JSON.stringify(keys),
        ]),
      ),
    // The prefix is bound twice, as the lower end and, with the byte joined on, as the upper one.
    // "draft/" finds "draft/7" but not "drafts", and an empty prefix finds all keys of the store.
    async keys(prefix = '') {
      // A range, so that the index finds them. No text has the byte FF, so all lie below that.
      const rows = await use(file, ({ all }) =>
        all<{ key: string }>(
          "SELECT key FROM entries WHERE store = ? AND key >= ? AND key < ? || x'FF'",
          [name, prefix, prefix],
        ),
      )
      return rows.map(({ key }) => key)
    },
    clear: () => use(file, ({ run }) => run('DELETE FROM entries WHERE store = ?', [name])),
  }
}

export const eraseRemovedTexts: EraseRemovedTexts = async () => {
  for (const file of FILES) {
    await use(file, async ({ run, all }) => {
      // Deleted rows leave their bytes in free pages, and rebuilding the file drops those. The
      // order matters: with a write-ahead log the rebuilt pages go through the log, which the
      // checkpoint then moves into the file and cuts to nothing.
      await run('VACUUM')
      await all('PRAGMA wal_checkpoint(TRUNCATE)')
    })
  }
}
