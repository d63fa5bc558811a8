import { isEqual, pick } from 'lodash-es'
import { useEffect } from 'react'
import { Category } from '#/foundations/documents/documentEnums'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  documentOmbrelNavigationState,
  setCurrentlyReadingDocumentAndId,
  setHighlightIdToScrollTo,
  useCurrentlyReadingDocument,
  useCurrentlyReadingDocumentId,
} from '#/reading/opening/openDocumentState'
import { currentlyReadingDocumentKeys, usePartialDocument } from '#/store/documentHooks'

/**
 * The document that the reading screen shows, kept in line with the library. Whoever opens a
 * highlight gets its document, scrolled to it.
 */
export function useCurrentDocument(): Document | null {
  const snapshot = useCurrentlyReadingDocument() as Document | null
  const id = useCurrentlyReadingDocumentId()
  const [record] = usePartialDocument(id, currentlyReadingDocumentKeys, {
    shouldPollStateIfMissing: true,
  })
  const [parent] = usePartialDocument(record?.parent, currentlyReadingDocumentKeys)

  useEffect(() => {
    // The reader may have left, or gone on, since this was drawn.
    const isStillOpen =
      id !== null && documentOmbrelNavigationState.getState().currentlyReadingId === id
    if (!isStillOpen || (record && record.id !== id)) {
      return
    }
    if (!record || isEqual(pick(snapshot, currentlyReadingDocumentKeys), record)) {
      return
    }
    const shown = isFirstClassDocument(record) ? record : parent
    if (!shown || !isFirstClassDocument(shown)) {
      return
    }
    if (shown !== record && record.category === Category.Highlight) {
      void setHighlightIdToScrollTo(record.id)
    }
    void setCurrentlyReadingDocumentAndId(shown, shown.id)
  }, [snapshot, record, id, parent])

  return snapshot
}
