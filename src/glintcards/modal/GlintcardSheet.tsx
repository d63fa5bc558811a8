/*
 * Turns one highlight and its parent document into a sheet where a theme is chosen and a picture
 * is shared. The hook at the end reads both records and joins them into one object, which goes
 * down to the carousel. The finished picture comes back up through `onPicture` into state, and
 * enables the Share button. Pressing it copies the picture into a second state, and the menu shows
 * while the two are equal. Nothing is rendered until both records have been read.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { Spacing } from '#/foundations/layout/spacing'
import { DisplayTheme } from '#/foundations/screenEnums'
import { writePassage } from '#/foundations/text/writePassage'
import { writeTables } from '#/foundations/text/writeTables'
import type { GlintcardHighlight } from '#/glintcards/canvas/messages'
import { useGlintcardState } from '#/glintcards/glintcardHooks'
import { DesignOptions } from '#/glintcards/modal/DesignOptions'
import { ShareMenuDropdown } from '#/glintcards/modal/ShareMenuDropdown'
import { GlintcardModalStyles as styles } from '#/glintcards/modal/styles'
import { ThemeCarousel } from '#/glintcards/modal/ThemeCarousel'
import { keepOwnAsterisks } from '#/glintcards/ownAsterisks'
import { setGlintcardModalOpen } from '#/glintcards/setGlintcardModalOpen'
import { usePartialDocument, usePartialHighlight } from '#/store/documentHooks'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { ThemeContext } from '#/ui/theming'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

/**
 * Caps the width on broad windows: a window of 390 gives a sheet of 390, one of 1280 gives 500.
 */
const WIDEST_SHEET = 500

/**
 * Closing also clears the stored highlight id, since `setGlintcardModalOpen` writes null when it
 * gets none. `void` drops the promise, as a press handler has no use for it.
 */
const close = () => void setGlintcardModalOpen(false)

/** Dark, whatever the app's theme. */
export function GlintcardSheet({ highlightId }: { highlightId: string }) {
  // Null until both the highlight and its parent are there. The hooks below run all the same, and
  // the early return has to stay behind the last of them, because React needs the same hooks in
  // each render.
  const highlight = useGlintcardHighlight(highlightId)
  const { currentGlintCardThemeName } = useGlintcardState()
  const windowHeight = useWindowHeight()
  // A low window gives up the theme's name and most of the margins to leave room for the picture.
  // A window of 800 that doesn't count as low gives a sheet of 700, a body of 600 and a carousel
  // of max(400, 300) = 400.
  const isLow = windowHeight < Spacing.lowWindowHeight
  // Known before the layout, so that the first picture needn't wait for one.
  const sheetWidth = Math.min(useWindowDimensions().width, WIDEST_SHEET)
  // Undefined while the page in view has no picture yet, which disables Share.
  const [picture, setPicture] = useState<string>()
  // The menu is about one picture, and goes with it.
  const [sharedPicture, setSharedPicture] = useState<string>()
  const closeMenu = () => setSharedPicture(undefined)

  if (!highlight) {
    return null
  }
  return (
    <ThemeContext value={DisplayTheme.Dark}>
      <BottomSheet
        isOpen
        label="Highlight"
        disablePanHandlers
        showGrabber={false}
        openHeight={windowHeight - (isLow ? 12 : 100)}
        onClose={close}
        topRowStyle={styles.topRow}
        topRowComponent={
          <BottomSheetTopRow
            leftButtonText="Cancel"
            onLeftButtonPress={close}
            rightButtonText="Share"
            rightButtonDisabled={!picture}
            onRightButtonPress={() => setSharedPicture(picture)}
          >
            <SheetThemedText size={17} style={styles.title}>
              Highlight
            </SheetThemedText>
          </BottomSheetTopRow>
        }
      >
        <View style={[styles.ground, { height: windowHeight }]}>
          <View style={[styles.body, { height: windowHeight - (isLow ? 72 : 200) }]}>
            {isLow ? null : (
              <SheetThemedText secondary role="heading" size={15} style={styles.themeName}>
                {currentGlintCardThemeName}
              </SheetThemedText>
            )}
            <ThemeCarousel
              highlight={highlight}
              width={sheetWidth}
              height={Math.max(400, windowHeight - 500)}
              onPicture={setPicture}
            />
            <DesignOptions />
          </View>
          {picture && picture === sharedPicture ? (
            <>
              <View
                style={StyleSheet.absoluteFill}
                onStartShouldSetResponder={() => true}
                onResponderGrant={closeMenu}
              />
              <ShareMenuDropdown base64ImageUrl={picture} onActionPressed={closeMenu} />
            </>
          ) : null}
        </View>
      </BottomSheet>
    </ThemeContext>
  )
}

/**
 * Builds what the canvas draws. The second lookup depends on the first: `parent` is undefined
 * until the highlight has been read.
 */
function useGlintcardHighlight(id: string): GlintcardHighlight | null {
  const [highlight] = usePartialHighlight(id, ['markdown', 'content', 'html', 'parent'])
  const [parent] = usePartialDocument(highlight?.parent, [
    'category',
    'image_url',
    'author',
    'title',
    'overrides',
  ])
  const isRead = Boolean(highlight && parent)
  const { markdown, content } = highlight ?? {}
  const html = highlight?.html ?? ''
  // Both texts take the same path here, because `keepOwnAsterisks` walks through them side by side
  // and matches letter for letter. Tables are written into the result afterwards, when that
  // comparison is done.
  const [marked, plain] = [markdown, content].map((text) => writePassage(text ?? '', html))
  const text = writeTables(keepOwnAsterisks(marked!, plain!), html)
  const title = getDocumentOverrideOrReal(parent, 'title')
  const author = getDocumentOverrideOrReal(parent, 'author')
  const cover = parent?.image_url
  // The text is composed anew in each render, but strings compare by value, so the object stays
  // the same until a part of it really changes. The carousel's pages are memoized and build their
  // design from this object; a fresh one per render would give them a new design each time.
  return useMemo(
    () => (isRead ? { id, title, author, text, cover_image_url: cover } : null),
    [isRead, id, title, author, text, cover],
  )
}
