import type { Document } from '#/foundations/documents/documentTypes'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { useFocusedDocumentId, usePartialDocument } from '#/store/documentHooks'

/** The document in focus, or else the open one. */
export function useEditedDocument(): Document | null {
  const focusedId = useFocusedDocumentId()
  const openId = useCurrentlyReadingDocumentId()
  const [doc] = usePartialDocument(focusedId ?? openId, [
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
  ])
  return doc as Document | null
}
