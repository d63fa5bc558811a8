import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { findNextDocId } from '#/reading/opening/nextDocument'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { globalState } from '#/store/state/globalState'
import { passOverTouches } from '#/ui/window/TouchGuard'

/** A second touch comes while the next document is looked for. */
const beingTakenOut = new Set<string>()

type ReadOn = (docId: string, takeOut: () => unknown, isNextWanted?: boolean) => Promise<void>

/**
 * Has the document taken out of its list; if it is the open one, goes on to the next or leaves. When it was opened
 * from outside the app, there is no next.
 */
export function useReadOn(): ReadOn {
  const { navigateToDocById, navigateAwayFromDoc } = useDocumentNavigation()
  return async (docId, takeOut, isNextWanted = globalState.getState().client.autoAdvance) => {
    if (beingTakenOut.has(docId)) {
      return
    }
    beingTakenOut.add(docId)
    const isOpen = () => documentOmbrelNavigationState.getState().currentlyReadingId === docId
    if (isOpen()) {
      // Its other buttons slide past beneath the finger.
      passOverTouches()
    }
    try {
      const { didNavigateFromExternalApp } = documentOmbrelNavigationState.getState()
      const nextDocId =
        isNextWanted && isOpen() && !didNavigateFromExternalApp
          ? await findNextDocId(docId)
          : undefined
      await takeOut()
      if (isOpen()) {
        await (nextDocId ? navigateToDocById(nextDocId) : navigateAwayFromDoc())
      }
    } finally {
      beingTakenOut.delete(docId)
    }
  }
}
