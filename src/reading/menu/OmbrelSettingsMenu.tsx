/*
 * Draws the drawer at the bottom of the reading view, the button floating above it, and a
 * placeholder for the time of loading. One animated offset drives the movement: 0 is open, and the
 * closed offset is how far down the drawer rests when closed. The title strip and the row of
 * buttons share one place and take their position and opacity from that offset, so one gives way
 * to the other. Listening holds the drawer open unless the document is in paginated mode.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, TouchableOpacity, View } from 'react-native'
import { updateDocumentLocation } from '#/documents/locations'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import {
  getDocumentDisplayTitle,
  getUIFriendlyNameForDocumentLocation,
} from '#/foundations/documents/documentAccessors'
import type { DocumentLocation } from '#/foundations/documents/documentEnums'
import { isFirstClassDocument, isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import { makeLogger } from '#/foundations/logger'
import { isTablet } from '#/platform/isTablet'
import { useReadingViewBottomMenuHeight } from '#/reading/bars/barHeights'
import { PlayerBar, useIsPlayerOn } from '#/reading/listening/PlayerBar'
import { AutoScrollButton } from '#/reading/menu/AutoScrollButton'
import { MenuButton } from '#/reading/menu/MenuButton'
import { ReturnToReadingButtonContainer } from '#/reading/menu/ReturnToReadingButton'
import { TapFlash } from '#/reading/menu/TapFlash'
import { useReturnButtonScale } from '#/reading/menu/useReturnButtonScale'
import { useReadOn } from '#/reading/opening/useReadOn'
import { DocumentLocationIconMap } from '#/reading/panels/actions/MoveDocActions'
import { setYTAutoScroll } from '#/reading/video/youtubeState'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { openDocumentActionsSubMenu, openMobileLastAnnotationSubpanelOpened } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { BlurView } from '#/ui/BlurView'
import { ActionsIcon, NoteIcon } from '#/ui/icons/icons'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { LoadingBar } from '#/ui/progress/LoadingBar'
import { ProgressBar } from '#/ui/progress/ProgressBar'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { SettlingSpot } from '#/ui/window/TouchGuard'
import { useInert } from '#/ui/window/useInert'
import { useMobileLoggedInRootContainerNavBarHeight } from '#/ui/window/useMobileLoggedInRootContainerNavBarHeight'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const logger = makeLogger('OmbrelSettingsMenu')

export interface ReadingMenuProps {
  doc: Document | null
  menuOpen: boolean
  setMenuOpen: (isOpen: boolean) => void
  documentLoaded: boolean
  /** How far the document has been read, 0 to 1. */
  readingDepth: number
  /** Where the reader is now. */
  scrollDepthValue: Animated.Value
  /** Where the voice is. */
  ttsIndicatorScrollValue: Animated.Value
  /**
   * A change to 2 or more lights up the title; 0 and 1 leave it dark.
   */
  tapId: number
  shouldShowReturnToReadingPosition: boolean
  returnToReading: () => void
  setReadingPositionToCurrentScrollPosition: () => void
}

interface OmbrelSettingsMenuProps extends ReadingMenuProps {
  isUserReading: boolean
}

/** The drawer below the text: closed, a progress bar and the title; open, what to do with the document. */
export function OmbrelSettingsMenu({
  doc,
  menuOpen,
  setMenuOpen,
  documentLoaded,
  readingDepth,
  scrollDepthValue,
  ttsIndicatorScrollValue,
  tapId,
  isUserReading,
  returnToReading,
  ...returnProps
}: OmbrelSettingsMenuProps) {
  const theme = useTheme()
  const barHeight = useMobileLoggedInRootContainerNavBarHeight()
  const isPlayerOn = useIsPlayerOn()
  const closedOffset = useMenuClosedOffset(isPlayerOn)
  const isListening = globalState(({ tts }) => tts !== null)
  // The hook comes first so that it runs on every render. Behind `isListening &&` it would be
  // skipped while nothing is read aloud, and React needs the same hooks each time.
  const isHeldOpen = useIsDocInPaginatedMode(doc) ? false : isListening
  const offset = useDrawerOffset({ isOpen: menuOpen, isHeldOpen, closedOffset })
  const scale = useReturnButtonScale(returnProps.shouldShowReturnToReadingPosition, documentLoaded)
  const windowHeight = useWindowHeight()
  // Stays 0 until the first layout, so the return button starts out 30 above the bottom; a height
  // of 120 then puts it at 150. Transforms don't change the layout height, which is why the button
  // also gets the offset, to slide along with the drawer.
  const [drawerHeight, setDrawerHeight] = useState(0)
  const buttonRow = useRef<View>(null)
  // Held open counts as open even if `menuOpen` is false. The row stays mounted when closed and
  // merely fades, so it has to be made inert as well.
  const areButtonsShown = menuOpen || isHeldOpen
  useInert(buttonRow, !areButtonsShown)

  // Takes the value for open first, then the one for closed. As the drawer closes, the row sinks
  // by its own height and out of the clipped part, while the title strip comes down the last 20 to
  // its place.
  const slide = (outputRange: number[]) =>
    offset.interpolate({ inputRange: [0, closedOffset], outputRange })
  // The two layers fade at different points of the way. With a closed offset of 20 the title is
  // invisible up to 10 and full from 18, while the buttons fade from 0 to 20. With the player on,
  // both ends of the title's opacity are 0, so it never shows. The `Math.min` makes sure that the
  // buttons are gone by the time a drawer with a shorter way is closed.
  return (
    <>
      <ReturnToReadingButtonContainer
        {...returnProps}
        doc={doc}
        menuOpen={menuOpen}
        returnToReading={returnToReading}
        readingDepth={readingDepth}
        scrollDepthValue={scrollDepthValue}
        menuOffset={offset}
        buttonScaleValue={scale}
        isHidden={!documentLoaded || isListening}
        containerStyle={{ bottom: drawerHeight + 30 }}
      />
      <Animated.View
        style={[styles.drawer, { transform: [{ translateY: offset }] }]}
        onLayout={({ nativeEvent }) => setDrawerHeight(nativeEvent.layout.height)}
      >
        <BlurView backgroundColor={theme.backgroundPrimary} />
        <ResumeAutoScroll doc={doc} />
        {isPlayerOn ? (
          <PlayerBar
            menuOpen={areButtonsShown}
            setMenuOpen={setMenuOpen}
            scrollDepthValue={scrollDepthValue}
            ttsIndicatorScrollValue={ttsIndicatorScrollValue}
          />
        ) : documentLoaded ? (
          <ProgressBar
            thin={false}
            readingDepth={readingDepth}
            scrollDepthValue={scrollDepthValue}
            fakeProgress={isUserReading}
          />
        ) : (
          <LoadingBar loading />
        )}
        <View style={styles.expandingPart}>
          <Animated.View
            style={[
              styles.titleStrip,
              {
                backgroundColor: theme.ombrelBackground,
                transform: [{ translateY: slide([-20, 0]) }],
                opacity: offset.interpolate({
                  inputRange: [closedOffset * 0.5, closedOffset * 0.9],
                  outputRange: [0, isPlayerOn ? 0 : 1],
                  extrapolate: 'clamp',
                }),
              },
            ]}
          >
            <TouchableOpacity
              role="button"
              aria-label="Open the menu"
              hitSlop={{ top: 20, bottom: 20 }}
              style={styles.title}
              onPress={() => setMenuOpen(true)}
            >
              <Title doc={doc} />
              <TapFlash tapId={tapId} />
            </TouchableOpacity>
          </Animated.View>
          <Animated.View
            ref={buttonRow}
            style={{
              height: barHeight,
              borderTopWidth: isPlayerOn ? 1 : 0,
              borderTopColor: theme.borderSecondary,
              pointerEvents: areButtonsShown ? 'auto' : 'none',
              opacity: offset.interpolate({
                inputRange: [0, Math.min(20, closedOffset)],
                outputRange: [1, 0],
                extrapolate: 'clamp',
              }),
              transform: [{ translateY: slide([0, barHeight]) }],
            }}
          >
            <Buttons doc={doc} />
            {areButtonsShown ? <SettlingSpot top={windowHeight - 2 * barHeight} /> : null}
          </Animated.View>
        </View>
      </Animated.View>
    </>
  )
}

/** How far the drawer goes down when it closes. */
function useMenuClosedOffset(isPlayerOn: boolean): number {
  // With a bar of 52 and a closed height of 32 the drawer goes down by 20; with the player on, by
  // 36. The minimum of 1 also keeps the input ranges of the interpolations, which start at 0 and
  // end here, in ascending order.
  const barHeight = useMobileLoggedInRootContainerNavBarHeight()
  const closedHeight = useReadingViewBottomMenuHeight()
  // High system bars may leave nothing to move, but the drawer still has to open and close.
  return Math.max(barHeight - (isPlayerOn ? 16 : closedHeight), 1)
}

function useDrawerOffset({
  isOpen,
  isHeldOpen,
  closedOffset,
}: {
  isOpen: boolean
  isHeldOpen: boolean
  closedOffset: number
}): Animated.Value {
  // Made once and kept, since all the styles hang on this very object. It starts where it belongs,
  // so a menu mounted closed doesn't slide down first.
  const [offset] = useState(() => new Animated.Value(isOpen ? 0 : closedOffset))
  useEffect(() => {
    // Jumps to open without a slide, and setting the value stops a slide that is under way. When
    // the hold ends, the effect runs again and moves to whatever `isOpen` says.
    if (isHeldOpen) {
      offset.setValue(0)
      return
    }
    // A new closed offset, as when the player comes on, also starts a slide, so a closed drawer
    // doesn't rest at the old height. Hang only transforms and opacity on this value: the native
    // driver can't animate layout properties such as height.
    qvAnimatedTiming(offset, {
      toValue: isOpen ? 0 : closedOffset,
      duration: 200,
      easing: Easing.linear,
      useNativeDriver,
    }).start()
  }, [isOpen, isHeldOpen, closedOffset, offset])
  return offset
}

function Title({ doc }: { doc: Document | null }) {
  return (
    <ThemedText secondary size={11} numberOfLines={1} ellipsizeMode="tail">
      {doc ? getDocumentDisplayTitle(doc) : ''}
    </ThemedText>
  )
}

function ResumeAutoScroll({ doc }: { doc: Document | null }) {
  // Scrolling along is off although the video plays; a paused video gets no button.
  const hasStopped = globalState(
    ({ client, youtube }) => !client.youtube.autoScroll && youtube.isPlaying,
  )
  const isVideo = doc !== null && isFirstClassDocument(doc) && isYouTubeUrl(doc.url ?? '')
  return hasStopped && isVideo ? (
    <AutoScrollButton
      style={styles.autoScroll}
      onPress={() => void setYTAutoScroll(true, { userInteraction: 'press' })}
    />
  ) : null
}

function Buttons({ doc }: { doc: Document | null }) {
  const theme = useTheme()
  const locations = useDocumentLocations()
  const move = useMove(doc?.id)
  // Built once for two places: at the end of the group on a phone, in a group of its own at the
  // right edge on a tablet.
  const actions: ReactNode = (
    <MenuButton
      label="Document actions"
      icon={ActionsIcon}
      onPress={() => void openDocumentActionsSubMenu()}
    />
  )
  // The button of the location where the document already is gets disabled. Without a document
  // none matches, so all stay enabled, and `useMove` lets a press pass without effect.
  return (
    <View style={styles.buttons}>
      <View style={styles.group}>
        {locations.map((location) => (
          <MenuButton
            key={location}
            label={`Move to ${getUIFriendlyNameForDocumentLocation(location, false)}`}
            icon={DocumentLocationIconMap[location]}
            disabled={doc?.triage_status === location}
            onPress={() => void move(location)}
          />
        ))}
        <View style={[styles.divider, { borderColor: theme.borderPrimary }]} />
        <MenuButton
          label="Notes and tags"
          icon={NoteIcon}
          showIndicator={Boolean(doc?.notes)}
          onPress={() => void openMobileLastAnnotationSubpanelOpened()}
        />
        {isTablet ? null : actions}
      </View>
      {isTablet ? <View style={styles.rightGroup}>{actions}</View> : null}
    </View>
  )
}

/** Moves the document and goes on to the next one, or back to the list. */
function useMove(docId: string | undefined): (location: DocumentLocation) => Promise<void> {
  const readOn = useReadOn()
  return async (location) => {
    if (docId) {
      // The callback returns nothing, so `readOn` neither waits for the move to finish nor hears
      // of its failure. That is why the error has to be caught and logged right here.
      await readOn(docId, () => {
        updateDocumentLocation(docId, location, { userInteraction: 'unknown' }).catch((error) => {
          logger.error('Could not move the document', { error })
        })
      })
    }
  }
}

/** Holds the drawer's place while the text loads. */
export function OmbrelSettingsMenuLoadingPlaceholder({ doc }: { doc: Document | null }) {
  const theme = useTheme()
  // The same height that `useMenuClosedOffset` reckons with, so that the text above doesn't find a
  // strip of another size when the drawer takes over.
  const height = useReadingViewBottomMenuHeight()
  return (
    <View style={[styles.drawer, { height, backgroundColor: theme.ombrelBackground }]}>
      <LoadingBar loading />
      <View style={styles.title}>
        <Title doc={doc} />
      </View>
    </View>
  )
}

/**
 * The title strip is absolute, so the row of buttons alone gives the expanding part its height.
 * Its hidden overflow cuts off the sinking row and what the 87 of the title has too much. The
 * drawer's `zIndex` of 100 must stay below the 101 of the return button.
 */
const styles = StyleSheet.create({
  drawer: { position: 'absolute', bottom: 0, left: 0, right: 0, alignItems: 'center', zIndex: 100 },
  autoScroll: { position: 'absolute', bottom: 100 },
  expandingPart: { width: '100%', overflow: 'hidden' },
  titleStrip: { position: 'absolute', top: 0, left: 0, right: 0 },
  title: {
    height: 87,
    paddingTop: 8,
    paddingHorizontal: Spacing.baseHorizontalMargin,
    alignItems: 'center',
  },
  buttons: {
    flex: 1,
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingTop: 14,
    paddingHorizontal: 16,
  },
  group: {
    flex: 1,
    maxWidth: 500,
    flexDirection: 'row',
    alignItems: 'flex-start',
    justifyContent: 'space-between',
  },
  rightGroup: { width: 100, alignItems: 'flex-end' },
  divider: { width: 1, height: 20, borderLeftWidth: 1 },
})
