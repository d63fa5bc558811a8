/** Texts that outlive the app, each under a key. Values may be large. */
export interface KeyValueStore {
  get(key: string): Promise<string | null>
  /** Only the keys that exist are in the answer. */
  getMany(keys: readonly string[]): Promise<Record<string, string>>
  set(key: string, text: string): Promise<void>
  remove(...keys: string[]): Promise<void>
  /** With a prefix, only those that begin with it are read. */
  keys(prefix?: string): Promise<string[]>
  clear(): Promise<void>
}

/** One text of "contents" can take seconds to write, and nothing else waits behind it there. */
export type KeyValueFile = 'key-values' | 'contents'

/** Stores of different names share nothing. */
export type OpenKeyValueStore = (name: string, file?: KeyValueFile) => KeyValueStore

/** Removed texts can be read in the file until this has run. */
export type EraseRemovedTexts = () => Promise<void>
