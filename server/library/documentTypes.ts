/** The records that the apps keep in step with the server, as far as the server looks into them. */

export type Category =
  'article' | 'email' | 'rss' | 'highlight' | 'note' | 'pdf' | 'epub' | 'tweet' | 'video'

export type DocumentLocation = 'new' | 'later' | 'shortlist' | 'archive' | 'feed'

export interface DocumentTag {
  name: string
  created: number
  type: 'manual' | 'generated' | 'automatic'
}

/** Apps drop members that they don't know and then see a difference in each pull: add none. */
export interface Document {
  id: string
  category: Category
  saved_at: number
  author?: string | null
  children?: string[]
  content?: string
  deleted_at?: number
  firstOpenedAt?: number
  generated_summary?: string
  html?: string
  image_url?: string | null
  favicon_url?: string | null
  language?: string
  last_status_update?: number
  lastOpenedAt?: number | null
  listening_time_seconds?: number
  location?: string
  markdown?: string
  notes?: string
  offset?: number
  overrides?: Record<string, unknown>
  parent?: string
  parsed_doc_id?: number | string | null
  published_date?: number | null
  readingPosition?: ReadingPosition | null
  currentScrollPosition?: ReadingPosition | null
  saved_at_history?: number[]
  saved_from_feed_at?: number
  sharedAt?: number | null
  site_name?: string | null
  source?: string
  source_specific_data?: SourceSpecificData
  summary?: string
  tags?: Record<string, DocumentTag>
  title?: string
  triage_status?: DocumentLocation
  url?: string
  word_count?: number
}

export interface ReadingPosition {
  scrollDepth?: number | null
  serializedPosition?: string | null
  pageNumber?: number
  mobileSerializedPositionElementVerticalOffset?: number
  mobileSerializedPositionElementHorizontalOffset?: number
}

export interface SourceSpecificData {
  rss_feed?: string
  /** That the page of an article names as its own. */
  site_feed?: { url: string; name: string }
  /** The link by which it was saved, where that only leads to the page. */
  saved_link?: string
  reparsed_at?: number
  locationSchema?: { version: 1 | 2; migrated_from_unchunked: boolean }
  email?: {
    author_email?: string
    from_email?: string
    can_subscribe?: boolean
    originalEmailView?: boolean
  }
  /** Of a highlight that was made on a page. */
  pdf_highlight?: { page?: number }
  pdf?: { pdf_to_html_parsing_status?: string; viewAsHtml?: boolean; rotation?: number }
  epub?: { is_chunked?: boolean; is_drm_protected?: boolean; toc?: TocEntry[] }
  tweet?: { author_twitter_screen_name?: string }
  video?: {
    caption_language_code?: string
    caption_languages?: Record<string, string>
    show_enhanced_youtube_transcript?: boolean
    enhanced_youtube_transcript_status?: string
  }
}

export interface TocEntry {
  title: string
  level: number
  id?: string
  href?: string
}

export type ParsingStatus = 'success' | 'fail' | 'pending' | 'task_not_started'

/** Where a line of a PDF stands, counted as in highlights on its pages, and how many signs are before its middle. */
export type PdfLine = [place: number, offset: number]

/** What a document shows when it is opened, apart from its record. */
export interface Content {
  /** Equal to the `parsed_doc_id` of the documents that show it. */
  id: string
  status: ParsingStatus
  html: string
  truncated_paywall_article?: boolean
  pdfLines?: PdfLine[]
  /** How many letters are before each page of a PDF, and in its whole text. */
  pageStarts?: number[]
  spine?: Record<string, string>
  manifest?: Record<string, ManifestEntry>
}

export type ChunkType =
  | 'UNKNOWN'
  | 'IMAGE'
  | 'STYLE'
  | 'SCRIPT'
  | 'NAVIGATION'
  | 'VECTOR'
  | 'FONT'
  | 'VIDEO'
  | 'AUDIO'
  | 'DOCUMENT'
  | 'COVER'
  | 'SMIL'

export interface ManifestEntry {
  id: string
  type: ChunkType
  filename: string
  image_width?: number
  image_height?: number
}

/** One file of a book; its bytes lie in the data folder. */
export interface Chunk {
  id: string
  internal_id: string
  type: ChunkType
  filename: string
  /** It is enciphered on its way to the apps. */
  is_encrypted?: boolean
  html_child_node_count: number | null
  word_count: number
}

export interface Job {
  id: string
  created: number
  status: 'queued' | 'started' | 'success' | 'failure'
  type: string
  arguments: Record<string, unknown>
  resultData: Record<string, unknown>
}

export interface FilteredView {
  id: string
  name: string
  description?: string
  query: string
  created?: number
  order?: number | null
  sortRules?: { id: string; key: string; order: 'asc' | 'desc'; manualOverride?: string[] }[]
  splitBy?: 'triage_status' | 'seen'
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
  /** These lead to the same feed, as one does from where it has moved away. */
  other_urls?: string[]
  name: string
  description?: string
  image_url?: string
  db_feed_id?: string
  last_updated?: number
}

export interface RssPinnedItem {
  id: string
  rssSourceId: string
  showCountBadge: boolean
  rssFolderId?: string
}

export interface RssFolder {
  id: string
  filteredViewId: string
  isCollapsedInSidebar: boolean
  isCollapsedInMobileSidebar: boolean
  childrenRssItems: RssPinnedItem[]
}

/** The synced state beside the documents. Members that the server never reads are in `[name]`. */
export interface State {
  settings: {
    defaultPage: string
    documentLocations: DocumentLocation[]
    tts_v2?: {
      chosenVoiceForLanguage?: Record<string, string>
      defaultVoiceSettings?: { defaultGender?: string }
    }
    isWhisperkindEnabled?: boolean
    openai?: { isAutoSummarizeEnabled?: boolean; isAutoTaggingEnabled?: boolean }
    /** A person's changes of the built-in prompts: by scope, then by type. */
    overriddenPrompts2?: Record<string, Record<string, { template?: string; system?: string }>>
    [name: string]: unknown
  }
  filteredViews?: Record<string, FilteredView>
  rssFeeds?: Record<string, RssFeed>
  rssFoldersAndItems: (RssFolder | RssPinnedItem)[]
  home?: { views: string[] }
  integrations?: Record<string, Record<string, unknown>>
  jobs?: Record<string, Job>
  emailSubscriptions?: Record<string, { subscribed: boolean }>
  dailyDigestProgress?: { currentIndex: number; done: boolean }
  isChunkingEnabled: boolean
  onboardedAt?: number | null
  [name: string]: unknown
}
