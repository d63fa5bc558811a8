/*
 * Offers the actions for one highlight of the notebook. The sheet finds the highlight through an
 * id in global state, and its rows appear only while that id leads to a record. Most rows start
 * their action and close the sheet at once, without waiting for the result. The text that is
 * copied or shared comes from getReadableText, so it has the line breaks of the page and not those
 * of the stored source.
 */
import { useHighlightNoteText } from '#/documents/highlights/highlightHooks'
import { deleteHighlight } from '#/documents/highlights/highlights'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { setGlintcardModalOpen } from '#/glintcards/setGlintcardModalOpen'
import { openHighlightSheet } from '#/reading/annotationBar/openHighlightSheet'
import { goToHighlight } from '#/reading/panels/notebook/goToHighlight'
import { getReadableText } from '#/reading/panels/notebook/highlightBlocks'
import { shareWithSystem } from '#/reading/panels/sharing/shareWithSystem'
import { useDocument, usePartialFirstClassDocument } from '#/store/documentHooks'
import { openHighlightSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { setMobileIdForNotebookHighlightActionsSheet } from '#/store/transientState'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { ArrowRightIcon, CopyIcon, ImageIcon, NoteIcon, ShareIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const logger = makeLogger('NotebookHighlightActionsSheet')

/**
 * Only turns the submenu off. The id in the store is cleared by the sheet's onClose.
 */
const close = () => void setMobileSubmenuOpen(SubMenu.NotebookHighlightActions, false)

/** What can be done with a highlight of the notebook. `returnToReadingView` closes the sidebars. */
export function NotebookHighlightActionsSheet({
  returnToReadingView,
}: {
  returnToReadingView: () => void
}) {
  const id = globalState((state) => state.mobileIdForNotebookHighlightActionsSheet)
  const [record] = useDocument(id)
  // The cast checks nothing at run time, so whoever sets the id must give that of a highlight.
  const highlight = record as Highlight | null
  return (
    <TitledSheet
      sheet={SubMenu.NotebookHighlightActions}
      title="Highlight actions"
      openHeight={450}
      onClose={() => void setMobileIdForNotebookHighlightActionsSheet(null)}
    >
      {highlight ? (
        <Actions highlight={highlight} returnToReadingView={returnToReadingView} />
      ) : null}
    </TitledSheet>
  )
}

interface ActionsProps {
  highlight: Highlight
  returnToReadingView: () => void
}

/**
 * A component of its own because its hooks need a highlight, while the sheet around it is also
 * rendered without one.
 */
function Actions({ highlight, returnToReadingView }: ActionsProps) {
  const { id, parent } = highlight
  // An empty text disables copying, sharing and the image; an empty note disables only its own
  // row.
  const content = getReadableText(highlight)
  const note = useHighlightNoteText(highlight)
  // Can be null, and goToHighlight then returns before it closes the sidebars, though this sheet
  // still closes.
  const [doc] = usePartialFirstClassDocument(parent, ['id', 'category'])
  // The promise is dropped, which is why deleting catches and logs its own error. "Note and tags"
  // and "Share as image" don't use this wrapper: they open something else and leave this sheet's
  // flag as it is.
  const andClose = (action: () => unknown) => () => {
    void action()
    close()
  }
  return (
    <>
      <List>
        <Item
          text="Note and tags"
          icon={NoteIcon}
          onPress={() =>
            void openHighlightSheet(id, () => openHighlightSubMenu(SubMenu.HighlightNote))
          }
        />
        <Item
          text="Copy highlight text"
          icon={CopyIcon}
          isDisabled={!content}
          onPress={andClose(() => copyTextToClipboard(content))}
        />
        <Item
          text="Copy note"
          icon={CopyIcon}
          isDisabled={!note}
          onPress={andClose(() => copyTextToClipboard(note))}
        />
        <Item
          text="View in document"
          icon={ArrowRightIcon}
          onPress={andClose(() => goToHighlight({ doc, highlight, returnToReadingView }))}
        />
        <Item
          text="Share as image"
          icon={ImageIcon}
          isDisabled={!content}
          onPress={() => void setGlintcardModalOpen(true, id)}
        />
        <Item
          text="Share highlight text"
          icon={ShareIcon}
          isDisabled={!content}
          onPress={andClose(() => shareWithSystem({ text: content }))}
        />
      </List>
      <List>
        <ListItem
          style={{ justifyContent: 'center' }}
          onPress={andClose(() =>
            deleteHighlight(id, { userInteraction: 'tap' }).catch((error) =>
              logger.error('Could not delete', { error }),
            ),
          )}
        >
          <SheetThemedText error size={17}>
            Delete highlight
          </SheetThemedText>
        </ListItem>
      </List>
    </>
  )
}

interface ItemProps {
  text: string
  icon: Drawing
  isDisabled?: boolean
  onPress: () => void
}

/**
 * A disabled row loses its handler as well as its colour, so a press can't run an action on an
 * empty text.
 */
function Item({ text, icon, isDisabled = false, onPress }: ItemProps) {
  const theme = useTheme()
  return (
    <ListItem disabled={isDisabled} onPress={isDisabled ? undefined : onPress}>
      <SheetThemedText size={17} style={isDisabled && { color: theme.textDisabled }}>
        {text}
      </SheetThemedText>
      <SvgIcon svg={icon} color={isDisabled ? theme.iconDisabled : theme.iconSecondary} />
    </ListItem>
  )
}
