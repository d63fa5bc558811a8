/*
 * Keeps notes in the fast key-value store, which is fetched once for each note made.
 */
import { fastKeyValueStore } from '#/platform/fastKeyValueStore'
import type { PartingNotes } from './types'

export const partingNote: PartingNotes = (name) => {
  const { get, set, remove } = fastKeyValueStore()
  return {
    read: () => get(name),
    write: (text) => (text === null ? remove(name) : set(name, text)),
  }
}
