import type { Note } from '#/foundations/documents/documentTypes'
import { NOTE_SEPARATOR } from '#/foundations/documents/noteTexts'

/**
 * The note of one highlight. It has several when devices wrote one without knowing of each other: all
 * are shown, since the next change replaces them all.
 */
export const joinNotes = (notes: readonly Partial<Pick<Note, 'content'>>[]): string =>
  [...new Set(notes.flatMap(({ content }) => content || []))].join(NOTE_SEPARATOR)
