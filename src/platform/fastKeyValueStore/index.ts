/*
 * Keeps each named store in an SQLite file of its own, read and written synchronously. Every
 * access to the table goes through `use`, which reports a failure instead of throwing. What the
 * file refuses stays in `unsaved`, which reads consult first, so the app still sees its latest
 * writes.
 */
import { deleteDatabaseSync, openDatabaseSync, type SQLiteDatabase } from 'expo-sqlite'
import { captureException } from '#/platform/crashReporter'
import { DiskImageMalformedError, toSqliteError } from '#/platform/sqlite/errors'
import type { FastKeyValueStore, FastKeyValueStores } from './types'

const stores = new Map<string, FastKeyValueStore>()

function openFile(fileName: string): SQLiteDatabase {
  const file = openDatabaseSync(fileName)
  try {
    file.execSync('CREATE TABLE IF NOT EXISTS storage (key TEXT PRIMARY KEY NOT NULL, value TEXT)')
  } catch (error) {
    // A damaged file could not be deleted while it is open.
    file.closeSync()
    throw error
  }
  return file
}

function open(name: string): FastKeyValueStore {
  const fileName = `fast-${encodeURIComponent(name)}`
  let file: SQLiteDatabase | undefined
  /** What the file did not take, such as for want of room. Null is a removal. */
  const unsaved = new Map<string, string | null>()

  // Opens the file on first need, and again after `deleteFile`. Undefined means that the work
  // failed; a damaged file is then deleted, so the next use can begin with a new one.
  function use<T>(work: (file: SQLiteDatabase) => T): T | undefined {
    try {
      file ??= openFile(fileName)
      return work(file)
    } catch (error) {
      const failure = toSqliteError((error as Error).message)
      captureException(failure, { fileName })
      if (failure instanceof DiskImageMalformedError) deleteFile()
    }
  }

  function deleteFile() {
    try {
      file?.closeSync()
      file = undefined
      deleteDatabaseSync(fileName)
    } catch (error) {
      captureException(error, { fileName })
    }
  }

  function write(key: string, text: string | null) {
    // Noted first and struck out after the file took it, so a failure in between leaves the text
    // readable.
    unsaved.set(key, text)
    use((file) => {
      if (text === null) {
        file.runSync('DELETE FROM storage WHERE key = ?', key)
      } else {
        file.runSync('INSERT OR REPLACE INTO storage (key, value) VALUES (?, ?)', key, text)
      }
      unsaved.delete(key)
    })
  }

  function get(key: string): string | null {
    const text = unsaved.get(key)
    // Null is a removal still to be made and counts as an answer; asking the file would bring the
    // old text back.
    if (text !== undefined) return text
    const row = use((file) =>
      file.getFirstSync<{ value: string }>('SELECT value FROM storage WHERE key = ?', key),
    )
    return row?.value ?? null
  }

  return {
    get,
    has: (key) => get(key) !== null,
    set: write,
    remove: (key) => write(key, null),
    keys() {
      const rows = use((file) => file.getAllSync<{ key: string }>('SELECT key FROM storage')) ?? []
      const keys = new Set([...rows.map(({ key }) => key), ...unsaved.keys()])
      // If the file holds a and b, and `unsaved` has b as null and c as text, the result is a and
      // c.
      return [...keys].filter((key) => unsaved.get(key) !== null)
    },
    clear() {
      unsaved.clear()
      // Without room no row can be removed, but the file can.
      if (!use((file) => file.runSync('DELETE FROM storage'))) deleteFile()
    },
  }
}

export const fastKeyValueStore: FastKeyValueStores['fastKeyValueStore'] = (name = 'default') => {
  // One object per name, as two would each have their own `unsaved` and not see each other's
  // texts.
  const store = stores.get(name) ?? open(name)
  stores.set(name, store)
  return store
}

/** The device reads them without waiting: there is nothing to load. */
export const loadFastKeyValueStores: FastKeyValueStores['loadFastKeyValueStores'] = async () => {}
