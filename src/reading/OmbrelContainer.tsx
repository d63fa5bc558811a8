/*
 * Lays out the reading screen: the text in the middle, a sidebar on either side, and the sheets
 * beside the sliding layer. A shared animated offset moves the whole layer, while the sidebars'
 * drag offset dims the text. Loading goes in steps: the page reports its HTML as loaded, a short
 * timer follows, and only then do the sidebars, their gestures and the sheets come in. A change of
 * document, or between text and PDF, sets all this back to the start.
 */
import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, type View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { Extrapolation, interpolate, useAnimatedStyle } from 'react-native-reanimated'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { DisplayTheme } from '#/foundations/screenEnums'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { keepAwake } from '#/platform/keepAwake'
import { setNavigationBarButtons } from '#/platform/navigationBar'
import { useShouldHighlightResizeStateBlockSidebarGestures } from '#/reading/annotationBar/highlightResizeState'
import { DocumentContainer } from '#/reading/DocumentContainer'
import { setOmbrelContainerMounted } from '#/reading/opening/documentNavigation'
import { LoadingTimeContext } from '#/reading/opening/loadingTime'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import {
  useDocumentOmbrelAnimatedValueContext,
  useDocumentOmbrelAnimationStyleContext,
} from '#/reading/opening/overlay'
import { useCurrentDocument } from '#/reading/opening/useCurrentDocument'
import { useFocusOnShownDocument } from '#/reading/opening/useFocusOnShownDocument'
import { useIsDocumentOmbrelTopOfStack } from '#/reading/opening/useIsDocumentOmbrelTopOfStack'
import { DocumentTableOfContents } from '#/reading/panels/contents/DocumentTableOfContents'
import { DocumentInfoContainer } from '#/reading/panels/info/DocumentInfoContainer'
import { ReadingSheets } from '#/reading/panels/ReadingSheets'
import { isShownAsPages } from '#/reading/pdf/shownPdf'
import { DocumentContainerOverlay } from '#/reading/sidebars/DocumentContainerOverlay'
import { Sidebar } from '#/reading/sidebars/Sidebar'
import { useNavigationGestures } from '#/reading/sidebars/useNavigationGestures'
import { useSidebarGestures } from '#/reading/sidebars/useSidebarGestures'
import { globalState } from '#/store/state/globalState'
import { VisiblePanel } from '#/store/window/visiblePanel'
import { OWN_LAYER } from '#/ui/motion/ownLayer'
import { BehindSheets } from '#/ui/sheet/BehindSheets'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useThemeType } from '#/ui/theming'
import { useKeysInPage } from '#/ui/window/focus'
import { useInert } from '#/ui/window/useInert'

/** The text has been drawn by then, and the rest no longer competes with it. */
const COMPONENTS_DELAY_MS = 20

/**
 * The reading screen. It lies over the whole app, is always there, and slides in when a document is
 * opened.
 */
export const OmbrelContainer = memo(function OmbrelContainer() {
  const doc = useCurrentDocument()
  const docId = doc?.id
  const isOpen = useCurrentlyReadingDocumentId() !== null
  const isPdfView = isShownAsPages(doc)
  // Date.now is passed uncalled, so React calls it for the first render only. Later documents get
  // their start time from the effect that resets the screen.
  const [loadStartTime, setLoadStartTime] = useState(Date.now)
  const [visiblePanel, setVisiblePanel] = useState<VisiblePanel>(VisiblePanel.Info)
  const [ombrelHtmlLoaded, setOmbrelHtmlLoaded] = useState(false)
  const [shouldLoadOmbrelComponents, setShouldLoadOmbrelComponents] = useState(false)
  const isOnTop = useIsDocumentOmbrelTopOfStack()

  const offset = useDocumentOmbrelAnimatedValueContext()
  const isResizing = useShouldHighlightResizeStateBlockSidebarGestures()
  const isSnapToolEnabled = globalState((state) => state.isPdfSnapToolEnabled)
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  // Told by the page. While a touch is on content that takes sideways movement itself, dragging
  // must not pull in a sidebar.
  const [isOnWideContent, setIsOnWideContent] = useState(false)
  useContentFrameEventListener('sideways-touch', setIsOnWideContent)
  // Off until the sidebars are mounted, since a drag would have nothing to show before that. In a
  // PDF the gestures stay off altogether, though the sidebars can still be opened by a press.
  const sidebars = useSidebarGestures({
    enabled: isOpen && shouldLoadOmbrelComponents && !isPdfView,
    canPullIn: !isPaginatedMode && !isOnWideContent && !isResizing,
  })
  const { openLeftMenu, openRightMenu, closeSidePanels, sidebarWidth, totalDragOffset } = sidebars
  const text = useRef<View>(null)
  // Open isn't enough: the screen may lie under another one, or a sidebar may cover the text. Keys
  // go to the page only if neither is so and its HTML has loaded.
  const isTextInFront = isOpen && isOnTop && !sidebars.isAnyOpen
  useInert(text, sidebars.isAnyOpen)
  useKeysInPage(text, isTextInFront && ombrelHtmlLoaded ? docId : undefined)
  // Off while the snap tool is on or a highlight is being resized, so that those drags don't leave
  // the document.
  const swipeBack = useNavigationGestures(offset, !isSnapToolEnabled && !isResizing)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each document, and each form of it, begins with closed sidebars
  useEffect(() => {
    // Setting this to false also runs the cleanup of the timer effect below, so a timer started
    // for the previous document can't bring in the components for the new one.
    setOmbrelHtmlLoaded(false)
    setVisiblePanel(VisiblePanel.Info)
    setShouldLoadOmbrelComponents(false)
    setIsOnWideContent(false)
    setLoadStartTime(Date.now())
    closeSidePanels()
  }, [docId, isPdfView])

  // Also where the document is still looked for, or is missing.
  useEffect(() => {
    if (isOpen) {
      setOmbrelContainerMounted()
    }
  }, [isOpen])

  useEffect(() => {
    if (ombrelHtmlLoaded) {
      // Started once the HTML is loaded and cleared if that is taken back or the screen unmounts.
      // Until it fires, the text stands alone.
      const timer = setTimeout(() => setShouldLoadOmbrelComponents(true), COMPONENTS_DELAY_MS)
      return () => clearTimeout(timer)
    }
  }, [ombrelHtmlLoaded])

  const appState = globalState((state) => state.mobileAppState)
  // biome-ignore lint/correctness/useExhaustiveDependencies: only leaving the app and coming back closes them, not turning the device
  useEffect(closeSidePanels, [appState])

  useEffect(() => {
    // Lets other parts of the app ask for a panel by event. The panel is chosen and the right
    // sidebar opened together, so this also works while the sidebar is closed.
    const showPanel = (panel: VisiblePanel) => {
      setVisiblePanel(panel)
      openRightMenu()
    }
    appEventEmitter.on('document-sidebar:setVisiblePanel', showPanel)
    return () => void appEventEmitter.off('document-sidebar:setVisiblePanel', showPanel)
  }, [openRightMenu])

  const onTocPress = useCallback(() => {
    // A PDF without a table of contents offers its thumbnails instead of an empty sidebar. The
    // contents are read at the time of the press, so they may arrive late without this callback
    // having to change.
    if (isPdfView && globalState.getState().mobileDocumentTableOfContents.length === 0) {
      appEventEmitter.emit(ForegroundEventName.ShowPdfThumbnails)
    } else {
      openLeftMenu()
    }
  }, [isPdfView, openLeftMenu])

  useFocusOnShownDocument(isOnTop ? docId : undefined)
  useNavigationBarButtons(isOpen && isOnTop)
  useAwakeScreen()

  const { width } = useWindowDimensions()
  const slide = useSlide(width)
  // The text fades by the same amount to either side. With a sidebar 300 wide, an offset of 0
  // gives full opacity, 75 or -75 gives 0.6, and from 150 on it stays at 0.2.
  const dimming = useAnimatedStyle(() => ({
    opacity: interpolate(
      totalDragOffset.value,
      [-sidebarWidth / 2, 0, sidebarWidth / 2],
      [0.2, 1, 0.2],
      Extrapolation.CLAMP,
    ),
  }))
  // Gesture.Race lets the first gesture that activates cancel the other, so one drag either moves
  // a sidebar or goes back, never both. When another screen is on top, the layer drops to a
  // negative zIndex but stays mounted. The sheets are outside the animated view and don't slide
  // with it.
  return (
    <LoadingTimeContext value={loadStartTime}>
      <GestureDetector gesture={Gesture.Race(sidebars.panResponder, swipeBack)}>
        <Animated.View
          style={[styles.layer, OWN_LAYER, { width, zIndex: isOnTop ? 100 : -1000 }, slide]}
          aria-hidden={!isOpen}
        >
          <BehindSheets style={styles.fill}>
            {shouldLoadOmbrelComponents ? (
              <DocumentContainerOverlay
                dragOffsetPosition={totalDragOffset}
                isSidebarOpen={sidebars.isAnyOpen}
                returnToReadingView={closeSidePanels}
              />
            ) : null}
            <Animated.View ref={text} style={[styles.fill, dimming]}>
              <DocumentContainer
                currentDoc={doc}
                onInfoPress={openRightMenu}
                onTocPress={onTocPress}
                ombrelHtmlLoaded={ombrelHtmlLoaded}
                setOmbrelHtmlLoaded={setOmbrelHtmlLoaded}
                shouldLoadOmbrelComponents={shouldLoadOmbrelComponents}
              />
            </Animated.View>
            {doc && shouldLoadOmbrelComponents ? (
              <>
                <Sidebar
                  width={sidebarWidth}
                  position={sidebars.leftSideBarAnimatedStyles}
                  isVisible={sidebars.visibleSide === 'left'}
                >
                  <DocumentTableOfContents
                    isVisible={sidebars.visibleSide === 'left'}
                    onHeadingClick={closeSidePanels}
                  />
                </Sidebar>
                <Sidebar
                  width={sidebarWidth}
                  position={sidebars.rightSidebarAnimatedStyles}
                  isVisible={sidebars.visibleSide === 'right'}
                >
                  <DocumentInfoContainer
                    openDocId={doc.id}
                    visiblePanel={visiblePanel}
                    setVisiblePanel={setVisiblePanel}
                    returnToReadingView={closeSidePanels}
                  />
                </Sidebar>
              </>
            ) : null}
          </BehindSheets>
        </Animated.View>
      </GestureDetector>
      {doc && shouldLoadOmbrelComponents ? (
        <ReadingSheets doc={doc} closeSidePanels={closeSidePanels} />
      ) : null}
    </LoadingTimeContext>
  )
})

/** From the digest, documents don't slide in but appear in place. */
function useSlide(width: number) {
  // The offset runs from 0, fully shown, to the window's width, fully gone. Normally the layer
  // follows it one to one.
  const offset = useDocumentOmbrelAnimatedValueContext()
  const animationStyle = useDocumentOmbrelAnimationStyleContext()
  return useAnimatedStyle(() => {
    const isDigest = animationStyle.value === 'digest'
    // For the digest the layer holds still and only fades, until the last 10 points take it off
    // the screen. With a width of 400, an offset of 200 gives half opacity and no movement, while
    // 395 gives a shift of 200. Without that last stretch an invisible layer would still lie over
    // the app.
    const from = isDigest ? width - 10 : 0
    return {
      opacity: isDigest ? interpolate(offset.value, [0, width], [1, 0], Extrapolation.CLAMP) : 1,
      transform: [
        {
          translateX: interpolate(offset.value, [from, width], [0, width], Extrapolation.CLAMP),
        },
      ],
    }
  })
}

/** The system's buttons stand on the document's background, which has the theme's brightness. */
function useNavigationBarButtons(isShown: boolean): void {
  const themeType = useThemeType()
  useEffect(() => {
    if (isShown) {
      // Runs again when the theme changes while the screen is shown. Every theme but the default
      // one gets light buttons.
      setNavigationBarButtons(themeType === DisplayTheme.Default ? 'dark' : 'light')
    }
  }, [isShown, themeType])
}

function useAwakeScreen(): void {
  const isWanted = globalState(({ client }) => client.keepAwakeWhileReading)
  // What keepAwake returns is handed to React as the effect's cleanup, so it runs when the setting
  // is turned off or the screen unmounts.
  useEffect(() => (isWanted ? keepAwake() : undefined), [isWanted])
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: 0,
    overflow: 'hidden',
    backgroundColor: BASE_COLORS.neutral00,
  },
  fill: { flex: 1 },
})
