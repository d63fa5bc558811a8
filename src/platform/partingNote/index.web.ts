import type { PartingNote } from './types'

const KEY = 'ombrel.partingNote'

/** The database's worker ends with the tab, before it has heard of a last change. */
export const partingNote: PartingNote = {
  read: () => localStorage.getItem(KEY),
  write: (text) => (text === null ? localStorage.removeItem(KEY) : localStorage.setItem(KEY, text)),
}
