/*
 * Decides by category whether a document counts as enhanced text.
 */
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'

/** Whether the document is shown in the app's own typography. */
export function useIsEnhancedTextMode(
  doc: Pick<Document, 'category' | 'source_specific_data'> | null | undefined,
): boolean {
  switch (doc?.category) {
    case Category.PDF:
      // A PDF has to opt in: with nothing stored it is false.
      return doc.source_specific_data?.pdf?.viewAsHtml ?? false
    case Category.Email:
      // An email has to opt out: with nothing stored it is true.
      return !doc.source_specific_data?.email?.originalEmailView
    // Other categories are true, a missing document false.
    default:
      return Boolean(doc)
  }
}
