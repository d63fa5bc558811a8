/**
 * Small texts that outlive the app and can be read without waiting. A device without room keeps them while the
 * app runs: the failure is reported, not thrown.
 */
export interface FastKeyValueStore {
  get(key: string): string | null
  has(key: string): boolean
  set(key: string, text: string): void
  remove(key: string): void
  keys(): string[]
  clear(): void
}

export interface FastKeyValueStores {
  /** Stores of different names share nothing; no name gives the default store. */
  fastKeyValueStore(name?: string): FastKeyValueStore
  /** Called once, before anything else of the app starts. */
  loadFastKeyValueStores(): Promise<void>
}
