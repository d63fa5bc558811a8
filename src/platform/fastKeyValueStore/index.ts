import { SQLiteStorage } from 'expo-sqlite/kv-store'
import type { FastKeyValueStore, FastKeyValueStores } from './types'

const stores = new Map<string, FastKeyValueStore>()

function open(name: string): FastKeyValueStore {
  const storage = new SQLiteStorage(`fast-${encodeURIComponent(name)}`)
  return {
    get: (key) => storage.getItemSync(key),
    has: (key) => storage.getItemSync(key) !== null,
    set: (key, text) => storage.setItemSync(key, text),
    remove: (key) => {
      storage.removeItemSync(key)
    },
    keys: () => storage.getAllKeysSync(),
    clear: () => {
      storage.clearSync()
    },
  }
}

export const fastKeyValueStore: FastKeyValueStores['fastKeyValueStore'] = (name = 'default') => {
  const store = stores.get(name) ?? open(name)
  stores.set(name, store)
  return store
}

/** The device reads them without waiting: there is nothing to load. */
export const loadFastKeyValueStores: FastKeyValueStores['loadFastKeyValueStores'] = async () => {}
