import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Note } from '#/foundations/documents/documentTypes'
import { findHeir } from '#/syncing/background/twoDevices/findHeir'

/**
 * A note may be written on a highlight that another device has merged into a longer one meanwhile.
 * Gives these notes, each with the longer one as its parent. `changed`: what has changed on the server.
 */
export function findStrandedNotes(
  changed: Record<string, Document>,
  possibleHeirs: Record<string, Document>,
): Note[] {
  const living = Object.values(changed).filter(({ deleted_at }) => !deleted_at)
  return living.flatMap((note) => {
    const parent = note.category === Category.Note && note.parent ? changed[note.parent] : undefined
    const heir = findHeir(parent, possibleHeirs)
    return heir ? [{ ...(note as Note), parent: heir.id }] : []
  })
}
