import type {
  Category,
  PersistentStateLoadingState,
  SortOrder,
  TextDirection,
} from '#/foundations/documents/documentEnums'
import type { TransientDocumentData } from '#/foundations/documents/documentTypes'
import type { NetworkStatus } from '#/foundations/network/networkDetector'
import type {
  AppIcon,
  DisplayTheme,
  Font,
  HeadphoneAction,
  ReadingProgressViewVariant,
  SubMenu,
  TableSortKey,
  TshirtSize,
} from '#/foundations/screenEnums'
import type {
  FilteredView,
  MangoQuery,
  PersistentState,
  Profile,
  RssFeed,
  SortRule,
} from '#/foundations/stateTypes'
import type { FeedbackCategory, FeedbackSubCategory } from '#/store/feedbackEnums'
import type { SwipeConfig } from '#/store/settings/defaultSwipeConfig'
import type { GlintcardSettings } from '#/store/settings/glintcardEnums'
import type { updateState } from '#/store/state/updateState'

/**
 * Everything that the screens show and that is no document. State values never change in place: a
 * write makes a new tree that shares every branch it left alone.
 */
export interface GlobalState {
  /** The account's synced state, documents excepted. */
  persistent: PersistentState
  /** Settings that never leave the device. */
  client: ClientState
  transientDocumentsData: Record<string, TransientDocumentData>
  cmdPalette: CmdPaletteState

  /** Until the saved `client` is installed its changes are not saved. */
  clientStateLoaded: boolean
  persistentStateLoaded: boolean
  persistentStateLoadingState: PersistentStateLoadingState
  /** Decimal text, with a "+" while more pages are to come. */
  persistentStateTotalDocumentsToAddCount: string
  persistentStateNumberOfDocumentsAdded: number
  areServerUpdatesBeingAppliedToForeground: boolean
  areServerUpdatesBeingFetchedByUser: boolean
  areViewsDocumentCountsIndexing: boolean
  areFeedsDocumentCountsIndexing: boolean
  areAllDatabaseHooksDisabled: boolean
  isMigratingSearchDatabase: boolean
  activeSchemaMigration?: boolean
  isOnline: boolean
  networkStatus: NetworkStatus
  /** Null until the stored session was looked for. */
  mobileLoggedIn: boolean | null
  mobileAppState: string

  focusedDocumentId: string | null
  openDocumentId: string | null
  /** Null wherever no list is on screen. */
  listOnScreen: ListOnScreen | null
  focusedDocumentListQuery: MangoQuery | null
  mobileFocusedListState: MobileFocusedListState
  /** Null counts as "library". */
  mobileActiveTab: string | null
  /** Newest first. */
  tagNamesUsedRecently: string[]
  /** By domain; null for a site without a feed. */
  possibleRssFeeds: Record<string, RssFeed | null>

  highlightResizeState: HighlightResizeState
  isPdfSnapToolEnabled: boolean
  linkActionsUrl: string | null
  mobileDocumentImageModalData: DocumentImageModalData | null
  /** The image inside the link whose actions are shown. */
  mobileImageModalDataLinkAction: DocumentImageModalData | null
  mobileIdForNotebookHighlightActionsSheet: string | null
  mobileDocumentTableOfContents: TableOfContentsEntry[]
  mobileActiveTableOfContentsHeadingId?: string
  glintcardModalOpen: boolean
  glintcardHighlightId: string | null
  youtube: { seekTo: number | null; isPlaying: boolean }

  /** Null while nothing is read aloud. */
  tts: TtsState | null
  ttsLoading: boolean
  ttsFetchingTimestamp: boolean
  gptPrompt: GptPrompt | null
  gptPromptLoading: boolean
  isDocumentSummaryGenerating: boolean

  isMobileCPUThrottled: boolean
  isMobileAppReviewDebugging: boolean

  canUndoAction: boolean
  highlightIdToOpenAtTriggerCount?: number
  isAppearancePanelShown: boolean
  sendToKindleDocId: string | null

  // What follows is for other clients of the same accounts: no screen of this app shows it.
  haveSomeDocumentContentItemsLoaded: boolean
  openNotebookId: string | null
  focusedTagId: string | null
  focusedFeedId: string | null
  focusedViewId: string | null
  /** The last five, oldest first. */
  routeStack: string[]
  filterPreviousRoute: string
  screenWidth: number
  highlightIdToOpenAt: string | null
  openedAnnotationBarPopoverHighlightId: string | null
  isVideoSettingsPanelShown: boolean
  isVideoHeaderShown: boolean
  isEditTagsPopoverShown: boolean
  webEffectiveTheme: DisplayTheme
  pathNameToRedirectAfterOnboarding: string | null
  filteredViewIdToDelete: string | null
  feedIdToDelete: string | null
  feedIdsToAddInFolder: string[]
  documentsListScrolled: boolean
  emptyStateCategory: Category | null
  isDeleteDocumentDialogOpen: boolean
  isDocumentsSortMenuShown: boolean
  mobileSelectedFilteredViewQuery: string | null
  filterQueryToCreate: string | null
  documentSummaryController: AbortController | null

  /** `updateState`, for whoever holds only the state. */
  update?: typeof updateState
}

/** Saved whole on the device after every change. Never part of a patch. */
export interface ClientState {
  theme: DisplayTheme
  profile: Profile | null
  ombrelSettings: ReadingSettings
  /** By list id. */
  listSortRules: Record<string, SortRule[]>
  swipeConfig: SwipeConfig
  glintcard: GlintcardSettings
  youtube: { autoScroll: boolean; playbackRate: number; playerHeight: number | null }
  headphoneGestures: HeadphoneGestures
  mobileDeveloperSettings: MobileDeveloperSettings
  navigationSidebar: {
    isWebNavigationSidebarHidden: boolean
    isLibraryCollapsed: boolean
    isTagsCollapsed: boolean
    isFeedCollapsed: boolean
    isPinnedViewsCollapsed: boolean
  }
  mobileSafeAreaInsets: SafeAreaInsets
  mobileHomeNavBarHeight: number
  documents: Record<string, ClientDocumentSettings>
  /** By image URL. */
  documentCoverDimensionsMap: Record<string, { width: number; height: number }>
  /** Oldest first. */
  recentSearches: string[]
  /** Null: not chosen yet. */
  isHighContrastMode: boolean | null
  mobileAreAnimationsDisabled: boolean | null
  mobileIsEinkModeEnabled: boolean | null
  mobileShouldUseVolumeButtonsToScrollPages: boolean
  showDailyReview: boolean | null
  mobileReadingProgressViewVariant: ReadingProgressViewVariant
  mobileAppIcon: AppIcon
  sortViewsByKey: TableSortKey
  sortViewsByOrder: SortOrder
  sortFeedsByKey: TableSortKey
  sortFeedsByOrder: SortOrder
  sortTagsByKey: TableSortKey
  sortTagsByOrder: SortOrder
  mobileLastAnnotationSubpanelOpened?: SubMenu
  /** A new value makes the trash list load again. */
  trashRevalidationToken: string
  askToPasteUrls: boolean
  keepAwakeWhileReading: boolean
  mobileHapticsEnabled: boolean
  openLinksInApp: boolean
  shouldInvertPDFColors: boolean
  dailyDigestHomeNudgeDisabled: boolean
  hasUserAuthedIntoBookstore: boolean
  hideRightPanelOnEnteringReadingView: boolean
  hideLeftPanelOnEnteringReadingView: boolean
  largeFeedView: boolean
  mobileTapToShowMenusDisabled: boolean
  mobileReadingProgressButtonDisabled: boolean
  autoAdvance: boolean
  shouldOpenOmbrelLinksInDesktopApp: boolean
  isDocumentSummaryContainerExpanded: boolean
  isDocumentListSummaryContainerExpanded: boolean
  harrowin?: { sortKey?: string }
}

/** Reading typography. Sizes are steps of a scale, never numbers. */
export interface ReadingSettings {
  desktop: {
    fontSize: TshirtSize
    lineHeight: TshirtSize
    lineLength: TshirtSize
    font: Font
    direction: TextDirection
    justifyText: boolean
  }
  mobile: MobileReadingSettings
}

export interface MobileReadingSettings {
  fontSize: TshirtSize
  lineHeight: TshirtSize
  pageWidth: TshirtSize
  textHeight: TshirtSize
  font: Font
  direction: TextDirection
  justifyText: boolean
  paginationOnByDefaultList: Category[]
  /** Null until the saved settings are read at start-up. */
  longFormInterfaceOnByDefaultList: Category[] | null
  arePaginationAnimationsDisabled: boolean
  arePaginationHapticsOnScrollEnabled: boolean
}

export interface HeadphoneGestures {
  previousTrack: HeadphoneAction
  nextTrack: HeadphoneAction
}

/** Diagnostics for staff. */
export interface MobileDeveloperSettings {
  showFpsCounter: boolean
  showWpmMeter: boolean
  showReadingViewLoadingTime: boolean
  showPdfFileFetchedTime: boolean
  showInspectorAlertInWebview: boolean
  simulateSlowChunkLoading: boolean
  logWebviewFPS: boolean
  disableXpTracking: boolean
}

export interface SafeAreaInsets {
  top: number
  left: number
  right: number
  bottom: number
}

export interface ClientDocumentSettings {
  ttsSettings?: { wordTrackingOffset: number }
}

/** Which sheet is shown. */
export interface CmdPaletteState {
  isOpen: boolean
  /** The value opened last. */
  subMenu: SubMenu
  /** The sheet on screen; never more than one. */
  openSubmenus: SubMenu[]
  /** The feedback report being written; stays until the next one is begun. */
  subMenuParent?: SubMenu
  feedbackCategory?: FeedbackCategory
  feedbackSubCategory?: FeedbackSubCategory
}

export interface ListOnScreen extends MobileFocusedListState {
  /** Its sort rules are stored under it. */
  listId: string
  /** Null where it has no documents to look up, as an empty folder. */
  mangoQuery: MangoQuery | null
}

/** Facts about the document list that a person works in. */
export interface MobileFocusedListState {
  isFilteredView: boolean
  isFeedView: boolean
  savedFilterView?: FilteredView
  /** An unsaved query, or the digest's. */
  filterQuery?: string
  routeName: string
}

/** How far the drag of a highlight's edge has come, as the reading page reports it. */
export interface HighlightResizeState {
  edgeResizeStartedFrom: 'start' | 'end' | null
  highlightBeingResizedHasAlternativeColor: boolean | null
  idOfHighlightBeingResized: string | null
  idsOfHighlightsWithResizeHandlesShown: string[]
  status:
    | 'inactive'
    | 'native-selection-made-but-user-hasnt-started-resizing-yet'
    | 'actively-resizing'
    | 'user-interaction-done-waiting-for-render'
}

/** An image that was tapped in the reading page. */
export interface DocumentImageModalData {
  src: string
  /** The picture to which it leads, mostly a larger copy. */
  linkedSrc?: string
  /** Of the image's element in the page. */
  id: string
  highlighted?: boolean
  highlightId?: string | null
}

export interface TableOfContentsEntry {
  id: string
  /** 1 for the top level. */
  headingLevel: number
  headingDisplay: string
  /** Only in a PDF's outline. */
  page?: number
}

export interface TtsState {
  playingDocId: string
  playingChunkId: string
  autoScrolling: boolean
  /** Seconds. */
  startingPositionInChunk: number
  currentlyPlayingListQuery: MangoQuery | null
  trackPlayerInfo?: { isPlaying: boolean; position: number }
}

/** The prompt that is being composed for the assistant. */
export interface GptPrompt {
  prompt?: string
  systemPrompt?: string
  selection?: string
  expandedSelection?: string
  surroundingParagraphContents?: string
}
