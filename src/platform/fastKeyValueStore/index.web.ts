import { captureException } from '#/platform/crashReporter'
import { keyValueStore } from '#/platform/keyValueStore'
import type { FastKeyValueStores } from './types'

/**
 * A browser's own synchronous store holds 5 MB, less than the list of a large library's chapters
 * takes. So the texts are kept in memory, and written to the database behind each change.
 */
const disk = keyValueStore('fast')
const stores = new Map<string, Map<string, string>>()

const toDiskKey = (name: string, key: string) => JSON.stringify([name, key])

function getTexts(name: string): Map<string, string> {
  let texts = stores.get(name)
  if (!texts) {
    texts = new Map()
    stores.set(name, texts)
  }
  return texts
}

export const loadFastKeyValueStores: FastKeyValueStores['loadFastKeyValueStores'] = async () => {
  const entries = await disk.getMany(await disk.keys())
  for (const [diskKey, text] of Object.entries(entries)) {
    const [name, key] = JSON.parse(diskKey) as [string, string]
    getTexts(name).set(key, text)
  }
}

export const fastKeyValueStore: FastKeyValueStores['fastKeyValueStore'] = (name = 'default') => {
  const texts = getTexts(name)
  return {
    get: (key) => texts.get(key) ?? null,
    has: (key) => texts.has(key),
    set(key, text) {
      texts.set(key, text)
      disk.set(toDiskKey(name, key), text).catch(captureException)
    },
    remove(key) {
      texts.delete(key)
      disk.remove(toDiskKey(name, key)).catch(captureException)
    },
    keys: () => [...texts.keys()],
    clear() {
      disk.remove(...[...texts.keys()].map((key) => toDiskKey(name, key))).catch(captureException)
      texts.clear()
    },
  }
}
