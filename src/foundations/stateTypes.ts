import type {
  JobStatus,
  JobType,
  SortKey,
  SortOrder,
  SplitByKey,
} from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { CreatedPrompts, PromptOverrides, PromptsVersion } from '#/foundations/promptTypes'
import type { DefaultPage, OnboardingStep } from '#/foundations/screenEnums'

/**
 * The synced state of an account apart from its documents, and the records by which a change of it
 * travels. Stored by this device, by the server and by other clients: names and values are fixed.
 */

/** A JSON Patch operation; `path` is a JSON pointer relative to `PersistentState`. */
export interface JsonPatchOperation {
  op: 'add' | 'remove' | 'replace' | 'test'
  path: string
  value?: unknown
}

export interface JsonPatchPair {
  forward: JsonPatchOperation[]
  reverse: JsonPatchOperation[]
  /** Between which two the patches lead. Of documents, they hold those that have changed. */
  states?: { before: ChangedState; after: ChangedState }
}

export type ChangedState = Partial<PersistentStateWithDocuments>

/** The lists that patches name by position, and the views that there were for them to name. */
export interface Lists {
  sidebar: RssFolderOrItem[]
  homeRows: string[]
  viewIds: string[]
}

export interface ListChange {
  before: Lists
  after: Lists
}

export interface DataUpdates {
  forwardPatch: JsonPatchOperation[]
  reversePatch: JsonPatchOperation[]
  itemsUpdated: { type: string; id?: string }[]
}

/** One user action: the unit of undo and of syncing. */
export interface UserEvent {
  id: string
  name: string
  timestamp: number
  /** Events with the same correlation id are undone together. */
  correlationId: string
  userInteraction?: { name: string }
  dataUpdates?: DataUpdates
  /** What the positions in its patches meant. Stays on the device. */
  listChange?: ListChange
  /** Where it was written down or sent only later. Stays on the device. */
  madeAt?: number
  environment: UserEventEnvironment
}

export interface UserEventEnvironment {
  agent: { category: string; version: string }
  app: {
    category: string
    commitId: string
    version: string
    sessions: {
      focusSessionId: string
      instanceSessionId: string
      pageSessionId: string
      windowSessionId: string
    }
  }
  channel: string
  os: { name: string; version: string }
}

/** The gesture behind a write ("click", "swipe", "unknown", ...); null when nobody made it. */
export type UserInteraction = string | null

/** The options of every write to the store or to the documents. */
export interface StateUpdateOptions {
  /** Kebab case; also the name of the recorded event. Those in `syncing/steeringEvents.ts` steer syncing. */
  eventName: string
  userInteraction?: UserInteraction
  isUndoable?: boolean
  shouldCreateUserEvent?: boolean
  shouldNotSendPersistentChangesToServer?: boolean
  correlationId?: string
  /** When it was done, if not now: it gives way to what others have done since. For places in texts. */
  madeAt?: number
  onSentToServer?: () => void
  forceIfDropdownOpen?: boolean
  shouldIncrementTriggerCount?: boolean
}

/** For operations that name their own event: the caller may leave the name out. */
export type StateUpdateOptionsWithoutEventName = Omit<StateUpdateOptions, 'eventName'> & {
  eventName?: string
}

/** A change of the synced state as the syncing machinery stores it. */
export interface PersistentUpdate {
  patch: JsonPatchOperation[]
  reverse: JsonPatchOperation[]
  timestamp: number
  /** Only while the update is queued for the server. */
  eventForServer?: UserEvent
  /** The server has found it too large, and the person was told. */
  wasRefused?: boolean
}

/** A document-database query. */
export interface MangoQuery {
  selector: MangoSelector
  sort?: MangoSort[]
  skip?: number
  limit?: number
}
// biome-ignore lint/suspicious/noExplicitAny: selectors nest freely and are built piece by piece
export type MangoSelector = Record<string, any>
export type MangoSort = Record<string, 'asc' | 'desc'>

export interface SortRule {
  id: string
  key: SortKey
  order: SortOrder
  /** Document ids in an order made by hand. */
  manualOverride?: string[]
}

/** A saved, named list of documents defined by a query. */
export interface FilteredView {
  id: string
  name: string
  description?: string
  query: string
  created?: number
  /** Infinity sorts last; JSON carries it as null. */
  order?: number | null
  sortRules?: SortRule[]
  splitBy?: SplitByKey
  icon?: string
  isUnpinned?: boolean
  showCountBadge?: boolean
  sharedAsBundle?: boolean
  extraData?: Record<string, unknown>
  rssFolderId?: string
  expires_at?: number
}

export interface RssFeed {
  created?: number
  url: string
  /** As the server has learnt them, see `getFeedAddresses`. */
  other_urls?: string[]
  name: string
  description?: string
  image_url?: string
  db_feed_id?: string
  last_updated?: number
  domain?: string
  [key: string]: unknown
}

export interface RssPinnedItem {
  id: string
  rssSourceId: string
  showCountBadge: boolean
  rssFolderId?: string
}

/** A feed that the server knows of, as it offers it for subscribing. */
export type SuggestedFeed = Pick<RssFeed, 'url' | 'name' | 'description' | 'image_url'> & {
  id: string
}

export interface RssFolder {
  id: string
  filteredViewId: string
  isCollapsedInSidebar: boolean
  isCollapsedInMobileSidebar: boolean
  childrenRssItems: RssPinnedItem[]
}

export type RssFolderOrItem = RssFolder | RssPinnedItem

/** A request for server-side work, placed in the synced state. */
export interface ServerJob {
  id: string
  created: number
  status: JobStatus
  type: JobType
  arguments: Record<string, unknown>
  resultData: Record<string, unknown>
}

export interface TextToSpeechSettings {
  chosenVoiceForLanguage?: Record<string, string>
  defaultVoiceSettings?: { defaultGender?: string; defaultLanguage?: string }
  playbackRate?: number
  volume?: number
}

export interface PersistentSettings {
  defaultPage: DefaultPage
  documentLocations: string[]
  tts_v2?: TextToSpeechSettings
  isWhisperkindEnabled?: boolean
  openai?: { apiKey?: string; isAutoSummarizeEnabled?: boolean; isAutoTaggingEnabled?: boolean }
  /** The first format's overrides; read only to move them into `overriddenPrompts2`. */
  overriddenPrompts?: PromptOverrides
  overriddenPrompts2?: PromptOverrides
  overriddenPromptsVersion?: PromptsVersion
  createdPrompts?: CreatedPrompts
  exportClipboardTemplate?: string
  digest?: { enabled?: boolean }
  web?: { isAutoHighlightingEnabled?: boolean }
  mobile?: { autoHighlight?: boolean }
  extension?: Record<string, unknown>
}

/** Everything of an account that is synced, documents excepted. Members appear with their first write. */
export interface PersistentState {
  settings: PersistentSettings
  filteredViews?: Record<string, FilteredView>
  rssFeeds?: Record<string, RssFeed>
  rssFoldersAndItems?: RssFolderOrItem[]
  home?: { views: string[] }
  integrations?: {
    kindle?: {
      emailToSendDocuments?: string
      isAutomaticKindleEmailEnabled?: boolean
      exportFrequency?: unknown
    }
    pocket?: { connected?: boolean }
    instapaper?: { connected?: boolean }
    [name: string]: Record<string, unknown> | undefined
  }
  jobs?: Record<string, ServerJob>
  experience?: number
  dailyDigestProgress?: { currentIndex: number; done: boolean }
  currentlyReadingId?: string | null
  currentlyReadingListQuery?: string | null
  harrowinCurrentlyReadingId?: string | null
  /** Null: not onboarded. Absent: onboarded. */
  onboardedAt?: number | null
  onboardingStep?: OnboardingStep
  mobileOnboardingStep?: OnboardingStep
  mobileNotificationToken?: string
  harrowinMobileNotificationToken?: string
  isChunkingEnabled?: boolean
  hasBeenShownReview?: boolean
  deletedRssSuggestions?: Record<string, unknown[]>
  emailSubscriptions?: Record<string, { subscribed: boolean }>
  keyboardLayout?: string
  customKeyboardShortcuts?: Record<string, unknown>
  keyboardShortcutsBlackList?: unknown[]
}

export type PersistentStateWithDocuments = PersistentState & { documents: Record<string, Document> }

/** The `meta` of the state endpoint's answer. */
export interface StateFetchMeta {
  /** Absent on the last page. */
  pagination_next_start_id?: string
  time_of_last_fetch: number | string
  documents_checksum?: string
  /** Whose library it is, as in their profile, which comes only later. */
  profile_id?: string
  /** The texts of saved links, of lists or of posts that feeds send only in part are yet to come. */
  is_reading_posts?: boolean
}

/** The signed-in user as the server describes them. */
export interface Profile {
  profile_id?: string
  email?: string
  first_name?: string
  last_name?: string
  is_staff?: boolean
  /** The session is a staff member's view of somebody else's account. */
  is_i?: boolean
  custom_feed_email?: string
  custom_library_email?: string
  original_library_email?: string
  minimal_mobile_version_supported?: string
  should_prompt_review?: boolean
  disable_persistent_query_cache?: boolean
  email_preferences?: Record<string, boolean>
  harrowin_wip_features_enabled?: boolean
  [key: string]: unknown
}
