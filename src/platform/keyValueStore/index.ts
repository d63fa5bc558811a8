import { openDatabase } from '#/platform/sqlite'
import type { SqliteDatabase } from '#/platform/sqlite/types'
import type { EraseRemovedTexts, KeyValueFile, OpenKeyValueStore } from './types'

const FILES: KeyValueFile[] = ['key-values', 'contents']

const openings: Partial<Record<KeyValueFile, Promise<SqliteDatabase>>> = {}

async function open(file: KeyValueFile): Promise<SqliteDatabase> {
  const database = await openDatabase(file)
  await database.run(
    'CREATE TABLE IF NOT EXISTS entries (store TEXT, key TEXT, value TEXT, PRIMARY KEY (store, key))',
  )
  return database
}

function getDatabase(file: KeyValueFile): Promise<SqliteDatabase> {
  openings[file] ??= open(file).catch((error) => {
    delete openings[file]
    throw error
  })
  return openings[file]
}

export const keyValueStore: OpenKeyValueStore = (name, file = 'key-values') => {
  async function getMany(keys: readonly string[]): Promise<Record<string, string>> {
    const database = await getDatabase(file)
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
      const database = await getDatabase(file)
      await database.run('INSERT OR REPLACE INTO entries (store, key, value) VALUES (?, ?, ?)', [
        name,
        key,
        text,
      ])
    },
    async remove(...keys) {
      const database = await getDatabase(file)
      await database.run(
        'DELETE FROM entries WHERE store = ? AND key IN (SELECT value FROM json_each(?))',
        [name, JSON.stringify(keys)],
      )
    },
    async keys(prefix = '') {
      const database = await getDatabase(file)
      // A range, so that the index finds them. No text has the byte FF, so all lie below that.
      const rows = await database.all<{ key: string }>(
        "SELECT key FROM entries WHERE store = ? AND key >= ? AND key < ? || x'FF'",
        [name, prefix, prefix],
      )
      return rows.map(({ key }) => key)
    },
    async clear() {
      const database = await getDatabase(file)
      await database.run('DELETE FROM entries WHERE store = ?', [name])
    },
  }
}

export const eraseRemovedTexts: EraseRemovedTexts = async () => {
  for (const file of FILES) {
    const database = await getDatabase(file)
    await database.run('VACUUM')
    await database.all('PRAGMA wal_checkpoint(TRUNCATE)')
  }
}
