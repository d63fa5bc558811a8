/*
 * Puts the open document on the screen and ties its content, bars, menus and reading progress
 * together. A new document, or a switch between its text and PDF forms, resets the loading state.
 * When the content then reports its depths, progress is initialised, the document counts as loaded
 * and the menu is released a moment later. The menu state is shared: progress and scrolling can
 * toggle it, and the bars and the settings menu follow it. Whether the HTML is loaded is kept by
 * the parent and passed down, so it must be set through the given setter.
 */
import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PageEvents } from '#/content-frame/messages'
import { markDocumentAsOpened } from '#/documents/documentActions'
import { setCurrentlyReading } from '#/documents/reading/currentlyReading'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { useAppEvent } from '#/foundations/useAppEvent'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { onNetworkStateChange } from '#/platform/networkMonitor'
import { AnnotationBarPopover } from '#/reading/annotationBar/AnnotationBarPopover'
import { useHighlightResizeState } from '#/reading/annotationBar/highlightResizeState'
import { useReadingViewMenuOpen } from '#/reading/bars/bottomMenu'
import { EpubNavBar } from '#/reading/bars/EpubNavBar'
import { OmbrelNavBar } from '#/reading/bars/OmbrelNavBar'
import { useChunksForDocument } from '#/reading/chunks/useChunksForDocument'
import { DocumentCoverLoader } from '#/reading/cover/DocumentCoverLoader'
import { DocumentContent } from '#/reading/DocumentContent'
import { EpubOmbrelSettingsMenu } from '#/reading/menu/EpubOmbrelSettingsMenu'
import {
  OmbrelSettingsMenu,
  OmbrelSettingsMenuLoadingPlaceholder,
  type ReadingMenuProps,
} from '#/reading/menu/OmbrelSettingsMenu'
import { DocumentLoadingView } from '#/reading/opening/DocumentLoadingView'
import { isDocumentLeft, useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { useComponentStartLoadTime } from '#/reading/opening/loadingTime'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { useIsLongFormViewEnabledOnDocument } from '#/reading/page/longFormView'
import { useTableOfContentsManager } from '#/reading/page/tableOfContents'
import { isShownAsPages } from '#/reading/pdf/shownPdf'
import { useDocumentScrollHandlers } from '#/reading/progress/useDocumentScrollHandlers'
import { useManageTtsPosition } from '#/reading/progress/useManageTtsPosition'
import { useReadingProgressManager } from '#/reading/progress/useReadingProgressManager'
import { getYoutubeIdFromUrl } from '#/reading/video/youtubeUrl'
import { useMobileDeveloperSetting } from '#/store/settings/developerSettings'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { setFocusedDocumentId } from '#/store/transientState'
import { useTheme } from '#/ui/theming'
import { useInert } from '#/ui/window/useInert'

const logger = makeLogger('DocumentContainer')

/** Fast documents show without a word about loading. */
const LOADING_VIEW_DELAY_MS = 1500
/** A tap that was meant for the loading view must not open the menu. */
const MENU_HOLD_MS = 100

interface DocumentContainerProps {
  /**
   * Null while there is no document record, even if an id is already open; the loading view then
   * goes by that id.
   */
  currentDoc: Document | null
  onInfoPress: () => void
  onTocPress: () => void
  /**
   * Belongs to the parent, but is set to false here for each new document and to true once its
   * content reports in.
   */
  ombrelHtmlLoaded: boolean
  setOmbrelHtmlLoaded: (isLoaded: boolean) => void
  /** What isn't needed to see the text may be mounted. */
  shouldLoadOmbrelComponents: boolean
}

/** The open document with its bars, menus and sheets. */
export const DocumentContainer = memo(function DocumentContainer({
  currentDoc,
  onInfoPress,
  onTocPress,
  ombrelHtmlLoaded,
  setOmbrelHtmlLoaded,
  shouldLoadOmbrelComponents,
}: DocumentContainerProps) {
  const theme = useTheme()
  const screen = useRef<View>(null)
  const openId = useCurrentlyReadingDocumentId()
  // Goes by the open id and not by currentDoc, so a document whose record is still missing doesn't
  // count as closed.
  useInert(screen, openId === null)
  const docId = currentDoc?.id
  /** Also one that isn't there. */
  const awaitedId = docId ?? openId
  const { chunks, setChunkContentState, chaptersStatus } = useChunksForDocument(docId)
  const [selectionExists, setSelectionExists] = useState(false)
  // Says that the wait is over, not that loading is still going on; the loading view also checks
  // the loaded flag.
  const [canShowLoadingView, setCanShowLoadingView] = useState(false)
  const [isMenuHeldBack, setIsMenuHeldBack] = useState(true)
  // A failed opening makes the loading view treat the document as one without content, even when
  // there are chunks.
  const [hasOpeningFailed, setHasOpeningFailed] = useState(false)
  const onOpeningFailed = useCallback(() => setHasOpeningFailed(true), [])
  const [isDocumentNotTtsable, setIsDocumentNotTtsable] = useState(false)
  const { navigateAwayFromDoc } = useDocumentNavigation()
  const isAnySheetOpen = useMobileSubmenuOpen()
  const isFindSheetOpen = useMobileSubmenuOpen(SubMenu.Search)
  const isLongForm = useIsLongFormViewEnabledOnDocument(currentDoc)
  const { status: resizeStatus } = useHighlightResizeState()
  // A document without an address is looked up as an empty string, so the check needs no case of
  // its own for null.
  const isVideo = getYoutubeIdFromUrl(currentDoc?.url ?? '') !== null
  const isPdfView = isShownAsPages(currentDoc)
  /** The PDF view keeps its place and its contents itself. */
  const textDoc = isPdfView ? null : currentDoc

  const menu = useReadingViewMenuOpen(docId)
  // Has to come before the two hooks that take its callbacks, keepPlace and
  // updateReadingPositionCallback. Tracking pauses for videos and while the find sheet is open.
  const progress = useReadingProgressManager({
    doc: textDoc,
    isTrackingAllowed: !isVideo && !isFindSheetOpen,
    chunks: chunks.document,
    toggleBottomMenu: menu.toggleBottomMenu,
  })
  // For a PDF view this hook and the next get null instead of being skipped, because React needs
  // the same hooks in the same order at every render.
  useTableOfContentsManager(textDoc)
  useManageTtsPosition(textDoc, ombrelHtmlLoaded, chunks.document, progress.keepPlace)
  // Unlike the hooks above it gets currentDoc, so it also knows of a document that is shown as a
  // PDF.
  const scroll = useDocumentScrollHandlers({
    doc: currentDoc,
    chunks: chunks.document,
    isLoaded: ombrelHtmlLoaded,
    setSelectionExists,
    updateReadingPositionCallback: progress.updateReadingPositionCallback,
    toggleBottomMenu: menu.toggleBottomMenu,
    setIsMenuManuallyShown: menu.setIsMenuManuallyShown,
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each document, and each form of it, loads from the start
  useEffect(() => {
    // Everything that the last document left behind is cleared before the new one reports. Without
    // this its loaded flag would hide the loading view, and its failure or missing speech would be
    // taken for the new one's.
    setCanShowLoadingView(false)
    setIsMenuHeldBack(true)
    setOmbrelHtmlLoaded(false)
    setIsDocumentNotTtsable(false)
    setHasOpeningFailed(false)
    // Loading doesn't stop the timer. A document that is there after 800 ms still sets the flag at
    // 1500, but nothing shows, as the loaded flag is true by then. The cleanup stops the timer
    // when the document or its form changes, so that an old wait can't cut the new one short.
    const timer = setTimeout(() => setCanShowLoadingView(true), LOADING_VIEW_DELAY_MS)
    return () => clearTimeout(timer)
  }, [docId, isPdfView])

  // Holds the id of the latest render, while the callback below keeps the id that it was made
  // with.
  const latestId = useLiveValueRef(docId)
  const onDocumentLoaded = useCallback(
    (depths: PageEvents['doc-content-loaded']) => {
      // A report can arrive after the reader has moved on. If the callback was made for document A
      // and B is now open, the two ids differ and the report is dropped, so B isn't marked as
      // loaded with A's depths.
      if (!docId || latestId.current !== docId) {
        return
      }
      // While it slides out, the focus may belong to a row of the list beneath.
      if (!isDocumentLeft()) {
        void setFocusedDocumentId(docId, { userInteraction: 'unknown' })
      }
      // The depths go in before the loaded flag is set, so hooks that wait for the flag find the
      // progress already initialised.
      progress.init(depths)
      setOmbrelHtmlLoaded(true)
      menu.setBottomMenuOpen(false)
      // The menu is closed at once but held back for another 100 ms, counted from the load and not
      // from the opening of the document.
      setTimeout(() => setIsMenuHeldBack(false), MENU_HOLD_MS)
    },
    [docId, progress.init, menu.setBottomMenuOpen, setOmbrelHtmlLoaded],
  )

  // Waits until the less urgent components may load, so this work doesn't compete with showing the
  // text. Both calls start together, and the first failure is logged without stopping the other.
  // It runs again for each new id.
  useEffect(() => {
    if (shouldLoadOmbrelComponents && docId) {
      Promise.all([
        markDocumentAsOpened(docId),
        setCurrentlyReading(docId, { userInteraction: 'unknown' }),
      ]).catch((error) => {
        // The text shows all the same.
        logger.error('Could not note that the document was opened', { error: String(error) })
      })
    }
  }, [shouldLoadOmbrelComponents, docId])
  // Another device may have opened another text since.
  useAppEvent(
    'document-gone-on-with',
    (id: string) =>
      id === docId && !isDocumentLeft() && setCurrentlyReading(id, { userInteraction: 'unknown' }),
  )
  // The answer is stored the other way round, so the speech button is shown until the page says
  // that the text can't be read aloud.
  useContentFrameEventListener(
    'is-document-ttsable',
    (isTtsable) => setIsDocumentNotTtsable(!isTtsable),
    { evenWhenInactive: true },
  )
  useImageRetry()
  useLoadingTimeToast(ombrelHtmlLoaded)
  // Does nothing on mounting and closes the find sheet on leaving. That state lives outside this
  // component; left open, it would show the menu and pause progress tracking in the next document.
  useEffect(() => () => void setMobileSubmenuOpen(SubMenu.Search, false), [])

  // A find sheet keeps the menu up even when both menu flags are false. The PDF view is exempt
  // from the hold, which ends only in onDocumentLoaded. Resizing a highlight hides the menu
  // without touching its flags, so it returns as it was when the resizing ends.
  const isMenuOpen =
    (menu.bottomMenuOpen || menu.isMenuManuallyShown || isFindSheetOpen) &&
    (isPdfView || !isMenuHeldBack) &&
    resizeStatus === 'inactive'
  // Shared by both settings menus, so a change here reaches long documents and ordinary ones
  // alike.
  const menuProps: ReadingMenuProps = {
    doc: currentDoc,
    menuOpen: isMenuOpen,
    // Either flag alone keeps the menu open, so closing has to clear both.
    setMenuOpen: (isOpen) => {
      menu.setIsMenuManuallyShown(isOpen)
      menu.setBottomMenuOpen(isOpen)
    },
    documentLoaded: ombrelHtmlLoaded,
    readingDepth: currentDoc?.readingPosition?.scrollDepth ?? 0,
    scrollDepthValue: scroll.scrollingValue,
    ttsIndicatorScrollValue: scroll.ttsIndicatorScrollValue,
    tapId: menu.tapId,
    shouldShowReturnToReadingPosition:
      !isPdfView && !isVideo && progress.shouldShowReturnToReadingPosition,
    returnToReading: progress.returnToReadingPosition,
    setReadingPositionToCurrentScrollPosition: () =>
      void progress.setReadingPositionToCurrentScrollPosition(),
  }
  // Once there is a file, the PDF view says itself what keeps it from showing.
  const hasPdfFile = isPdfView && Boolean(currentDoc?.parsed_doc_id)
  // The bar follows looser rules than the menu. It stays open until the content has loaded, which
  // keeps the way back within reach, and it ignores the find sheet, the hold and any resizing.
  const isBarOpen = menu.bottomMenuOpen || menu.isMenuManuallyShown || !ombrelHtmlLoaded
  return (
    <View ref={screen} style={[styles.fill, { backgroundColor: theme.ombrelBackground }]}>
      {isLongForm ? (
        <EpubNavBar
          menuOpen={isBarOpen}
          doc={currentDoc}
          onTocPress={onTocPress}
          onInfoPress={onInfoPress}
          onBackPress={navigateAwayFromDoc}
          showBackButtonOnly={!shouldLoadOmbrelComponents}
        />
      ) : (
        <OmbrelNavBar
          menuOpen={isBarOpen}
          showBackButtonOnly={!shouldLoadOmbrelComponents}
          showTTSButton={!isDocumentNotTtsable}
          scrollToTop={() => {
            // With a sheet open the tap does nothing. A text must have loaded before its page can
            // be told to scroll, but a PDF is sent to page 1 by an app event and needs no loaded
            // HTML.
            if (!isAnySheetOpen && (isPdfView || ombrelHtmlLoaded)) {
              void (isPdfView
                ? appEventEmitter.emit(ForegroundEventName.GoToPdfPage, 1)
                : contentFrame.mobileScrollToTop())
            }
          }}
          onTocPress={onTocPress}
          onInfoPress={onInfoPress}
        />
      )}
      {currentDoc?.category === Category.EPUB ? (
        <DocumentCoverLoader
          key={`cover-${docId}`}
          doc={currentDoc}
          hasDocLoaded={ombrelHtmlLoaded}
        />
      ) : null}
      {canShowLoadingView && !ombrelHtmlLoaded && awaitedId && !hasPdfFile ? (
        <DocumentLoadingView
          key={awaitedId}
          docId={awaitedId}
          chaptersStatus={chaptersStatus}
          hasContent={chunks.document.length > 0 && !hasOpeningFailed}
        />
      ) : null}
      <DocumentContent
        doc={currentDoc}
        chunks={chunks}
        setChunkContentState={setChunkContentState}
        selectionExists={selectionExists}
        setSelectionExists={setSelectionExists}
        onDocumentLoaded={onDocumentLoaded}
        onOpeningFailed={onOpeningFailed}
        setHtmlLoaded={setOmbrelHtmlLoaded}
        toggleBottomMenu={menu.toggleBottomMenu}
        setIsMenuManuallyShown={menu.setIsMenuManuallyShown}
        onTapOnText={menu.incrementTapId}
      />
      <AnnotationBarPopover
        onSubMenuShown={() => menu.toggleBottomMenu(false)}
        onHighlightDelete={() => setSelectionExists(false)}
      />
      {!currentDoc ? null : !shouldLoadOmbrelComponents ? (
        <OmbrelSettingsMenuLoadingPlaceholder doc={currentDoc} />
      ) : isLongForm ? (
        <EpubOmbrelSettingsMenu
          {...menuProps}
          chunks={chunks.document}
          currentChunkIndex={scroll.currentChunkIndex}
          currentChunkScrollDepth={scroll.currentChunkScrollDepth}
        />
      ) : (
        <OmbrelSettingsMenu {...menuProps} isUserReading={progress.isUserReading} />
      )}
    </View>
  )
})

/** Pictures that could not be loaded come when the network is back. They need one wherever the server is. */
function useImageRetry(): void {
  // What onNetworkStateChange returns is handed to React as the cleanup, so the arrow must keep
  // returning it. The empty list means one subscription for as long as the screen is mounted.
  useEffect(
    () =>
      onNetworkStateChange(
        ({ isConnected }) => isConnected && void contentFrame.mobileRetryLoadImages(),
      ),
    [],
  )
}

/**
 * Shows how many milliseconds loading took, for developers who switched it on. A start at 10000
 * and a load at 10850 give 850.
 */
function useLoadingTimeToast(isLoaded: boolean): void {
  const startTime = useComponentStartLoadTime()
  const isWanted = useMobileDeveloperSetting('showReadingViewLoadingTime')
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once, at the end of the loading
  useEffect(() => {
    // The effect runs when the loaded flag changes, so switching the setting on afterwards shows
    // nothing until the next load. Without a start time there is nothing to subtract from, and no
    // toast.
    if (isLoaded && isWanted && startTime) {
      createToast({ content: `Loaded in  ${Date.now() - startTime}`, category: 'success' })
    }
  }, [isLoaded])
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
