import { openDatabase } from '#/platform/sqlite'
import type { SqliteDatabase } from '#/platform/sqlite/types'
import type { EraseRemovedTexts, OpenKeyValueStore } from './types'

const FILE = 'key-values'

let opening: Promise<SqliteDatabase> | undefined

async function open(): Promise<SqliteDatabase> {
  const database = await openDatabase(FILE)
  await database.run(
    'CREATE TABLE IF NOT EXISTS entries (store TEXT, key TEXT, value TEXT, PRIMARY KEY (store, key))',
  )
  return database
}

function getDatabase(): Promise<SqliteDatabase> {
  opening ??= open().catch((error) => {
    opening = undefined
    throw error
  })
  return opening
}

export const keyValueStore: OpenKeyValueStore = (name) => {
  async function getMany(keys: readonly string[]): Promise<Record<string, string>> {
    const database = await getDatabase()
    const rows = await database.all<{ key: string; value: string }>(
      'SELECT key, value FROM entries WHERE store = ? AND key IN (SELECT value FROM json_each(?))',
      [name, JSON.stringify(keys)],
    )
    return Object.fromEntries(rows.map(({ key, value }) => [key, value]))
  }

  return {
    getMany,
    get: async (key) => (await getMany([key]))[key] ?? null,
    async set(key, text) {
      const database = await getDatabase()
      await database.run('INSERT OR REPLACE INTO entries (store, key, value) VALUES (?, ?, ?)', [
        name,
        key,
        text,
      ])
    },
    async remove(...keys) {
      const database = await getDatabase()
      await database.run(
        'DELETE FROM entries WHERE store = ? AND key IN (SELECT value FROM json_each(?))',
        [name, JSON.stringify(keys)],
      )
    },
    async keys(prefix = '') {
      const database = await getDatabase()
      // A range, so that the index finds them. No text has the byte FF, so all lie below that.
      const rows = await database.all<{ key: string }>(
        "SELECT key FROM entries WHERE store = ? AND key >= ? AND key < ? || x'FF'",
        [name, prefix, prefix],
      )
      return rows.map(({ key }) => key)
    },
    async clear() {
      const database = await getDatabase()
      await database.run('DELETE FROM entries WHERE store = ?', [name])
    },
  }
}

export const eraseRemovedTexts: EraseRemovedTexts = async () => {
  const database = await getDatabase()
  await database.run('VACUUM')
  await database.all('PRAGMA wal_checkpoint(TRUNCATE)')
}
