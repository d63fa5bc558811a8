/*
 * Lists the library's locations as buttons and moves a document to the one pressed. The list takes
 * the focused document and marks its present location as disabled; each button then does its own
 * move. A move first waits for the new location to be stored, then leaves the document if it is
 * the one being read, closes the palette and clears the focus. If the storing fails, none of the
 * later steps happen.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { updateDocumentLocation } from '#/documents/locations'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { makeLogger } from '#/foundations/logger'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { setCmdPaletteOpen } from '#/store/sheets'
import { setFocusedDocumentId } from '#/store/transientState'
import { ArchiveIcon, FeedIcon, InboxIcon, LaterIcon, ShortlistIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const logger = makeLogger('MoveDocActions')
/**
 * Sent with each of the three store updates of a move, as these buttons do not know how they were
 * reached.
 */
const UNKNOWN_INTERACTION = { userInteraction: 'unknown' }

/**
 * The Record type demands an entry for each location, so a new enum member fails to compile until
 * it has an icon. Deleted shares the archive icon.
 */
export const DocumentLocationIconMap: Record<DocumentLocation, Drawing> = {
  [DocumentLocation.Archive]: ArchiveIcon,
  [DocumentLocation.New]: InboxIcon,
  [DocumentLocation.Later]: LaterIcon,
  [DocumentLocation.Shortlist]: ShortlistIcon,
  [DocumentLocation.Feed]: FeedIcon,
  [DocumentLocation.Deleted]: ArchiveIcon,
}

/** Where the focused document can go: rows of text, or with `inlineItems` icons side by side. */
export function MoveDocActions({ inlineItems = false }: { inlineItems?: boolean }) {
  const [document] = useFocusedPartialDocument(['id', 'triage_status'])
  const documentLocations = useDocumentLocations()
  // With no focused document there is nothing to move, so the list is left out altogether.
  if (!document) {
    return null
  }
  return (
    <List style={{ flexDirection: inlineItems ? 'row' : 'column' }}>
      {documentLocations.map((location) => (
        <MoveDocAction
          key={location}
          docId={document.id}
          documentLocation={location}
          disabled={document.triage_status === location}
          showIcons={inlineItems}
        />
      ))}
    </List>
  )
}

interface MoveDocActionProps {
  /**
   * Without an id the item still renders, but a press does nothing.
   */
  docId?: string
  documentLocation: DocumentLocation
  /** The document is there already. */
  disabled?: boolean
  showIcons?: boolean
  /**
   * Applied last, so it overrides the item's own styles.
   */
  style?: StyleProp<ViewStyle>
}

export function MoveDocAction({
  docId,
  documentLocation,
  disabled = false,
  showIcons = false,
  style,
}: MoveDocActionProps) {
  const theme = useTheme()
  const { navigateAwayFromDoc } = useDocumentNavigation()
  // The id comes in as an argument because `docId` is optional; the press handler below has
  // already checked it.
  const move = async (id: string) => {
    try {
      await updateDocumentLocation(id, documentLocation, UNKNOWN_INTERACTION)
    } catch (error) {
      // The sheet stays open, so the person sees that nothing has moved.
      logger.error('Could not move the document', { error: String(error) })
      return
    }
    // It may have been a row of a list that lies over the open one.
    if (documentOmbrelNavigationState.getState().currentlyReadingId === id) {
      // Reached only if the moved document is the one being read. Moving another one leaves the
      // reader where it is.
      navigateAwayFromDoc()
    }
    // The focus is cleared after the closing has been awaited, since the list of locations is
    // drawn from the focused document.
    await setCmdPaletteOpen(false, UNKNOWN_INTERACTION)
    await setFocusedDocumentId(null, UNKNOWN_INTERACTION)
  }
  // A disabled item gets no press handler either, so the location the document is already in
  // cannot start a move.
  return (
    <ListItem
      disabled={disabled}
      onPress={docId && !disabled ? () => void move(docId) : undefined}
      style={[styles.item, showIcons && styles.itemWithIcon, style]}
    >
      {showIcons ? (
        <SvgIcon
          svg={DocumentLocationIconMap[documentLocation]}
          color={disabled ? theme.iconDisabled : theme.iconSecondary}
        />
      ) : null}
      <SheetThemedText
        size={showIcons ? 13 : 17}
        style={[styles.label, { color: disabled ? theme.textDisabled : theme.text }]}
      >
        {getUIFriendlyNameForDocumentLocation(documentLocation)}
      </SheetThemedText>
    </ListItem>
  )
}

/**
 * With icons, `flex: 1` gives the items equal shares of the row, and the automatic height makes
 * room for the icon above its label, up to 100.
 */
const styles = StyleSheet.create({
  item: { justifyContent: 'center' },
  itemWithIcon: {
    flex: 1,
    flexDirection: 'column',
    height: 'auto',
    maxHeight: 100,
    paddingVertical: 11,
    marginLeft: 1,
  },
  label: { lineHeight: 18 },
})
