import type { PartingNotes } from './types'

/** The database's worker ends with the tab, before it has heard of a last change. */
export const partingNote: PartingNotes = (name) => {
  const key = `ombrel.${name}`
  return {
    read: () => localStorage.getItem(key),
    write: (text) =>
      text === null ? localStorage.removeItem(key) : localStorage.setItem(key, text),
  }
}
