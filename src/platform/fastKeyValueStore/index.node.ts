/*
 * Keeps the texts in maps of `nodeDevice`, one for each store name, so stores of the same name
 * share them.
 */
import { nodeDevice } from '#/platform/nodeDevice'
import type { FastKeyValueStores } from './types'

export const loadFastKeyValueStores: FastKeyValueStores['loadFastKeyValueStores'] = async () => {}

export const fastKeyValueStore: FastKeyValueStores['fastKeyValueStore'] = (name = 'default') => {
  // Looked up on each call: a store holds no map itself, and goes on working if `nodeDevice` drops
  // it.
  const getTexts = () => {
    const texts = nodeDevice.texts.get(name) ?? new Map<string, string>()
    nodeDevice.texts.set(name, texts)
    return texts
  }
  return {
    get: (key) => getTexts().get(key) ?? null,
    has: (key) => getTexts().has(key),
    set: (key, text) => void getTexts().set(key, text),
    remove: (key) => void getTexts().delete(key),
    keys: () => [...getTexts().keys()],
    clear: () => getTexts().clear(),
  }
}
