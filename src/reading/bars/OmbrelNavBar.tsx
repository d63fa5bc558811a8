/*
 * Draws the top bar for texts other than books, along with an unseen strip at the top edge that
 * scrolls to the top. The bar slides and fades with a value that follows menuOpen, while the strip
 * stays in place and works with the menu closed too. Also holds useClosedSheets, which this bar
 * and the one for books both call when they mount.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, Pressable, StyleSheet, View } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { BarButton } from '#/reading/bars/BarButton'
import { ListenButton } from '#/reading/bars/ListenButton'
import { getBarOpacity, useShownValue } from '#/reading/bars/useShownValue'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { setCmdPaletteOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { BackIcon, InfoIcon, TableOfContentsIcon } from '#/ui/icons/icons'
import { useInert } from '#/ui/window/useInert'

const BAR_HEIGHT = 40
/**
 * Keeps the strip at the top edge tall enough to touch on screens that report little or no inset.
 */
const LEAST_INSET = 16

interface OmbrelNavBarProps {
  menuOpen: boolean
  scrollToTop: () => void
  onInfoPress: () => void
  onTocPress: () => void
  /** While the document loads. */
  showBackButtonOnly: boolean
  /**
   * Not sufficient by itself: ListenButton still renders nothing for a document without text to
   * speech, and the whole group is left out while only the back button shows.
   */
  showTTSButton: boolean
}

/** The bar above every text that is no book. */
export function OmbrelNavBar({
  menuOpen,
  scrollToTop,
  onInfoPress,
  onTocPress,
  showBackButtonOnly,
  showTTSButton,
}: OmbrelNavBarProps) {
  const { navigateAwayFromDoc } = useDocumentNavigation()
  const topInset = Math.max(useSafeAreaInsets().top, LEAST_INSET)
  // A first guess until onLayout reports the real height, which the hidden position depends on.
  const [height, setHeight] = useState(BAR_HEIGHT)
  const shown = useShownValue(menuOpen)
  const bar = useRef<View>(null)
  useInert(bar, !menuOpen)
  useClosedSheets()

  // With a height of 40 and an inset of 24, the bar rests at 24 when shown and at -64 when hidden,
  // which puts its lower edge 24 above the screen. The clamp keeps it within these two places if
  // the value overshoots.
  const translateY = shown.interpolate({
    inputRange: [0, 1],
    outputRange: [-(height + topInset), topInset],
    extrapolate: 'clamp',
  })
  return (
    <>
      <Pressable
        role="button"
        aria-label="Scroll to top"
        style={[styles.topEdge, { height: topInset }]}
        onPress={scrollToTop}
        // Otherwise a long press would scroll as well.
        onLongPress={() => {}}
      />
      <Animated.View
        ref={bar}
        style={[styles.bar, { opacity: getBarOpacity(shown), transform: [{ translateY }] }]}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      >
        <View style={styles.group}>
          <BarButton
            label="Back"
            icon={BackIcon}
            onPress={navigateAwayFromDoc}
            isRaised
            testID="backButton"
          />
          {showBackButtonOnly ? null : (
            <BarButton
              label="Table of contents"
              icon={TableOfContentsIcon}
              onPress={onTocPress}
              isRaised
              testID="tocButton"
            />
          )}
        </View>
        {showBackButtonOnly ? null : (
          <View style={styles.group}>
            {showTTSButton ? <ListenButton /> : null}
            <BarButton label="Document info" icon={InfoIcon} onPress={onInfoPress} isRaised />
          </View>
        )}
      </Animated.View>
    </>
  )
}

/** Sheets of the screen before don't belong over the document. */
export function useClosedSheets(): void {
  // Runs once per mount and reads both stores through getState, without subscribing. If it
  // followed them, it would close sheets that the reader opens later.
  useEffect(() => {
    // The bar is also mounted, empty, while a list is in front.
    const isReading = Boolean(documentOmbrelNavigationState.getState().currentlyReadingId)
    // And anew when the appearance sheet turns a PDF's pages into text.
    const isRestyled = globalState
      .getState()
      .cmdPalette.openSubmenus.includes(SubMenu.StyleSettings)
    if (isReading && !isRestyled) {
      // Not awaited, and no user event is created, since nobody pressed anything to close the
      // sheets.
      void setCmdPaletteOpen(false, { userInteraction: 'unknown', shouldCreateUserEvent: false })
    }
  }, [])
}

/**
 * The strip lies above the bar in zIndex, so it takes the touches where the two overlap during the
 * slide. At rest the bar starts right below it.
 */
const styles = StyleSheet.create({
  topEdge: { position: 'absolute', top: 0, left: 0, right: 0, zIndex: 11 },
  bar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    zIndex: 10,
    height: BAR_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 16,
    pointerEvents: 'box-none',
  },
  group: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
