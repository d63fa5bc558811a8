import { type Draft, produce } from 'immer'
import { isEqual, pick } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import { currentlyReadingDocumentKeys } from '#/store/documentHooks'
import { makeStore } from '#/store/state/makeStore'

export interface DocumentOmbrelNavigationState {
  /** The open document, with the fields that the reading screen draws first. */
  currentlyReadingDocument: Partial<Document> | null
  /** Can be known before the document is. */
  currentlyReadingId: string | null
  highlightIdToScrollTo: string | null
  /** A link from outside the app opened it. */
  didNavigateFromExternalApp: boolean
}

/** Which document is open. It lives in memory only and makes no events. */
export const documentOmbrelNavigationState = makeStore<DocumentOmbrelNavigationState>({
  currentlyReadingDocument: null,
  currentlyReadingId: null,
  highlightIdToScrollTo: null,
  didNavigateFromExternalApp: false,
})

export function updateDocumentOmbrelNavigationState(
  recipe: (state: Draft<DocumentOmbrelNavigationState>) => void,
): void {
  const state = documentOmbrelNavigationState.getState()
  documentOmbrelNavigationState.setState(produce(state, recipe), true)
}

/** With neither, nothing is open. */
export async function setCurrentlyReadingDocumentAndId(
  document: Partial<Document> | null,
  id: string | null,
): Promise<void> {
  updateDocumentOmbrelNavigationState((state) => {
    state.currentlyReadingDocument = document && pick(document, currentlyReadingDocumentKeys)
    state.currentlyReadingId = id ?? document?.id ?? null
    if (!document && !id) {
      state.highlightIdToScrollTo = null
      state.didNavigateFromExternalApp = false
    }
  })
}

export async function setDidNavigateFromExternalApp(isFromOutside: boolean): Promise<void> {
  updateDocumentOmbrelNavigationState((state) => {
    state.didNavigateFromExternalApp = isFromOutside
  })
}

export async function setHighlightIdToScrollTo(id: string | null): Promise<void> {
  if (isEqual(id, documentOmbrelNavigationState.getState().highlightIdToScrollTo)) {
    return
  }
  updateDocumentOmbrelNavigationState((state) => {
    state.highlightIdToScrollTo = id
  })
}

/** The reader has been brought there; a page that starts anew opens where they are by then. */
export function forgetHighlightIdToScrollTo(id: string): void {
  if (documentOmbrelNavigationState.getState().highlightIdToScrollTo === id) {
    void setHighlightIdToScrollTo(null)
  }
}

export const useCurrentlyReadingDocument = () =>
  documentOmbrelNavigationState((state) => state.currentlyReadingDocument)
export const useCurrentlyReadingDocumentId = () =>
  documentOmbrelNavigationState((state) => state.currentlyReadingId)
export const useDidNavigateFromExternalApp = () =>
  documentOmbrelNavigationState((state) => state.didNavigateFromExternalApp)
export const useHighlightIdToScrollTo = () =>
  documentOmbrelNavigationState((state) => state.highlightIdToScrollTo)
