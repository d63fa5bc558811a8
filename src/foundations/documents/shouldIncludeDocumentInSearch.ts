import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'

/** Search covers the library: no highlights, no notes, no feed items, nothing without content. */
export const shouldIncludeDocumentInSearch = (document: Document | null | undefined): boolean =>
  Boolean(
    document &&
      isFirstClassDocument(document) &&
      document.triage_status !== DocumentLocation.Feed &&
      document.parsed_doc_id,
  )
