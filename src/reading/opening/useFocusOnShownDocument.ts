import { useEffect } from 'react'
import { isDocumentLeft } from '#/reading/opening/documentNavigation'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { useFocusedDocumentId } from '#/store/documentHooks'
import { setFocusedDocumentId } from '#/store/transientState'

/**
 * The sheets over a text act on the focused document, so nothing may take the focus from the one that
 * is seen: neither the undoing of another one's move nor a list that has lain over it.
 */
export function useFocusOnShownDocument(shownId: string | undefined): void {
  const focusedId = useFocusedDocumentId()
  useEffect(() => {
    const { currentlyReadingId } = documentOmbrelNavigationState.getState()
    const isStillOpen = currentlyReadingId === shownId && !isDocumentLeft()
    if (shownId && isStillOpen && focusedId !== shownId) {
      void setFocusedDocumentId(shownId, { userInteraction: null })
    }
  }, [shownId, focusedId])
}
