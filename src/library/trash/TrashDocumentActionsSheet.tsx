/*
 * Offers to restore the deleted document that has the focus. A restored document is opened through
 * a callback; after success and failure alike the trash queries are made to run again and the
 * sheet closes.
 */
import { recoverDocument } from '#/documents/remove/recoverDocument'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { regenerateTrashRevalidationToken } from '#/library/trash/regenerateTrashRevalidationToken'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { useFocusedDocumentId } from '#/store/documentHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'

const logger = makeLogger('TrashDocumentActionsSheet')

const close = () => void setMobileSubmenuOpen(SubMenu.HandleTrashItem, false)

/** What can be done with a deleted document. */
export function TrashDocumentActionsSheet() {
  // Without a focused document the row gets no handler, so restore can count on an id.
  const docId = useFocusedDocumentId()
  const { navigateToDoc } = useDocumentNavigation()
  const restore = async (id: string) => {
    try {
      // Navigation is left to the callback, which receives the document itself, while this
      // function knows only its id.
      await recoverDocument(id, (doc) => void navigateToDoc(doc))
    } catch (error) {
      // It may have lain there for too long; then its row goes, too.
      logger.error('Could not restore', { error })
      createToast({ content: 'Failed to restore document', category: 'error' })
    }
    // This stands after the catch, so that a failure refreshes the trash, too. The sheet closes
    // only when the new token is stored.
    await regenerateTrashRevalidationToken({ userInteraction: 'tap' })
    close()
  }
  return (
    <TitledSheet
      sheet={SubMenu.HandleTrashItem}
      title="Actions"
      openHeight={200}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      rightButtonText=""
    >
      <List>
        <ListItem
          style={{ justifyContent: 'center' }}
          onPress={docId ? () => void restore(docId) : undefined}
        >
          <SheetThemedText size={17}>Restore Document</SheetThemedText>
        </ListItem>
      </List>
    </TitledSheet>
  )
}
