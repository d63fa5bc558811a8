import { makeLogger } from '#/foundations/logger'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { getNextDocIdInFocusedDocList } from '#/reading/opening/getNextDocIdInFocusedDocList'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { globalState } from '#/store/state/globalState'

const logger = makeLogger('useReadOn')

/** To the next document, or out of the reading screen. */
export function useGoOn(): (nextDocId: string | undefined) => Promise<void> {
  const { navigateToDocById, navigateAwayFromDoc } = useDocumentNavigation()
  return async (nextDocId) =>
    nextDocId ? await navigateToDocById(nextDocId) : navigateAwayFromDoc()
}

/** Has the document taken out of its list; if it is the open one, goes on to the next or leaves. */
export function useReadOn(): (docId: string, takeOut: () => unknown) => Promise<void> {
  const goOn = useGoOn()
  return async (docId, takeOut) => {
    // While the document still marks its place in the list.
    const nextDocId = await findNextDocument(docId)
    await takeOut()
    if (documentOmbrelNavigationState.getState().currentlyReadingId === docId) {
      await goOn(nextDocId)
    }
  }
}

/** Where reading goes on by itself; nowhere when the document was opened from outside the app. */
async function findNextDocument(docId: string): Promise<string | undefined> {
  const isAutoAdvancing =
    globalState.getState().client.autoAdvance &&
    !documentOmbrelNavigationState.getState().didNavigateFromExternalApp
  if (!isAutoAdvancing) {
    return undefined
  }
  return getNextDocIdInFocusedDocList(docId).catch((error) => {
    logger.warn('No next document', { error })
    return undefined
  })
}
