import { deleteDocumentForUser } from '#/documents/documentActions'
import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { getNextDocIdInFocusedDocList } from '#/reading/opening/getNextDocIdInFocusedDocList'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { setCmdPaletteOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { ListItem } from '#/ui/list/ListItem'
import { SheetThemedText } from '#/ui/text/ThemedText'

const logger = makeLogger('DeleteDocumentAction')

export function DeleteDocumentAction({ docId }: { docId: string }) {
  const { navigateToDocById, navigateAwayFromDoc } = useDocumentNavigation()
  const remove = async () => {
    // While the document still marks its place in the list.
    const nextDocId = await findNextDocument(docId)
    void setCmdPaletteOpen(false, { userInteraction: 'unknown' })
    await deleteDocumentForUser(docId, { userInteraction: 'tap' })
    if (documentOmbrelNavigationState.getState().currentlyReadingId !== docId) {
      return
    }
    if (nextDocId) {
      await navigateToDocById(nextDocId)
    } else {
      navigateAwayFromDoc()
    }
  }
  return (
    <ListItem
      style={{ justifyContent: 'center' }}
      onPress={() =>
        remove().catch((error) => {
          logger.error('Could not delete the document', { error: createError(error).message })
          createToast({ content: 'The document could not be deleted', category: 'error' })
        })
      }
    >
      <SheetThemedText error size={17}>
        Delete document
      </SheetThemedText>
    </ListItem>
  )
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
    logger.warn('No next document', { error: createError(error).message })
    return undefined
  })
}
