/** The choices that screens, sheets and settings store. Values are compared letter for letter. */

/** Every sheet, palette and menu that can be open. `Normal` and `None` name no sheet. */
export const SubMenu = {
  AccountIssue: 'AccountIssue',
  AddFeedFolder: 'AddFeedFolder',
  AllCommands: 'AllCommands',
  BrowseFilteredView: 'BrowseFilteredView',
  BugReport: 'BugReport',
  BulkActions: 'BulkActions',
  BulkActionsTagsAbove: 'BulkActionsTagsAbove',
  BulkActionsTagsAll: 'BulkActionsTagsAll',
  BulkActionsTagsBelow: 'BulkActionsTagsBelow',
  CreateFilteredView: 'CreateFilteredView',
  DeleteFeeds: 'DeleteFeeds',
  DocumentActions: 'DocumentActions',
  DocumentGptPrompt: 'DocumentGptPrompt',
  DocumentInboxActions: 'DocumentInboxActions',
  EditFeed: 'EditFeed',
  EditTag: 'EditTag',
  EditView: 'EditView',
  EditLanguageSheet: 'EditLanguageSheet',
  FeatureRequest: 'FeatureRequest',
  Feedback: 'Feedback',
  FeedbackReport: 'FeedbackReport',
  Feeds: 'Feeds',
  FilterAllDocuments: 'FilterAllDocuments',
  FontSettings: 'FontSettings',
  HighlightGptPrompt: 'HighlightGptPrompt',
  InputGptPrompt: 'InputGptPrompt',
  LinkActions: 'LinkActions',
  ManageFeedsInFolder: 'ManageFeedsInFolder',
  ManageFoldersForFeed: 'ManageFoldersForFeed',
  ManualGptPrompt: 'ManualGptPrompt',
  None: 'None',
  Normal: 'Normal',
  ParseError: 'ParseError',
  ProductQuestion: 'ProductQuestion',
  ReferFriend: 'ReferFriend',
  RemoveFilteredView: 'RemoveFilteredView',
  SaveDocFromUrl: 'SaveDocFromUrl',
  SaveFilteredView: 'SaveFilteredView',
  Search: 'Search',
  SelectSplitBy: 'SelectSplitBy',
  Shortcuts: 'Shortcuts',
  SortList: 'SortList',
  StyleSettings: 'StyleSettings',
  ExtraStyleSettings: 'ExtraStyleSettings',
  EinkMode: 'EinkMode',
  Tags: 'Tags',
  Theme: 'Theme',
  Triage: 'Triage',
  TriageFromInbox: 'TriageFromInbox',
  TtsSpeechRates: 'TtsSpeechRates',
  TtsVoices: 'TtsVoices',
  SubscribeToFeed: 'SubscribeToFeed',
  ConfigureHome: 'ConfigureHome',
  CreateViewFromTag: 'CreateViewFromTag',
  DocNote: 'DocNote',
  EditQuery: 'EditQuery',
  EditUnsavedQuery: 'EditUnsavedQuery',
  AddFeedActions: 'AddFeedActions',
  ExportAllHighlightActions: 'ExportAllHighlightActions',
  FeedActions: 'FeedActions',
  FeedsActions: 'FeedsActions',
  FilterQuery: 'FilterQuery',
  Whisperkind: 'Whisperkind',
  NotebookHighlightActions: 'NotebookHighlightActions',
  Login: 'Login',
  SaveView: 'SaveView',
  ShareDocument: 'ShareDocument',
  Signup: 'Signup',
  SortFeeds: 'SortFeeds',
  SortTags: 'SortTags',
  SortViews: 'SortViews',
  SwipeActions: 'SwipeActions',
  TagActions: 'TagActions',
  ViewActions: 'ViewActions',
  ImageActions: 'ImageActions',
  ChangeEmail: 'ChangeEmail',
  ChangeImportEmailAddress: 'ChangeImportEmailAddress',
  ResetPassword: 'ResetPassword',
  HighlightNote: 'HighlightNote',
  HighlightTags: 'HighlightTags',
  EditMetadata: 'EditMetadata',
  AddDocument: 'AddDocument',
  HandleTrashItem: 'HandleTrashItem',
  ExperienceWin: 'ExperienceWin',
  YouTubeCaptionsLanguageList: 'YouTubeCaptionsLanguageList',
  HarrowinAddUserSheet: 'HarrowinAddUserSheet',
  HarrowinEditProfileSheet: 'HarrowinEditProfileSheet',
  HarrowinAddBookSheet: 'HarrowinAddBookSheet',
  HarrowinAddSessionSheet: 'HarrowinAddSessionSheet',
  HarrowinCommentOptionsSheet: 'HarrowinCommentOptionsSheet',
  HarrowinReactionListSheet: 'HarrowinReactionListSheet',
} as const
/**
 * The type shares its name with the constant and is the union of its values, so a new entry above
 * extends both. This rests on "as const": without it each value would widen to string, and the
 * type would accept any text.
 */
export type SubMenu = (typeof SubMenu)[keyof typeof SubMenu]

/** A built theme's type is `Default` (light) or `Dark`. */
export const DisplayTheme = {
  Default: 'default',
  Dark: 'dark',
  Light: 'light',
  System: 'system',
  Sepia: 'Sepia',
} as const
/**
 * Mind the letter case: Sepia is stored with a capital, the other themes in lower case, so a
 * comparison with 'sepia' finds nothing.
 */
export type DisplayTheme = (typeof DisplayTheme)[keyof typeof DisplayTheme]

/** The reading font; the value is the font family name. */
export const Font = {
  Roboto: 'Roboto',
  AvenirNext: 'Avenir Next',
  HelveticaNeue: 'Helvetica Neue',
  Georgia: 'Georgia',
  Charter: 'Charter',
  NewYork: 'New York',
  SanFrancisco: 'San Francisco',
  Palatino: 'Palatino',
  SansSerif: 'Trebuchet MS',
  Times: 'Times New Roman',
  Inter: 'Inter',
  Literata: 'Literata',
  IBMPlexSans: 'IBM Plex Sans',
  Piazzolla: 'Piazzolla',
  SourceSans: 'Source Sans',
  SourceSerif: 'Source Serif',
  OpenDyslexic: 'OpenDyslexic',
  RobotoMono: 'Roboto Mono',
  AtkinsonHyperlegible: 'Atkinson Hyperlegible',
  PublicSans: 'Public Sans',
} as const
/**
 * The union holds the family names, not the keys: 'Avenir Next' fits, 'AvenirNext' does not. Some
 * keys differ from their value altogether, as SansSerif, which is 'Trebuchet MS', and Times, which
 * is 'Times New Roman'.
 */
export type Font = (typeof Font)[keyof typeof Font]

/** The size scale of the reading typography. */
export const TshirtSize = {
  '9XS': '9XS',
  '8XS': '8XS',
  '7XS': '7XS',
  '6XS': '6XS',
  '5XS': '5XS',
  '4XS': '4XS',
  '3XS': '3XS',
  '2XS': '2XS',
  XS: 'XS',
  S: 'S',
  M: 'M',
  L: 'L',
  XL: 'XL',
  '2XL': '2XL',
  '3XL': '3XL',
  '4XL': '4XL',
  '5XL': '5XL',
  '6XL': '6XL',
  '7XL': '7XL',
  '8XL': '8XL',
  '9XL': '9XL',
  '10XL': '10XL',
  '11XL': '11XL',
  '12XL': '12XL',
  '13XL': '13XL',
  '14XL': '14XL',
  '15XL': '15XL',
  '16XL': '16XL',
  '17XL': '17XL',
  '18XL': '18XL',
  '19XL': '19XL',
  '20XL': '20XL',
  '21XL': '21XL',
  '22XL': '22XL',
} as const
/**
 * Key and value are equal for every size, so a stored size can be used directly as a key. The
 * entries run from smallest to largest, and Object.values keeps that order because no key is a
 * plain integer; a new size belongs at its place in the scale. Keys that begin with a digit need
 * brackets, as in TshirtSize['2XL'].
 */
export type TshirtSize = (typeof TshirtSize)[keyof typeof TshirtSize]

/**
 * Only the five sizes from XS to XL have a label. A lookup with any other size, such as '2XL',
 * gives undefined at run time, so a value of the full TshirtSize type has to be narrowed first.
 */
export const TshirtSizeDisplayName = {
  XS: 'X-Small',
  S: 'Small',
  M: 'Medium',
  L: 'Large',
  XL: 'X-Large',
} as const
/**
 * This is the union of the labels, such as 'X-Small', and not of the sizes that have one; for
 * those, take keyof typeof TshirtSizeDisplayName.
 */
export type TshirtSizeDisplayName =
  (typeof TshirtSizeDisplayName)[keyof typeof TshirtSizeDisplayName]

/** What the reading screen's progress label shows. */
export const ReadingProgressViewVariant = {
  TimeInChunk: 'TimeInChunk',
  PercentInDocument: 'percentInDocument',
  TimeInDocument: 'TimeInDocument',
  Hidden: 'Hidden',
} as const
/**
 * The value of PercentInDocument starts with a small p, while the other values match their keys
 * exactly. Compare through the constant rather than with a typed-out key.
 */
export type ReadingProgressViewVariant =
  (typeof ReadingProgressViewVariant)[keyof typeof ReadingProgressViewVariant]

/** The page the app opens on. */
export const DefaultPage = {
  Library: 'library',
  Home: 'home',
  Search: 'search',
  Feed: 'feed',
  CurrentlyReading: 'currentlyReading',
} as const
/**
 * Values start with a small letter, unlike their keys: CurrentlyReading is stored as
 * 'currentlyReading'.
 */
export type DefaultPage = (typeof DefaultPage)[keyof typeof DefaultPage]

/**
 * The values are paths, so they must change together with the routes they name. A test for the
 * prefix '/welcome' matches four of the steps but not New, which is '/new'.
 */
export const OnboardingStep = {
  Welcome: '/welcome',
  Extension: '/welcome/extension',
  MobileApp: '/welcome/mobile',
  Ready: '/welcome/ready',
  New: '/new',
} as const
export type OnboardingStep = (typeof OnboardingStep)[keyof typeof OnboardingStep]
/**
 * The position in the array is the order of the steps: Extension is at index 1, so Ready at index
 * 2 follows it, and after New at index 3 there is nothing. MobileApp is left out, so indexOf gives
 * -1 for it, and adding one would lead back to Welcome. The compiler checks that each entry is a
 * step, but not that the list is complete or free of duplicates.
 */
export const MobileOnboardingStepOrder: OnboardingStep[] = [
  OnboardingStep.Welcome,
  OnboardingStep.Extension,
  OnboardingStep.Ready,
  OnboardingStep.New,
]

/** What a swipe on a list row can do. */
export const DocListSwipeActionEnum = {
  AllActions: 'AllActions',
  MoveToArchive: 'MoveToArchive',
  MoveToInbox: 'MoveToInbox',
  MoveToLater: 'MoveToLater',
  MoveToShortlist: 'MoveToShortlist',
  ToggleShortlistTag: 'ToggleShortlist',
  ToggleSeen: 'ToggleSeen',
  MarkAboveAsSeen: 'MarkAboveAsSeen',
  MarkBelowAsSeen: 'MarkBelowAsSeen',
  MarkAboveAsUnseen: 'MarkAboveAsUnseen',
  MarkBelowAsUnseen: 'MarkBelowAsUnseen',
  NoteAndTags: 'NoteAndTags',
  DeleteDocument: 'DeleteDocument',
  DeleteAbove: 'DeleteAbove',
  DeleteBelow: 'DeleteBelow',
} as const
/**
 * ToggleShortlistTag is stored as 'ToggleShortlist', without the ending of its key. A stored value
 * therefore can't always be used to look up its entry by key; search the values instead.
 */
export type DocListSwipeActionEnum =
  (typeof DocListSwipeActionEnum)[keyof typeof DocListSwipeActionEnum]

/** The lists that have their own swipe configuration. */
export const SwipeDocList = {
  LibraryInbox: 'libraryInbox',
  LibraryLater: 'libraryLater',
  LibraryShortlist: 'libraryShortlist',
  LibraryArchive: 'libraryArchive',
  FeedNew: 'feedNew',
  FeedSeen: 'feedSeen',
} as const
/**
 * A table typed as Record<SwipeDocList, ...> must have an entry for all six lists, so adding a
 * list here makes the compiler point at each such table.
 */
export type SwipeDocList = (typeof SwipeDocList)[keyof typeof SwipeDocList]

/** Sort keys of the tables of saved views, feeds and tags. */
export const TableSortKey = {
  Name: 'name',
  Description: 'description',
  Query: 'query',
  Documents: 'documents',
  HighlightsCount: 'HighlightsCount',
  Views: 'views',
  LastUpdated: 'lastUpdated',
  SelectAll: 'selectAll',
  Frequency: 'frequency',
  Manual: 'manual',
  Folders: 'folders',
} as const
/**
 * HighlightsCount keeps its capital in the value, whereas the other sort keys start with a small
 * letter.
 */
export type TableSortKey = (typeof TableSortKey)[keyof typeof TableSortKey]

/**
 * Each value is its key with AppIcon in front, so the bare key 'Modern' is not a valid value.
 */
export const AppIcon = {
  Modern: 'AppIconModern',
  ModernDark: 'AppIconModernDark',
  Classic: 'AppIconClassic',
  ClassicDark: 'AppIconClassicDark',
} as const
export type AppIcon = (typeof AppIcon)[keyof typeof AppIcon]

export const HeadphoneAction = {
  Highlight: 'highlight',
  JumpForward: 'jump_forward',
  JumpBackward: 'jump_backward',
} as const
/**
 * The two jumps are stored with an underscore, as 'jump_forward', not in the camel case that other
 * choices here use.
 */
export type HeadphoneAction = (typeof HeadphoneAction)[keyof typeof HeadphoneAction]

/** What the PDF sidebar shows. */
export const SidebarContentType = {
  TableOfContent: 'TableOfContent',
  Thumbnails: 'Thumbnails',
} as const
/**
 * The singular TableOfContent is the spelling of both key and value; 'TableOfContents' matches
 * neither.
 */
export type SidebarContentType = (typeof SidebarContentType)[keyof typeof SidebarContentType]

/** The scope of a bulk action on a list. */
export const BulkActionType = {
  AllDocs: 'AllDocs',
  AboveFocusedDoc: 'AboveFocusedDoc',
  BelowFocusedDoc: 'BelowFocusedDoc',
} as const
/**
 * Keys and values are the same here, but a plain string variable still has to be narrowed before
 * it fits this type.
 */
export type BulkActionType = (typeof BulkActionType)[keyof typeof BulkActionType]
