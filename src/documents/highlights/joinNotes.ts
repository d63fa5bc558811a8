import type { Note } from '#/foundations/documents/documentTypes'
import { joinVersions } from '#/foundations/text/joinVersions'

/**
 * The note of one highlight. It has several when devices wrote one without knowing of each other: all
 * are shown, since the next change replaces them all.
 */
export const joinNotes = (notes: readonly Partial<Pick<Note, 'content'>>[]): string =>
  joinVersions(notes.flatMap(({ content }) => content || []))
