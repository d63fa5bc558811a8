/*
 * Shows the row that deletes a document. The deletion is handed to `readOn` as a callback, so that
 * hook decides when it runs in relation to moving on from the document.
 */
import { deleteDocumentForUser } from '#/documents/documentActions'
import { makeLogger } from '#/foundations/logger'
import { useReadOn } from '#/reading/opening/useReadOn'
import { setCmdPaletteOpen } from '#/store/sheets'
import { ListItem } from '#/ui/list/ListItem'
import { SheetThemedText } from '#/ui/text/ThemedText'

const logger = makeLogger('DeleteDocumentAction')

export function DeleteDocumentAction({ docId }: { docId: string }) {
  const readOn = useReadOn()
  const remove = () =>
    readOn(docId, () => {
      // Closing the palette isn't waited for, while the deletion's promise is returned so that
      // `readOn` can wait for it.
      void setCmdPaletteOpen(false, { userInteraction: 'unknown' })
      return deleteDocumentForUser(docId, { userInteraction: 'tap' })
    })
  return (
    <ListItem
      style={{ justifyContent: 'center' }}
      onPress={() =>
        remove().catch((error) => logger.error('Could not delete the document', { error }))
      }
    >
      <SheetThemedText error size={17}>
        Delete document
      </SheetThemedText>
    </ListItem>
  )
}
