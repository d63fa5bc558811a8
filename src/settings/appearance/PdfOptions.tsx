/*
 * Shows two buttons that turn a PDF to the left or to the right. The current rotation is looked up
 * by document id, and a press sends the next one to setPDFRotation under the same id.
 */
import { StyleSheet } from 'react-native'
import { getNewPdfRotation, setPDFRotation } from '#/documents/reading/pdfView'
import type { Document } from '#/foundations/documents/documentTypes'
import { RotateLeftIcon, RotateRightIcon } from '#/settings/settingsIcons'
import { usePersistentPdfSettings } from '#/store/documentHooks'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

export function PdfOptions({ doc }: { doc: Pick<Document, 'id'> }) {
  const { iconSecondary } = useTheme()
  const { rotation } = usePersistentPdfSettings(doc.id)
  // Returns a handler, so rotate('left') in the JSX only prepares the press and turns nothing
  // while rendering. The new rotation is worked out from the one last rendered, and the flag for
  // getNewPdfRotation is true for left and false for right.
  const rotate = (side: 'left' | 'right') => () =>
    void setPDFRotation(doc.id, getNewPdfRotation(rotation, side === 'left'), {
      userInteraction: 'click',
    })
  return (
    <>
      <ListDivider label="PDF Options" />
      <List style={styles.row}>
        <ListItem size="medium" style={styles.button} onPress={rotate('left')}>
          <SvgIcon svg={RotateLeftIcon} color={iconSecondary} />
          <SheetThemedText size={17}>Rotate left</SheetThemedText>
        </ListItem>
        <ListItem size="medium" style={styles.button} onPress={rotate('right')}>
          <SheetThemedText size={17}>Rotate right</SheetThemedText>
          <SvgIcon svg={RotateRightIcon} color={iconSecondary} />
        </ListItem>
      </List>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 1 },
  button: { flex: 1, justifyContent: 'center', gap: 8 },
})
