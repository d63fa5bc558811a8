/*
 * Shows a floating bar of actions beside the focused highlight and, on request, a sheet with
 * further ones in the bar's place. The focused id in the store drives it all: the outer component
 * looks up the record, waits until it matches, and passes plain values to the view. Actions take
 * the highlight's id as an argument, so they can clear the focus, which takes the bar or sheet
 * away, and still finish their work. Text for copying and sharing is asked of the page by event
 * and not taken from the record.
 */
import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import type { Box } from '#/content-frame/messages'
import { deleteHighlight } from '#/documents/highlights/highlights'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { Spacing } from '#/foundations/layout/spacing'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { setGlintcardModalOpen } from '#/glintcards/setGlintcardModalOpen'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { AutoHighlightingToggle } from '#/reading/annotationBar/AutoHighlightingToggle'
import {
  BAR_BUTTON_HEIGHT,
  FloatingBar,
  FloatingBarButton,
} from '#/reading/annotationBar/BarButtons'
import { getImageUrls } from '#/reading/annotationBar/getImageUrls'
import { useHighlightResizeState } from '#/reading/annotationBar/highlightResizeState'
import { ImageActions } from '#/reading/annotationBar/ImageActions'
import { openHighlightSheet } from '#/reading/annotationBar/openHighlightSheet'
import { BAR_RIGHT, placeBar } from '#/reading/annotationBar/placeBar'
import { shareWithSystem } from '#/reading/panels/sharing/shareWithSystem'
import { usePartialHighlight } from '#/store/documentHooks'
import { openHighlightGptSubMenu, openHighlightSubMenu, useMobileSubmenuOpen } from '#/store/sheets'
import { focusedHighlightIdState } from '#/store/state/globalState'
import { unsetFocusedHighlightIdIfSafe } from '#/store/transientState'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import {
  CopyIcon,
  ImageIcon,
  MoreIcon,
  NoteIcon,
  ShareIcon,
  TagIcon,
  TrashIcon,
  WhisperkindIcon,
} from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useIsWhisperkindEnabled } from '#/whisperkind/useIsWhisperkindEnabled'

const logger = makeLogger('AnnotationBarPopover')

interface AnnotationBarPopoverProps {
  /** The bar has given way to its sheet. */
  onSubMenuShown: () => void
  /**
   * Called before the deletion has finished, and also when it fails later.
   */
  onHighlightDelete: () => void
}

interface HighlightProps {
  highlightId: string
  text: string
  imageUrls: string[]
  hasNote: boolean
  hasTag: boolean
  handles: Box[]
}

/** What can be done with the highlight that was tapped. */
export function AnnotationBarPopover(props: AnnotationBarPopoverProps) {
  const highlightId = focusedHighlightIdState((state) => state.focusedHighlightId)
  const [highlight] = usePartialHighlight(highlightId, [
    'tags',
    'children',
    'content',
    'html',
    'id',
  ])
  const { status } = useHighlightResizeState()
  // The handles are kept with the id of their highlight. Handles that belong to another highlight
  // than the focused one are passed on as an empty list, so the bar isn't placed by old positions.
  const [placed, setPlaced] = useState<{ id: string; handles: Box[] }>()
  useContentFrameEventListener('resize-handles-placed', setPlaced)
  const isSheetOpen = useMobileSubmenuOpen()
  // The record must belong to the focused id, or the buttons could act on one highlight while
  // showing the dots and text of another. The bar also makes room while a highlight is being
  // resized and while a submenu is open.
  if (!highlight || highlight.id !== highlightId || status !== 'inactive' || isSheetOpen) {
    return null
  }
  // The key gives each highlight a view of its own, so a sheet opened for one highlight doesn't
  // stay open when the focus moves to the next.
  return (
    <AnnotationBarPopoverView
      {...props}
      key={highlightId}
      highlightId={highlightId}
      text={highlight.content?.trim() ?? ''}
      imageUrls={getImageUrls(highlight.html)}
      hasNote={Boolean(highlight.children?.length)}
      hasTag={Object.keys(highlight.tags ?? {}).length > 0}
      handles={placed?.id === highlightId ? placed.handles : []}
    />
  )
}

function AnnotationBarPopoverView({
  onSubMenuShown,
  onHighlightDelete,
  ...highlight
}: AnnotationBarPopoverProps & HighlightProps) {
  const { highlightId, text, imageUrls, hasNote, hasTag, handles } = highlight
  const [isSheetShown, setIsSheetShown] = useState(false)
  const isWhisperkindEnabled = useIsWhisperkindEnabled()
  // Four buttons are always there and Whisperkind adds a fifth. This count has to follow the
  // buttons rendered below, since the bar's position is worked out from its height.
  const barHeight = (isWhisperkindEnabled ? 5 : 4) * BAR_BUTTON_HEIGHT
  const bottom = placeBar(useWindowDimensions(), barHeight, handles)
  const openWhisperkind = () => void openHighlightSheet(highlightId, openHighlightGptSubMenu)
  const openSheet = (sheet: SubMenu) =>
    void openHighlightSheet(highlightId, () => openHighlightSubMenu(sheet))

  // The sheet replaces the bar within the same component, so going back to the bar only takes this
  // flag.
  if (isSheetShown) {
    return (
      <HighlightActionsSheet
        {...highlight}
        onPressWhisperkind={() => {
          // Puts this sheet away before the other one is opened, so that they don't stand over
          // each other.
          setIsSheetShown(false)
          openWhisperkind()
        }}
      />
    )
  }
  return (
    <FloatingBar style={[styles.bar, { bottom }]}>
      <FloatingBarButton
        label="More actions"
        icon={MoreIcon}
        disabled={text === '' && imageUrls.length === 0}
        onPress={() => {
          // The view's own flag swaps the bar for the sheet, and the parent is told right after.
          // The button is disabled when there is neither text nor an image, as the sheet would
          // then be empty.
          setIsSheetShown(true)
          onSubMenuShown()
        }}
      />
      {isWhisperkindEnabled ? (
        <FloatingBarButton
          label="Invoke Whisperkind"
          icon={WhisperkindIcon}
          iconSize={32}
          onPress={openWhisperkind}
        />
      ) : null}
      <FloatingBarButton
        label="Note"
        icon={NoteIcon}
        hasDot={hasNote}
        onPress={() => openSheet(SubMenu.HighlightNote)}
      />
      <FloatingBarButton
        label="Tags"
        icon={TagIcon}
        hasDot={hasTag}
        onPress={() => openSheet(SubMenu.HighlightTags)}
      />
      <FloatingBarButton
        label="Delete highlight"
        icon={TrashIcon}
        isDangerous
        onPress={() => {
          // The focus goes first, so the bar doesn't wait for the deletion. The id is still at
          // hand from the props. Nothing awaits the deletion, so a failure is caught here and ends
          // up in the log.
          unsetFocusedHighlightIdIfSafe()
          onHighlightDelete()
          deleteHighlight(highlightId, { userInteraction: 'tap' }).catch(logFailure)
        }}
      />
    </FloatingBar>
  )
}

function HighlightActionsSheet({
  highlightId,
  text,
  imageUrls,
  onPressWhisperkind,
}: HighlightProps & { onPressWhisperkind: () => void }) {
  const isWhisperkindEnabled = useIsWhisperkindEnabled()
  // Only the first image gets actions, even if the highlight holds several.
  const [imageUrl] = imageUrls
  // The sheet is always open while it is mounted. Both Done and closing clear the focused
  // highlight, and the outer component then renders nothing. It is taller, 460 instead of 380,
  // only when text and image actions are both listed.
  return (
    <BottomSheet
      isOpen
      label="Actions"
      openHeight={text && imageUrl ? 460 : 380}
      onClose={unsetFocusedHighlightIdIfSafe}
      topRowComponent={
        <BottomSheetTopRow
          centerChildren
          rightButtonText="Done"
          onRightButtonPress={unsetFocusedHighlightIdIfSafe}
        >
          <SheetThemedText size={17} style={styles.title}>
            Actions
          </SheetThemedText>
        </BottomSheetTopRow>
      }
    >
      <View style={styles.list}>
        <List>
          {text ? (
            <>
              <SettingsButtonWithIcon
                title="Share text"
                icon={ShareIcon}
                onPress={() => void shareHighlight(highlightId)}
              />
              <SettingsButtonWithIcon
                title="Copy text"
                icon={CopyIcon}
                onPress={() => void copyHighlight(highlightId)}
              />

              <SettingsButtonWithIcon
                title="Share as image"
                icon={ImageIcon}
                onPress={() => {
                  // Clears the focus so this sheet can go before the image modal comes. The modal
                  // is given the id directly and doesn't depend on the focus.
                  unsetFocusedHighlightIdIfSafe()
                  void setGlintcardModalOpen(true, highlightId)
                }}
              />
              {isWhisperkindEnabled ? (
                <SettingsButtonWithIcon
                  title="Invoke Whisperkind"
                  icon={WhisperkindIcon}
                  onPress={onPressWhisperkind}
                />
              ) : null}
              <AutoHighlightingToggle />
            </>
          ) : null}
          {imageUrl ? <ImageActions imageUrl={imageUrl} /> : null}
        </List>
      </View>
    </BottomSheet>
  )
}

/** As the page shows it, line breaks included. */
async function getContentFromHighlightId(highlightId: string): Promise<string | undefined> {
  // Several listeners may answer, and those without the text give nothing useful. The first answer
  // that isn't empty wins; if there is none, the result is undefined.
  const answers = await appEventEmitter.emitAsync('getContentFromHighlightId', highlightId)
  return answers?.find(Boolean)
}

async function copyHighlight(highlightId: string): Promise<void> {
  unsetFocusedHighlightIdIfSafe()
  await copyTextToClipboard((await getContentFromHighlightId(highlightId)) ?? '')
}

async function shareHighlight(highlightId: string): Promise<void> {
  unsetFocusedHighlightIdIfSafe()
  const text = await getContentFromHighlightId(highlightId)
  // Without text the system's share dialog isn't opened at all.
  if (text) {
    await shareWithSystem({ text })
  }
}

const logFailure = (error: unknown) => logger.error('An action on a highlight failed', { error })

const styles = StyleSheet.create({
  bar: { position: 'absolute', right: BAR_RIGHT, zIndex: 10 },
  title: { fontWeight: '500' },
  list: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
})
