/*
 * Stores JSON values under string keys in one instance of the platform's key-value store. The
 * store answers synchronously, but the methods are async, so failures reach callers as rejections.
 * Writes go through `accountWork.run`, while reads and removals go straight to the store.
 */
import { accountWork } from '#/foundations/accountWork'
import { fastKeyValueStore } from '#/platform/fastKeyValueStore'
import type { FastKeyValueStore } from '#/platform/fastKeyValueStore/types'

/** JSON values in one named instance of the platform's fast key-value store. */
export class FastCacheInstance {
  private readonly store: FastKeyValueStore

  constructor(id?: string) {
    this.store = fastKeyValueStore(id)
  }

  /**
   * Takes nothing from the instance it is called on; the name becomes the id of another store.
   */
  createInstance({ name }: { name: string }): FastCacheInstance {
    return new FastCacheInstance(name)
  }

  async getItem<Value>(key: string): Promise<Value | null> {
    const text = this.store.get(key)
    // A missing key gives null; text that isn't valid JSON makes the call reject.
    return text ? JSON.parse(text) : null
  }

  async getItems<Value>(keys: string[]): Promise<Record<string, Value>> {
    const entries = keys.map((key) => [key, this.store.get(key)] as const)
    // Missing keys are left out of the record, not set to null.
    return Object.fromEntries(
      entries.flatMap(([key, text]) => (text ? [[key, JSON.parse(text)]] : [])),
    )
  }

  async keys(): Promise<string[]> {
    return this.store.keys()
  }

  async setItem<Value>(key: string, value: Value): Promise<Value> {
    await accountWork.run(async () => this.store.set(key, JSON.stringify(value)))
    return value
  }

  async removeItem(key: string): Promise<void> {
    this.store.remove(key)
  }

  async removeItems(keys: string[]): Promise<void> {
    for (const key of keys) {
      this.store.remove(key)
    }
  }

  async clear(): Promise<void> {
    this.store.clear()
  }
}

export const FastCache = new FastCacheInstance()
