/*
 * Keeps values as JSON text in a key-value store, where instances of one file are told apart by a
 * key prefix alone. Each call puts the prefix before the key on its way in, and keys that come
 * back lose it again. The exported object joins a manager for the default file with one for the
 * file of contents.
 */
import { accountWork } from '#/foundations/accountWork'
import { keyValueStore } from '#/platform/keyValueStore'
import type { KeyValueFile, KeyValueStore } from '#/platform/keyValueStore/types'

const KEYS_PER_REMOVAL = 200

interface CacheOptions {
  name?: string
  file?: KeyValueFile
}

/** JSON values that outlive a restart but don't belong into the document database. */
export class CacheManager {
  private readonly keyPrefix: string
  private readonly store: KeyValueStore

  constructor({ name, file }: CacheOptions = {}) {
    this.store = keyValueStore('cache', file)
    // Changing this form would orphan what is stored: 'a' of the instance 'stateSyncing' lies
    // under 'stateSyncing__instance__a'.
    this.keyPrefix = name ? `${name}__instance__` : ''
  }

  /** Without a name the cache holds the keys of all instances of its file, and clears them all. */
  async clear(): Promise<void> {
    const keys = await this.keys()
    // The keys are listed once beforehand, so removing a batch doesn't shift the next one.
    for (let start = 0; start < keys.length; start += KEYS_PER_REMOVAL) {
      await this.removeItems(keys.slice(start, start + KEYS_PER_REMOVAL))
    }
  }

  async getItem<T>(key: string): Promise<T | null> {
    const text = await this.store.get(this.keyPrefix + key)
    // Stored 0, false and '' survive this check, since their JSON texts '0', 'false' and '""'
    // aren't empty.
    return text ? JSON.parse(text) : null
  }

  /** Missing keys are left out. */
  async getItems<T>(keys: readonly string[]): Promise<Record<string, T>> {
    const texts = await this.store.getMany(keys.map((key) => this.keyPrefix + key))
    return Object.fromEntries(
      Object.entries(texts).map(([key, text]) => [
        key.slice(this.keyPrefix.length),
        JSON.parse(text),
      ]),
    )
  }

  async keys(): Promise<string[]> {
    const keys = await this.store.keys(this.keyPrefix)
    return keys.map((key) => key.slice(this.keyPrefix.length))
  }

  async removeItem(key: string): Promise<void> {
    await this.removeItems([key])
  }

  async removeItems(keys: readonly string[]): Promise<void> {
    if (keys.length > 0) {
      await this.store.remove(...keys.map((key) => this.keyPrefix + key))
    }
  }

  async setItem<T>(key: string, value: T): Promise<T> {
    await accountWork.run(() => this.store.set(this.keyPrefix + key, JSON.stringify(value)))
    return value
  }
}

const cache = new CacheManager()
const contents = new CacheManager({ file: 'contents' })

export const Cache = {
  clear: async () => void (await Promise.all([cache.clear(), contents.clear()])),
  /** Its keys are its own; the cache itself lists them with their prefix. */
  createInstance: (options?: CacheOptions) => new CacheManager(options),
  getItem: <T>(key: string) => cache.getItem<T>(key),
  getItems: <T>(keys: readonly string[]) => cache.getItems<T>(keys),
  // Lists both files, while the operations on items here reach the default file alone.
  keys: async () => [...(await cache.keys()), ...(await contents.keys())],
  removeItem: (key: string) => cache.removeItem(key),
  removeItems: (keys: readonly string[]) => cache.removeItems(keys),
  setItem: <T>(key: string, value: T) => cache.setItem(key, value),
}
