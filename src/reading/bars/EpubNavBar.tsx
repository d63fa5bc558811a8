/*
 * Draws the top bar of a book and moves it as menuOpen changes. One animated value follows
 * menuOpen, and both the motion and the opacity of the row are derived from it. In scrolling mode
 * the whole bar moves; in pages it keeps its place and the button groups move within it, so that
 * the title can stay. Most presses are handed in by the parent, while the appearance button opens
 * its submenu through the store.
 */
import { useRef } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'
import { DisplayTheme, ReadingProgressViewVariant } from '#/foundations/screenEnums'
import { BarButton } from '#/reading/bars/BarButton'
import { useReadingViewNavBarHeight } from '#/reading/bars/barHeights'
import { useClosedSheets } from '#/reading/bars/OmbrelNavBar'
import { getBookBarMotion, useShownValue } from '#/reading/bars/useShownValue'
import { openStyleSettingsSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { BlurView } from '#/ui/BlurView'
import { AppearanceIcon, BackIcon, InfoIcon, TableOfContentsIcon } from '#/ui/icons/icons'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { useInert } from '#/ui/window/useInert'

interface EpubNavBarProps {
  menuOpen: boolean
  doc: Document | null
  onTocPress: () => void
  onInfoPress: () => void
  onBackPress: () => void
  /** Until the sidebars and sheets are there. */
  showBackButtonOnly: boolean
}

/** The bar above a book. In pages it stays as a running head when the menu is closed. */
export function EpubNavBar({
  menuOpen,
  doc,
  onTocPress,
  onInfoPress,
  onBackPress,
  showBackButtonOnly,
}: EpubNavBarProps) {
  const theme = useTheme()
  const height = useReadingViewNavBarHeight(true)
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  // When the reader hides the progress, the title moves away with the buttons, so a closed menu
  // leaves no running head in pages.
  const isProgressHidden = globalState(
    ({ client }) => client.mobileReadingProgressViewVariant === ReadingProgressViewVariant.Hidden,
  )
  const shown = useShownValue(menuOpen)
  const content = useRef<View>(null)
  // The row stays mounted when the menu is closed, and in pages its title stays in sight, so it
  // has to be made inert instead of being removed.
  useInert(content, !menuOpen)
  const heading = useActiveHeading()
  useClosedSheets()

  // Goes to the outer bar in scrolling mode only. In pages that would carry off the title and the
  // backdrop too, so there the parts get it one by one.
  const moving = getBookBarMotion(shown, 'top')
  // The row never fades below 0.7, which keeps the running head legible. It holds 0.7 until the
  // value reaches 0.3 and then rises evenly: at 0.65 it is 0.85.
  const contentOpacity = shown.interpolate({
    inputRange: [0, 0.3, 1],
    outputRange: [0.7, 0.7, 1],
  })
  return (
    <Animated.View style={[styles.bar, { height }, isPaginatedMode ? undefined : moving]}>
      {isPaginatedMode ? (
        <View
          style={[
            styles.pageBackdrop,
            { height: height + 10, backgroundColor: theme.ombrelBackgroundOpaque },
          ]}
        />
      ) : (
        <BlurView
          backgroundColor={theme.ombrelBackground}
          androidBackgroundColor={theme.ombrelBackground}
          blurAmount={2}
          opacity={theme.type === DisplayTheme.Dark ? 0.5 : 0.7}
        />
      )}
      <Animated.View ref={content} style={[styles.content, { opacity: contentOpacity }]}>
        <Animated.View style={[styles.group, moving]}>
          <BarButton label="Back" icon={BackIcon} onPress={onBackPress} testID="backButton" />
          {showBackButtonOnly ? null : (
            <BarButton
              label="Table of contents"
              icon={TableOfContentsIcon}
              onPress={onTocPress}
              testID="tocButton"
            />
          )}
        </Animated.View>
        <Animated.View style={[styles.middle, isProgressHidden ? moving : undefined]}>
          <ThemedText
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.9}
            style={styles.title}
          >
            {(menuOpen && heading) || getDocumentOverrideOrReal(doc, 'title')}
          </ThemedText>
        </Animated.View>
        <Animated.View style={[styles.group, styles.right, moving]}>
          {showBackButtonOnly ? null : (
            <>
              <BarButton
                label="Appearance"
                icon={AppearanceIcon}
                onPress={openStyleSettingsSubMenu}
                testID="stylesButton"
              />
              <BarButton label="Document info" icon={InfoIcon} onPress={onInfoPress} />
            </>
          )}
        </Animated.View>
      </Animated.View>
    </Animated.View>
  )
}

/** The last: a part and its first chapter may lead to the same place. */
const useActiveHeading = (): string | undefined =>
  globalState(
    ({ mobileDocumentTableOfContents, mobileActiveTableOfContentsHeadingId }) =>
      mobileDocumentTableOfContents.findLast(
        ({ id }) => id === mobileActiveTableOfContentsHeadingId,
      )?.headingDisplay,
  )

/**
 * The groups take one share of the width each and the title two, so the title stays centred even
 * while the right group is empty. The backdrop is drawn 10 taller than the bar and takes no
 * touches, so the text beneath that overhang can still be pressed. With box-none, touches between
 * the buttons go through as well.
 */
const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    zIndex: 10,
    justifyContent: 'flex-end',
    paddingBottom: 4,
    pointerEvents: 'box-none',
  },
  pageBackdrop: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'none' },
  content: {
    height: 32,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: 12,
    pointerEvents: 'box-none',
  },
  group: { flex: 1, flexDirection: 'row', gap: 8 },
  right: { justifyContent: 'flex-end' },
  middle: { flex: 2, alignItems: 'center' },
  title: { textAlign: 'center', fontSize: 13 },
})
