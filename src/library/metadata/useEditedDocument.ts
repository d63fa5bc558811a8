import type { Document } from '#/foundations/documents/documentTypes'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { useFocusedDocumentId, usePartialDocument } from '#/store/documentHooks'

const FIELDS = [
  'id',
  'category',
  'title',
  'readingPosition',
  'author',
  'language',
  'overrides',
  'word_count',
  'summary',
  'generated_summary',
] as const
export type EditedDocument = Pick<Document, (typeof FIELDS)[number]>

/** The document in focus, or else the open one. */
export function useEditedDocument(): EditedDocument | null {
  const focusedId = useFocusedDocumentId()
  const openId = useCurrentlyReadingDocumentId()
  return usePartialDocument(focusedId ?? openId, FIELDS)[0]
}
