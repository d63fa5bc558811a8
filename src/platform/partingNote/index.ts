/*
 * Keeps notes in the fast key-value store, which is fetched anew at each read or write.
 */
import { fastKeyValueStore } from '#/platform/fastKeyValueStore'
import type { PartingNotes } from './types'

export const partingNote: PartingNotes = (name) => ({
  read: () => fastKeyValueStore().get(name),
  write: (text) =>
    text === null ? fastKeyValueStore().remove(name) : fastKeyValueStore().set(name, text),
})
