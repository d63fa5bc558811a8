/*
 * Picks the document that an editing sheet works on and loads a fixed set of its fields. The sheet
 * is told to close once the document is neither there nor being fetched.
 */
import { DOCUMENT_IS_GONE } from '#/documents/goneDocument'
import type { Document } from '#/foundations/documents/documentTypes'
import type { SubMenu } from '#/foundations/screenEnums'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { useFocusedDocumentId, usePartialDocument } from '#/store/documentHooks'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'

/**
 * Both the query and the type below are derived from this list, so a field added here is loaded
 * and typed at once. `as const` keeps the names literal, which Pick needs.
 */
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

/** The document in focus, or else the open one, for a sheet that changes what is known of it. */
export function useEditedDocument(sheet: SubMenu): EditedDocument | null {
  const focusedId = useFocusedDocumentId()
  const openId = useCurrentlyReadingDocumentId()
  const [doc, { isFetching }] = usePartialDocument(focusedId ?? openId, FIELDS)
  // During a fetch a missing document only means that it is not here yet, so both conditions are
  // needed.
  useCloseWhenGone(sheet, !doc && !isFetching, DOCUMENT_IS_GONE)
  return doc
}
