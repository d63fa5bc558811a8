/*
 * Lays out the bottom strip of a book: the button back to the reading position, the player bar,
 * and a row with progress and actions. One animated value, 0 with the menu closed and 1 with it
 * open, drives the strip's position, the row's opacity and the change between two progress labels.
 * The scroll depth arrives as an animated value and is copied into state just where it is turned
 * into text. A press on the strip opens the menu.
 */
import { useCallback, useEffect, useState } from 'react'
import { Animated, Pressable, StyleSheet, TouchableOpacity, View } from 'react-native'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import { ReadingProgressViewVariant } from '#/foundations/screenEnums'
import { useReadingViewBottomMenuHeight } from '#/reading/bars/barHeights'
import { getBookBarMotion, useShownValue } from '#/reading/bars/useShownValue'
import { PlayerBar, useIsPlayerOn } from '#/reading/listening/PlayerBar'
import { MenuButton } from '#/reading/menu/MenuButton'
import type { ReadingMenuProps } from '#/reading/menu/OmbrelSettingsMenu'
import { getProgressLabels } from '#/reading/menu/progressLabels'
import { ReturnToReadingButtonContainer } from '#/reading/menu/ReturnToReadingButton'
import { TapFlash } from '#/reading/menu/TapFlash'
import { useReturnButtonScale } from '#/reading/menu/useReturnButtonScale'
import { toggleReadingProgressViewVariant } from '#/store/settings/readingSettings'
import { openDocumentActionsSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { ActionsIcon } from '#/ui/icons/icons'
import { useAnimatedValueListener } from '#/ui/motion/useAnimatedValueListener'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface EpubOmbrelSettingsMenuProps extends ReadingMenuProps {
  chunks: WebviewDocumentChunk[]
  /**
   * Where it points outside the chunks, the label gets an undefined chapter and has to do without.
   */
  currentChunkIndex: number
  currentChunkScrollDepth: number
}

/** The strip below a book: how much is read, and with the menu open what else can be done. */
export function EpubOmbrelSettingsMenu({
  doc,
  menuOpen,
  setMenuOpen,
  documentLoaded,
  tapId,
  scrollDepthValue,
  ttsIndicatorScrollValue,
  chunks,
  currentChunkIndex,
  currentChunkScrollDepth,
  ...returnProps
}: EpubOmbrelSettingsMenuProps) {
  const theme = useTheme()
  const height = useReadingViewBottomMenuHeight(true)
  // Tells whether a listening state exists, and hides the return button. Whether the player bar
  // takes up room is asked separately, as that also depends on the player's state and the
  // settings.
  const isListening = globalState(({ tts }) => tts !== null)
  const isPlayerOn = useIsPlayerOn()
  // The rest props are both read here and spread into the return button's container, where the
  // props named after the spread win.
  const scale = useReturnButtonScale(returnProps.shouldShowReturnToReadingPosition, documentLoaded)
  const shown = useShownValue(menuOpen)
  // Moves the actions button, and the progress label too when progress is set to hidden.
  const moving = getBookBarMotion(shown, 'bottom')
  // With the menu closed only the player bar stays in view.
  const lowered = shown.interpolate({
    inputRange: [0, 1],
    outputRange: [isPlayerOn ? height - 14 : 0, 0],
  })
  // With the player on and a height of 80, closing moves the strip down by 66. Of the area's 90,
  // padding included, 24 stay on the screen, with the row in it transparent, and the player bar
  // above comes down along with it. With the player off nothing moves, and the row just dims to
  // 0.7. The player bar lies outside the Pressable, so its presses don't also open the menu.
  return (
    <Animated.View style={[styles.container, { transform: [{ translateY: lowered }] }]}>
      <ReturnToReadingButtonContainer
        {...returnProps}
        doc={doc}
        menuOpen={menuOpen}
        scrollDepthValue={scrollDepthValue}
        buttonScaleValue={scale}
        isHidden={!documentLoaded || isListening}
        containerStyle={styles.returnButton}
      />
      {isPlayerOn ? (
        <View style={{ backgroundColor: theme.ombrelBackground }}>
          <PlayerBar
            menuOpen={menuOpen}
            setMenuOpen={setMenuOpen}
            scrollDepthValue={scrollDepthValue}
            ttsIndicatorScrollValue={ttsIndicatorScrollValue}
          />
        </View>
      ) : null}
      <Pressable
        role="button"
        aria-label="Open the menu"
        style={[styles.area, { backgroundColor: theme.ombrelBackground }]}
        onPress={() => setMenuOpen(true)}
      >
        <View style={{ height }}>
          <Animated.View
            style={[
              styles.row,
              {
                opacity: shown.interpolate({
                  inputRange: [0, 0.3, 1],
                  outputRange: [isPlayerOn ? 0 : 0.7, 0.7, 1],
                }),
              },
            ]}
          >
            <View style={styles.side} />
            {doc ? (
              <ProgressLabel
                doc={doc}
                menuOpen={menuOpen}
                shown={shown}
                moving={moving}
                scrollDepthValue={scrollDepthValue}
                chapter={chunks[currentChunkIndex]}
                chapterDepth={currentChunkScrollDepth}
              />
            ) : null}
            <Animated.View style={[styles.side, styles.right, moving]}>
              <MenuButton
                label="Document actions"
                icon={ActionsIcon}
                onPress={() => void openDocumentActionsSubMenu()}
              />
            </Animated.View>
          </Animated.View>
        </View>
        <TapFlash tapId={tapId} />
      </Pressable>
    </Animated.View>
  )
}

/**
 * Lays a long and a short label over each other and fades between them: the long one shows with
 * the menu open, the short one with it closed. A press switches to the next way of showing
 * progress.
 */
function ProgressLabel({
  doc,
  menuOpen,
  shown,
  moving,
  scrollDepthValue,
  chapter,
  chapterDepth,
}: {
  doc: Document
  menuOpen: boolean
  shown: Animated.Value
  /**
   * The style from getBookBarMotion, applied only in the hidden variant, so that the label then
   * comes and goes with the menu.
   */
  moving: object
  scrollDepthValue: Animated.Value
  chapter: WebviewDocumentChunk | undefined
  chapterDepth: number
}) {
  const variant = globalState(({ client }) => client.mobileReadingProgressViewVariant)
  const isHidden = variant === ReadingProgressViewVariant.Hidden
  // Text can't be drawn from an animated value, so the listener below copies each new depth here
  // and renders the label again. useCallback keeps that listener the same function from one render
  // to the next. Until the page reports a depth, the stored one stands in, or 0 where none is
  // stored.
  const [scrollDepth, setScrollDepth] = useState(0)
  useAnimatedValueListener(
    scrollDepthValue,
    useCallback(({ value }) => setScrollDepth(value), []),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: the stored place is only where the document opens; then the page tells it
  useEffect(() => setScrollDepth(doc.currentScrollPosition?.scrollDepth ?? 0), [doc.id])
  const { long, short } = getProgressLabels({ variant, doc, scrollDepth, chapter, chapterDepth })
  // In the hidden variant the short label is empty while the menu is closed, so the strip shows no
  // progress. Opening the menu brings the long label, in the secondary colour.
  return (
    <Animated.View style={isHidden ? moving : undefined}>
      <TouchableOpacity
        role="button"
        aria-label="Show the progress in another way"
        style={styles.labels}
        onPress={() => void toggleReadingProgressViewVariant()}
      >
        <Animated.View style={{ opacity: shown }}>
          <ThemedText size={13} secondary={isHidden}>
            {long}
          </ThemedText>
        </Animated.View>
        <Animated.View
          style={[
            styles.shortLabel,
            { opacity: shown.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }) },
          ]}
        >
          <ThemedText size={13}>{isHidden && !menuOpen ? '' : short}</ThemedText>
        </Animated.View>
      </TouchableOpacity>
    </Animated.View>
  )
}

/**
 * The container takes no touches itself, so the page can be touched beside the return button.
 * Equal flexible sides keep the label in the middle, although only the right one holds a button.
 * The short label is stretched over the long one, whose text therefore sets the size of the touch
 * area.
 */
const styles = StyleSheet.create({
  container: {
    position: 'absolute',
    bottom: 0,
    left: 0,
    right: 0,
    zIndex: 100,
    pointerEvents: 'box-none',
  },
  returnButton: { position: 'relative', marginBottom: 16 },
  area: { paddingTop: 10, overflow: 'hidden' },
  row: {
    height: 24,
    marginTop: 4,
    paddingHorizontal: Spacing.baseHorizontalMargin - 12,
    flexDirection: 'row',
    alignItems: 'center',
  },
  side: { flex: 1 },
  right: { alignItems: 'flex-end', paddingRight: 6 },
  labels: { alignItems: 'center', justifyContent: 'center' },
  shortLabel: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
})
