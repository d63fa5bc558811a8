import type {
  Category,
  YouTubeEnhancedTranscriptStatus,
} from '#/foundations/documents/documentEnums'
import type {
  DocumentManifest,
  DocumentTag,
  EpubTocEntry,
  PlayedFile,
  ReadingPosition,
  TtsPosition,
  WebviewChunkSet,
  WebviewDocumentChunk,
  WordBoundary,
} from '#/foundations/documents/documentTypes'
import type { LogExtra, LogMethodName } from '#/foundations/logger'
import type { DocForHtml, SanitizationOptions, WebviewStyleProps } from '#/reading-page/pageInputs'
import type { HighlightResizeState, TableOfContentsEntry } from '#/store/state/stateTree'

/**
 * Everything that passes between the app and the reading page. All of it travels as JSON text:
 * fields without a value disappear, and nothing but plain data arrives.
 */

export const CONTENT_FRAME_PORTAL = 'foreground-contentFrame'
export const APP_GATE_NAME = 'Foreground'
export const PAGE_GATE_NAME = 'ContentFrame'

/** "3/0/12:40": see `#/foundations/documents/serializedLocations`. */
export type SerializedPosition = string
export type SerializedRange = string
export type SerializedLocation = string

/** Where a document opens. */
export interface InitialPositionData {
  /** Only while the document was being read aloud. */
  initialTtsPosition?: SpokenPlace
  /** The furthest point read. */
  initialReadPosition: ReadingPosition
  initialScrollPosition: ReadingPosition
}

export interface PagePosition {
  chunkIndex: number
  /** 0 to 1. */
  scrollDepthWithinChunk: number
}

export interface ScrollPositionReport {
  /** Pixels since the last report. */
  scrollDelta: number
  /** What is on the screen. */
  currentScrollPositionData: PagePosition & {
    serializedPosition?: SerializedPosition
    serializedElementVerticalOffset?: number
  }
  /** The furthest point read. */
  currentReadingPositionData: PagePosition
}

export interface PageInitOptions {
  chunks?: WebviewChunkSet
  /** "body" when absent. */
  containerNodeSelector?: string
  docId?: string
  documentUrl?: string | null
  /** Highlights store a book's pictures by their addresses there. */
  serverBaseUrl?: string
  sanitizationOptions?: SanitizationOptions
  /** Draw highlights only when they come near the screen. */
  shouldProgressivelyRender?: boolean
  isPaginatedMode?: boolean
  initialPositionData?: InitialPositionData
}

export interface HighlightToDraw {
  id: string
  content: string | null
  html: string | null
  location: SerializedLocation
  /** As it was counted when the highlight was made. */
  offset?: number
}

export const KnownHighlightStatus = {
  /** Waits until it comes near the screen. */
  NonRendered: 'non-rendered',
  UnrenderedInUnloadedChunk: 'unrendered-in-unloaded-chunk',
  Rendered: 'rendered',
  /** Neither its place nor its text is in the document. */
  DeserializationFailed: 'deserialization-failed',
} as const
export type KnownHighlightStatus = (typeof KnownHighlightStatus)[keyof typeof KnownHighlightStatus]

/** What the page tells of a highlight that it was given. */
export interface KnownHighlight extends HighlightToDraw {
  status: KnownHighlightStatus
  /** What was really drawn. */
  renderedData: { content: string; html: string } | null
}

/** A selection becomes a highlight by itself from here on. */
export const FEWEST_WORDS = 3

export interface IsHighlightableRangeResult {
  isValid: boolean
  reason?:
    | 'not-in-container-node'
    | 'too-long'
    | 'too-short'
    | 'empty'
    | 'cant-start-in-another'
    | 'no-renderer'
}

/** Enough of a selection to make a highlight of it. */
export interface SelectionInfo {
  html: string
  isHighlightableRangeResult: IsHighlightableRangeResult
  location: SerializedLocation
  markdown: string
  /** Characters of the page's text before it. */
  offset: number
  text: string
}

export interface SelectionOptions {
  /** Take in the highlights that the selection touches. */
  shouldExpandToHighlightBounds?: boolean
}

export type HighlightIcon = 'note' | 'tag'

/** A word that was read aloud, in the chunk that it belongs to. */
export type SpokenPlace = TtsPosition & { chunkId: string }

/** Swiping back begins within `edge` pixels of the left; it takes `start` sideways before `fail` up or down. */
export const SWIPE_BACK = { edge: 50, start: 30, fail: 25 }

export type TapPlace = Pick<Touch, 'clientX' | 'clientY'>

/** On the screen. */
export type Box = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>

export interface SafeAreaMargins {
  top: number
  bottom: number
}

type Tags = Pick<DocumentTag, 'name'>[]

/** What the app may call in the page. */
export interface PageMethods {
  init(options: PageInitOptions): void
  destroy(): void

  /** The ids of those that failed. */
  addHighlights(highlights: HighlightToDraw[], shouldRenderImmediately?: boolean): string[]
  removeHighlights(ids: string[] | 'all'): void
  enlargeHighlights(highlights: HighlightToDraw[]): void
  getKnownHighlights(): Record<string, KnownHighlight>
  updateIcons(id: string, icons: Record<HighlightIcon, boolean>): void
  onHighlightActivated(id: string): void
  onHighlightDeactivated(): void
  setHighlightIdToScrollTo(target: {
    containerNodeSelector: string
    docId?: string
    id: string | null
  }): void
  scrollToAnchor(target: { url: string; anchorText: string }): void
  getSurroundingTextForHighlight(id: string): string | undefined
  onResizeHighlightUserInteractionFinished(): void
  resetHighlightResizeStateIfWaitingForRender(id: string | 'any'): void

  getCurrentSelectionInfo(options?: SelectionOptions): SelectionInfo | undefined
  getSelectionInfoForResizingHighlight(options?: SelectionOptions): SelectionInfo | undefined
  getSelectionInfoFromSelector(
    options: SelectionOptions & { selector: string },
  ): SelectionInfo | undefined
  /** Of the highlights that the location touches; without one, that the selection touches. */
  getHighlightIdsInSelection(options: { location?: SerializedLocation }): string[]
  getHighlightIdsInSelector(options: { selector: string }): string[]
  getFocusableElementIndexForSelection(): number | undefined
  selectMatchingText(text: string): void
  clearSelection(): void
  /** Gives Markdown. */
  convertHtmlToText(html: string, documentUrl: string): string

  updateChunkedContent(
    chunks: WebviewDocumentChunk[],
    sanitizationOptions: SanitizationOptions,
  ): void
  /** `scrollOffset`: how many pixels below the top a match is brought; 300 when absent. */
  findInDocumentInit(query: string, scrollOffset?: number): void
  /** Counts from 0 over the matches found so far. */
  findInDocumentGoToOccurrence(index: number): void
  findInDocumentReset(): void

  /** By chunk id. */
  setTtsWordBoundariesForVoice(wordBoundaries: Record<string, WordBoundary[]>): void
  /** `position`: seconds into the chunk's audio. */
  updateWordBoundaryIndicator(spoken: {
    isAutoScrollEnabled: boolean
    isPaused: boolean
    /** The voice has spoken in this text since it was opened. */
    wasHeard?: boolean
    chunkId: string
    position: number
  }): void
  hideWordBoundaryIndicator(): void

  mobileSetStyles(styleProps: WebviewStyleProps): void
  setHorizontalMargin(margin: number, isTablet: boolean): void
  mobileSetHeaderContent(header: {
    doc: DocForHtml | null
    styleProps: WebviewStyleProps
    tags: Tags
    isSummaryContainerInitiallyExpanded: boolean
    showSummary: boolean
  }): void
  mobileRenderTags(tags: Tags): void
  mobileUpdateSummary(text: string): void
  mobileSetContentLangAttribute(language?: string | null): void
  mobileChangeAutohighlightingStatus(isEnabled: boolean): void
  mobileUpdateSafeAreaMargins(margins: SafeAreaMargins): void
  mobileUpdateEnhancedYoutubeTranscriptStatus(status?: YouTubeEnhancedTranscriptStatus | null): void
  updateEndOfReadingText(text: string): void
  /** For the address of an article that a paywall cut off; null hides the banner. `helpUrl`: what it leads to. */
  toggleTruncatedArticleBanner(url: string | null, helpUrl: string): void
  mobileInitTableOfContents(category: Category, toc?: EpubTocEntry[]): void
  mobileRetryLoadImages(): void
  mobileSelectImageElementToHighlight(imageId: string): void
  /** Takes the SVG and gives the PNG in base64. */
  mobilePaintDrawing(svg: string): string
  mobileSetCrashReportContext(
    email: string,
    docId: string,
    title: string | undefined,
    appVersion: string,
  ): void
  mobileSetIsSlowChunkLoadingEnabled(isEnabled: boolean): void
  mobileSetIsScrollingManagerFPSLoggingEnabled(isEnabled: boolean): void
  mobileSetScrollingManagerType(isPaginated: boolean): void
  mobileSetReadingPosition(position: ReadingPosition): void
  mobileReturnToReadingPosition(): void
  mobileScrollToTop(): void
  mobileScrollToNextPage(): void
  mobileScrollToPreviousPage(): void
  mobileScrollApproxOnePage(direction: 'up' | 'down'): void
  mobileScrollToTtsPosition(chunkId: string, position: TtsPosition, isSmooth: boolean): void
  mobileGetScrollDepthFromTtsPosition(place: SpokenPlace): PagePosition | undefined
  mobileCreateHighlightAtTtsPosition(place: SpokenPlace): void
  /** `isAskedAgain` comes back with the answer, which is then played as it is. */
  mobilePlayTtsFromCurrentScrollPosition(isAskedAgain?: boolean): void
  mobileToggleTTSAutoScrolling(isEnabled: boolean): void
  mobileTogglePaginationAnimationsDisabled(areDisabled: boolean): void
  mobileTogglePaginationHapticsOnScrollEnabled(areEnabled: boolean): void
  mobileToggleYTAutoScrolling(isEnabled: boolean): void
  setPlayedFile(file: PlayedFile): void
  refreshPaginationPageSnapshots(): void
  forceScroll(): void
}

export interface FinishedSelection {
  /** Only of selections made with a mouse. */
  isAltPressed?: boolean
  selectionInfoExpandedToHighlightBounds?: SelectionInfo
}

/** What the page tells the app: names and payloads. */
export interface PageEvents {
  /** Carries the instance token: the page can be driven from now on. */
  'init-content-frame-called': string
  log: WebviewLogRecord
  _debug_crash_webview: undefined

  'doc-content-loaded': {
    initialScrollDepth: number
    initialReadingDepth: number
    /** Where the text stands now, until the reader moves it. */
    serializedPosition?: SerializedPosition
  }
  /** The open document shows another text, such as a mail's own in place of the one made of it. */
  'content-replaced': undefined
  'report-is-chunked-epub': boolean
  'is-document-ttsable': boolean

  'highlight-image': undefined
  'highlight-clicked': {
    id: string
    /** Absent when the highlight is an image. */
    highlightElementClassName?: string
    iconClicked?: HighlightIcon | null
  }
  'highlight-double-clicked': { id: string; iconClicked?: HighlightIcon | null }
  /** Carries the id that `setHighlightIdToScrollTo` was given. */
  'scrolled-to-highlight': string
  'highlight-elements-changed': undefined
  /** A picture has changed its size, or a highlight its icons. */
  'content-moved': undefined
  image_clicked: {
    src: string
    /** The picture to which it leads, mostly a larger copy. */
    linkedSrc?: string
    /** Of the image's element. */
    id: string
    highlighted: boolean
    highlightId?: string
    isLink?: true
  }
  'link-clicked': string
  'root-clicked': TapPlace
  title_clicked: undefined

  pointerdown: undefined
  pointercancel: undefined
  touchcancel: undefined
  /** In a browser only. Pixels and pixels a second to the right, of a finger that began at the left edge. */
  'edge-swipe': { translationX: number; velocityX: number; isOver: boolean }
  /** Whether the finger has come down on something that scrolls sideways by itself, and is still there. */
  'sideways-touch': boolean
  touch_start: undefined
  touch_move: undefined
  scroll_start: ScrollPositionReport
  /** `hasMoved`: since the report before; a new layout, or the app, may have asked for this one. */
  scroll: ScrollPositionReport & { hasMoved: boolean }
  scroll_end: ScrollPositionReport
  return_to_reading_position: ScrollPositionReport
  /** A link, the contents, the notebook or the Tab key lead elsewhere in the text; reports from there follow. */
  jumped: { isByTab: boolean } | undefined
  haptics_feedback: { style: 'light' | 'heavy' } | undefined
  play_sound: { sound: 'click-done' }
  go_to_next_doc_or_exit: undefined

  table_of_contents: { tableOfContentsData: TableOfContentsEntry[] }
  toc_current_heading: { headingId: string }
  'summary-container-toggled': undefined
  'failed-highlights-message-clicked': undefined

  /** Asks for the content of the chunk with this id. */
  'chunk-entered-viewing-window': string
  /** Gives the content of the chunk with this id back. */
  'chunk-exited-viewing-window': string
  'chunked-content-initialized': undefined
  'chunked-content-destroyed': undefined

  'find-in-document-started': undefined
  'find-in-document-occurrence-count-updated': { count: number; isExhaustive: boolean }
  /** Found before others that were known: those from index `at` on have higher numbers now. */
  'find-in-document-occurrences-inserted': { at: number; count: number }
  'find-in-document-finished': undefined

  /** The selected text; empty when there is none. */
  'selection-change': string
  'valid-selection-completed': FinishedSelection & { finalEventName: string }
  'invalid-selection-completed': undefined
  'valid-manual-selection-completed': FinishedSelection
  'invalid-manual-selection-completed': undefined
  'too-long-selection-completed': undefined
  'element-double-clicked': { selectionInfo?: SelectionInfo }
  'highlight-resize-state-updated': HighlightResizeState
  /** Where a finger can take the edges of the active highlight. */
  'resize-handles-placed': { id: string; handles: Box[] }
  'create-highlight': {
    selector?: string
    selectionInfo?: SelectionInfo
    userInteraction?: string
  }

  'file-played': { docId: string; file: PlayedFile }
  'seek-yt-video': { time: number }
  set_tts_auto_scrolling_enabled: boolean
  set_yt_auto_scrolling_enabled: boolean
  'fetch-word-boundaries': undefined
  'play-tts-from-timestamp': { timestamp: number; chunkId: string }
  'play-tts-from-element': {
    elementIndex: number
    chunkId: string
    position: number
    isAskedAgain?: boolean
  }
  'tts-indicator-moved': { currentScrollPositionData: PagePosition }
}

/** What the app tells the page without waiting for an answer. */
export interface AppEvents {
  'add-failed-extension-or-youtube-highlights-message': { amount: number; text?: string }
  'remove-failed-extension-or-youtube-highlights-message': undefined
  /** The id of a heading in the table of contents. */
  'scroll-to-active-heading': string
  'youtube-video-elapsed': { elapsedSeconds: number }
}

/** All that the page may call in the app. */
export interface MethodsForPage {
  /** Data URLs by path; null when nothing could be served. */
  loadImagesAsDataUrlsFromManifest(
    manifest: DocumentManifest,
    paths: string[],
  ): Record<string, string> | null
}

export interface WebviewLogRecord {
  prefix: string
  methodName: LogMethodName
  message: unknown
  extra?: LogExtra
}

type Payload<Events, Name extends keyof Events> = undefined extends Events[Name]
  ? [payload?: Events[Name]]
  : [payload: Events[Name]]

// biome-ignore lint/suspicious/noExplicitAny: methods of any shape
type AnyMethod = (...args: any[]) => unknown

/** The other side's methods as they are called from here. */
export type Remote<Methods> = {
  [Name in keyof Methods]: Methods[Name] extends AnyMethod
    ? (...args: Parameters<Methods[Name]>) => Promise<ReturnType<Methods[Name]>>
    : never
}

/** The same methods as one's own side provides them. */
export type Served<Methods> = {
  [Name in keyof Methods]: Methods[Name] extends AnyMethod
    ? (
        ...args: Parameters<Methods[Name]>
      ) => ReturnType<Methods[Name]> | Promise<ReturnType<Methods[Name]>>
    : never
}

/** One end of the channel: a `PortalGate` that knows the names and shapes above. */
export interface MessageGate<OtherSidesMethods, SentEvents, HeardEvents> {
  readonly methods: Remote<OtherSidesMethods>
  emit<Name extends keyof SentEvents & string>(
    eventName: Name,
    ...payload: Payload<SentEvents, Name>
  ): Promise<void>
  on<Name extends keyof HeardEvents & string>(
    eventName: Name,
    listener: (payload: HeardEvents[Name]) => void,
  ): void
  off<Name extends keyof HeardEvents & string>(
    eventName: Name,
    listener: (payload: HeardEvents[Name]) => void,
  ): void
  handleIncomingMessage(message: object): Promise<boolean>
}

export type AppSideGate = MessageGate<PageMethods, AppEvents, PageEvents>
export type PageSideGate = MessageGate<MethodsForPage, PageEvents, AppEvents>
