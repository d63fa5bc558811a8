import { fastKeyValueStore } from '#/platform/fastKeyValueStore'
import type { PartingNote } from './types'

const KEY = 'partingNote'

export const partingNote: PartingNote = {
  read: () => fastKeyValueStore().get(KEY),
  write: (text) =>
    text === null ? fastKeyValueStore().remove(KEY) : fastKeyValueStore().set(KEY, text),
}
