/*
 * Hosts the web view that documents are read in and joins it to the rest of the app. State goes in
 * by two ways: hooks that push values over `contentFrame` or `portalGate`, and
 * `WebContentFramePuppeteer`, which is handed the chunks, the sanitization options and the
 * highlight to scroll to. What happens in the page comes back through the listeners of
 * `usePageEvents`, which hand it to the caller's callbacks, to shared state or to navigation. Two
 * flags put this in order: `isReady` is about the page, `isLoaded` about the document in it, and
 * each push is gated on one or both.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { executeLog } from '#/content-frame/diagnostics/executeLog'
import { FEWEST_WORDS, type PageEvents } from '#/content-frame/messages'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { delay } from '#/foundations/delay'
import { getDocumentLanguage } from '#/foundations/documents/documentAccessors'
import { isChunkedDocument, isDocumentWithUrl } from '#/foundations/documents/documentPredicates'
import type { Document, WebviewChunkSet } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { getWords, pluralize } from '#/foundations/text/text'
import {
  contentFrame,
  portalGate,
  setWebView,
  useContentFrameEventListener,
} from '#/page-channel/contentFrameChannel'
import { WebView } from '#/platform/webView'
import { canHighlightState } from '#/reading/annotationBar/canHighlight'
import { useWebviewTTSHooks } from '#/reading/listening/useWebviewTTSHooks'
import {
  forgetHighlightIdToScrollTo,
  useHighlightIdToScrollTo,
} from '#/reading/opening/openDocumentState'
import { useEndOfReading } from '#/reading/opening/useEndOfReading'
import { followLink } from '#/reading/page/followLink'
import {
  useDocForHtml,
  useIsAutoHighlightingEnabled,
  useSanitizationOptions,
  useShouldProgressivelyRenderHighlights,
} from '#/reading/page/pageInputs'
import {
  CONTENT_SELECTOR,
  type PageReadiness,
  useCommonWebviewHooks,
  usePush,
  useStylePushes,
} from '#/reading/page/pageState'
import {
  toggleDocumentSummaryContainer,
  useIsDocumentSummaryExpanded,
} from '#/reading/page/summaryContainer'
import { useHasDocumentLoadedInWebview } from '#/reading/page/useHasDocumentLoadedInWebview'
import { useReadingPage } from '#/reading/page/useReadingPage'
import {
  useOriginalBookStylesAtFirst,
  usePageTheme,
  useWebviewStyles,
} from '#/reading/page/useWebviewStyles'
import { canOpenPage } from '#/reading/panels/sharing/documentShare'
import { findInitialPosition } from '#/reading/progress/initialPosition'
import { useSavePlayedFile } from '#/reading/progress/useSavePlayedFile'
import { WebContentFramePuppeteer } from '#/reading/puppeteer/WebContentFramePuppeteer'
import { YoutubePlayerContainer } from '#/reading/video/YoutubePlayerContainer'
import { setSeekYtPlayerTo, setYTAutoScroll } from '#/reading/video/youtubeState'
import { getYoutubeIdFromUrl } from '#/reading/video/youtubeUrl'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import { useDocumentTagsAsArray } from '#/store/documentHooks'
import { globalState } from '#/store/state/globalState'
import {
  setMobileDocumentImageModalData,
  setMobileImageModalDataLinkAction,
} from '#/store/transientState'
import { VisiblePanel } from '#/store/window/visiblePanel'
import { openUrl } from '#/ui/openUrl'
import { noteTouchInPage } from '#/ui/window/TouchGuard'

const logger = makeLogger('OmbrelWebview')
/** What is selected becomes a highlight at once. Without that, the system's menu is there to copy it. */
const NO_MENU: [] = []
/**
 * Shared state, unlike `setCanManuallyHighlight`, which is the caller's: `usePageEvents` sets it
 * from the page's selection events and clears it when the document changes.
 */
const setCanHighlight = (canHighlight: boolean) => canHighlightState.setState({ canHighlight })

export interface OmbrelWebviewProps {
  doc: Document | null
  chunks: WebviewChunkSet
  setChunkContentState: (chunkId: string, state: 'loaded' | 'unloaded') => void
  onDocumentLoaded: (depths: PageEvents['doc-content-loaded']) => void
  /** The page could not show the document, and no longer tries. */
  onOpeningFailed: () => void
  onHighlightClicked: (id: string) => void
  onHighlightDoubleClicked: (highlight: PageEvents['highlight-double-clicked']) => void
  onPointerOrTouchCancel: () => void
  onTap: () => void
  /** The page is gone: a new web view is needed. */
  onWebviewError: () => void
  /**
   * Gets `false` for an invalid manual selection. For a valid one the answer depends on automatic
   * highlighting and on the number of words.
   */
  setCanManuallyHighlight: (canHighlight: boolean) => void
}

/**
 * Shows the open document in the reading page. The page is there before the first document and stays
 * for the ones after it.
 */
export function OmbrelWebview(props: OmbrelWebviewProps) {
  const { doc, chunks, setChunkContentState, onDocumentLoaded } = props
  const styleProps = useWebviewStyles(doc)
  // `instanceToken` goes into the puppeteer's key below, so a new token mounts a fresh puppeteer
  // even when the document stays the same.
  const { source, onMessage, instanceToken, isReady } = useReadingPage(styleProps)
  const isLoaded = useHasDocumentLoadedInWebview({ doc, chunks, onDocumentLoaded })
  // The hooks below differ in what they wait for: the header needs `isReady` alone, the message
  // about failed highlights `isLoaded` alone, speech and the played file both.
  const readiness = { isReady, isLoaded }
  const isAutoHighlightingEnabled = useIsAutoHighlightingEnabled()
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  const sanitizationOptions = useSanitizationOptions(doc)
  const highlightIdToScrollTo = useHighlightIdToScrollTo()
  // Passed on beside the highlight's id: asking for the same highlight again leaves the id equal,
  // and only a changed count then shows up as a changed prop.
  const highlightOpeningCount = globalState((state) => state.highlightIdToOpenAtTriggerCount)
  const shouldProgressivelyRenderHighlights = useShouldProgressivelyRenderHighlights(doc?.id)
  // Kept here because the puppeteer, a child, reports the ids while `useFailedHighlightsMessage`
  // reads them. Each report replaces the whole list.
  const [failedHighlightIds, setFailedHighlightIds] = useState<string[]>([])
  const { ombrelBackground } = usePageTheme(doc)

  useOriginalBookStylesAtFirst(doc)
  useHeader(doc, styleProps, readiness)
  useStylePushes(styleProps, readiness)
  useCommonWebviewHooks({ doc, chunks, ...readiness })
  useEndOfReading(doc, readiness)
  useFailedHighlightsMessage(doc, failedHighlightIds, isLoaded)
  useWebviewTTSHooks({ doc, areHooksReady: isReady && isLoaded })
  usePageEvents(props)
  useSavePlayedFile(doc, isReady && isLoaded)

  // The web view has no key and stays mounted from document to document, while the puppeteer's key
  // holds the document's id, so that its state never carries over to another text. The puppeteer
  // is mounted only once there are both a document and sanitization options. Until `isReady` it is
  // told to hold back, and the highlight to scroll to is withheld as null. The scroll indicator is
  // hidden for paginated and for chunked documents.
  return (
    <View style={[styles.fill, { backgroundColor: ombrelBackground }]}>
      <YoutubePlayerContainer doc={doc} />
      <WebView
        ref={setWebView}
        source={source}
        onMessage={onMessage}
        onGone={props.onWebviewError}
        style={styles.page}
        showsVerticalScrollIndicator={!isPaginatedMode && !(doc && isChunkedDocument(doc))}
        overScrollMode={isPaginatedMode ? 'never' : 'always'}
        isDebuggable={isDevOrTest}
        textSelectionMenuItems={isAutoHighlightingEnabled ? NO_MENU : undefined}
        accessibilityLabel="Document"
        testID="readingPage"
      />
      {doc && sanitizationOptions ? (
        <WebContentFramePuppeteer
          key={`${instanceToken}-${doc.id}`}
          chunks={chunks}
          containerNodeSelector={CONTENT_SELECTOR}
          docId={doc.id}
          docCategory={doc.category}
          sourceUrl={doc.url}
          highlightIdToScrollTo={isReady ? highlightIdToScrollTo : null}
          highlightIdToScrollToTriggerCount={highlightOpeningCount}
          isActive
          isAutoHighlightingEnabled={isAutoHighlightingEnabled}
          shouldBlockContentFrameInitialization={!isReady}
          shouldProgressivelyRenderHighlights={shouldProgressivelyRenderHighlights}
          shouldManageChunkedContent
          isPaginatedMode={isPaginatedMode}
          findInitialPosition={findInitialPosition}
          setChunkContentState={setChunkContentState}
          sanitizationOptions={sanitizationOptions}
          onOpeningFailed={props.onOpeningFailed}
          onFailedExtensionOrYouTubeHighlightIdsUpdated={setFailedHighlightIds}
        />
      ) : null}
    </View>
  )
}

/**
 * Sends the whole header again when the document's header data or the styles change. The tags and
 * the state of the summary only travel along: a change in them alone sends nothing from here.
 */
function useHeader(
  doc: Document | null,
  styleProps: WebviewStyleProps,
  { isReady }: PageReadiness,
): void {
  const docForHtml = useDocForHtml(doc)
  const isSummaryContainerInitiallyExpanded = useIsDocumentSummaryExpanded()
  const [tags] = useDocumentTagsAsArray(doc?.id)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page is told of other tags by themselves, and opens the summary itself
  usePush(
    isReady,
    () =>
      contentFrame.mobileSetHeaderContent({
        doc: docForHtml,
        styleProps,
        isSummaryContainerInitiallyExpanded,
        tags,
        showSummary: true,
      }),
    [docForHtml, styleProps],
  )
}

/**
 * Keeps the page's message in step with the failed ids: any number above 0 adds it, 0 removes it.
 */
function useFailedHighlightsMessage(
  doc: Document | null,
  failedIds: string[],
  isLoaded: boolean,
): void {
  const isVideo = getYoutubeIdFromUrl(doc?.url ?? '') !== null
  // Only the count is a dependency, not the list. Going from 2 ids to none sends the removal, but
  // 2 other ids in place of the first 2 send nothing, as the message would read the same.
  const amount = failedIds.length
  usePush(
    isLoaded,
    () =>
      amount > 0
        ? portalGate.emit('add-failed-extension-or-youtube-highlights-message', {
            amount,
            text: isVideo
              ? `You made some ${pluralize('highlight', amount)} before this transcript was enhanced and can't be shown overlaid.`
              : undefined,
          })
        : portalGate.emit('remove-failed-extension-or-youtube-highlights-message'),
    [amount, isVideo],
  )
}

/**
 * Some events go straight to the caller's callbacks, others are decided here from `doc`, which may
 * be null. Nothing waits for the promises begun in these handlers.
 */
function usePageEvents({
  doc,
  onWebviewError,
  onHighlightClicked,
  onHighlightDoubleClicked,
  onPointerOrTouchCancel,
  onTap,
  setCanManuallyHighlight,
}: OmbrelWebviewProps): void {
  const navigation = useNavigation()
  const isAutoHighlightingEnabled = useIsAutoHighlightingEnabled()

  // Takes the same path as the web view's own `onGone`, so the replacement of a lost page can be
  // set off by an event.
  useContentFrameEventListener('_debug_crash_webview', onWebviewError)
  useContentFrameEventListener('log', executeLog)
  useContentFrameEventListener('failed-highlights-message-clicked', async () => {
    await delay(SIDEBAR_DELAY_MS)
    appEventEmitter.emit('document-sidebar:setVisiblePanel', VisiblePanel.Notebook)
  })
  useContentFrameEventListener('summary-container-toggled', toggleDocumentSummaryContainer)
  // A tap on the title does nothing unless the document has an address and its page may be opened.
  useContentFrameEventListener('title_clicked', () => {
    if (doc && isDocumentWithUrl(doc) && canOpenPage(doc)) {
      void openUrl(doc.url)
    }
  })
  useContentFrameEventListener('link-clicked', (url) => {
    // Handed over as a function because `followLink` alone compares the address with that of the
    // discover screen; other links never call it.
    const openDiscoverScreen = () =>
      navigation.navigate('LoggedInRootContainer', { screen: 'DiscoverMarlowickItems' })
    // `followLink` awaits several steps, each of which may reject. Without this catch the
    // rejection would go unhandled.
    followLink(url, doc, openDiscoverScreen).catch((error) => {
      logger.error('error after clicking link', { error })
    })
  })
  // A jump to a time also switches automatic scrolling on, whatever it was before.
  useContentFrameEventListener('seek-yt-video', ({ time }) => {
    void setSeekYtPlayerTo(time)
    void setYTAutoScroll(true, { userInteraction: null })
  })
  // Where the address gives no YouTube id the listener is ignored, so the page of an ordinary text
  // leaves the setting alone.
  useContentFrameEventListener(
    'set_yt_auto_scrolling_enabled',
    (isEnabled) => void setYTAutoScroll(isEnabled, { userInteraction: null }),
    { isIgnored: !getYoutubeIdFromUrl(doc?.url ?? '') },
  )
  // `isLink` only picks the setter and is taken out of what is stored; both setters get the same
  // remaining fields.
  useContentFrameEventListener('image_clicked', ({ isLink, ...image }) => {
    void (isLink ? setMobileImageModalDataLinkAction : setMobileDocumentImageModalData)(image)
  })

  // The place of the touch is noted before `onTap` runs, so whatever the tap sets off finds it
  // already there.
  useContentFrameEventListener('root-clicked', (place) => {
    noteTouchInPage(place)
    onTap()
  })
  useContentFrameEventListener('pointercancel', onPointerOrTouchCancel)
  useContentFrameEventListener('touchcancel', onPointerOrTouchCancel)

  // Must be heard even when inactive: an id that is not forgotten would still be handed to the
  // puppeteer as the place to scroll to.
  useContentFrameEventListener('scrolled-to-highlight', forgetHighlightIdToScrollTo, {
    evenWhenInactive: true,
  })
  useContentFrameEventListener('highlight-clicked', ({ id }) => onHighlightClicked(id))
  useContentFrameEventListener('highlight-double-clicked', onHighlightDoubleClicked)
  useContentFrameEventListener('highlight-image', () => void appEventEmitter.emit('highlight'))
  // biome-ignore lint/correctness/useExhaustiveDependencies(doc?.id): another document has no selection yet
  useEffect(() => setCanHighlight(false), [doc?.id])
  useContentFrameEventListener('valid-selection-completed', () => setCanHighlight(true))
  useContentFrameEventListener('invalid-selection-completed', () => setCanHighlight(false))
  useContentFrameEventListener('invalid-manual-selection-completed', () =>
    setCanManuallyHighlight(false),
  )
  useContentFrameEventListener('valid-manual-selection-completed', (selection) => {
    // A selection without this text leaves the caller's flag as it was.
    const text = selection?.selectionInfoExpandedToHighlightBounds?.text
    if (text !== undefined) {
      // What makes no highlight by itself: anything, or only what is too short for it.
      const isShort = getWords(text, getDocumentLanguage(doc)).length < FEWEST_WORDS
      // With automatic highlighting off, any text that is not empty gives true. With it on, the
      // length decides: exactly `FEWEST_WORDS` words give false, one word fewer gives true. Words
      // are counted by the rules of the document's language.
      setCanManuallyHighlight((text !== '' && !isAutoHighlightingEnabled) || isShort)
    }
  })
}

/** The tap that opened the sidebar must not close it. */
const SIDEBAR_DELAY_MS = 10

/**
 * The page is transparent so that the theme's `ombrelBackground`, set on the view around it, shows
 * through.
 */
const styles = StyleSheet.create({
  fill: { flex: 1, width: '100%' },
  page: { flex: 1, width: '100%', backgroundColor: 'transparent' },
})
