import type {
  Category,
  ContentParsingStatus,
  ContentRequestLoadingStatus,
  DocumentLocation,
  LocationSchemaVersion,
  PDFRotation,
  ReadingStatus,
  YouTubeEnhancedTranscriptStatus,
} from '#/foundations/documents/documentEnums'

/**
 * The records of the library. Fields that come from the server are snake case, fields that the
 * apps add are lower camel case, side by side in one record. Times are integer milliseconds since
 * the epoch.
 */

export interface DocumentTag {
  name: string
  created: number
  type?: 'manual' | 'generated' | 'automatic'
}

/** Keyed by the clean tag name in lower case. */
export type DocumentTags = Record<string, DocumentTag>

/** The account-wide count record of one tag; `id` is the clean tag name in lower case. */
export interface GlobalTag {
  id: string
  name: string
  totalCount: number
  firstClassDocumentsCount: number
  highlightsCount: number
  lastAssignedAt: number
}

export interface ReadingPosition {
  /** 0 to 1. */
  scrollDepth?: number | null
  serializedPosition?: string | null
  pageNumber?: number
  mobileSerializedPositionElementVerticalOffset?: number
  mobileSerializedPositionElementHorizontalOffset?: number
  tts?: Record<string, unknown>
}

export interface TtsPosition {
  paraIndex?: number
  paraTextPos?: number
  textPos?: number
  trackPos?: number
  word?: string
}

/** What the user corrected; always read before the server's value. */
export interface DocumentOverrides {
  author?: string
  generated_summary?: string
  image_url?: string
  language?: string
  published_date?: number | null
  summary?: string
  title?: string
  category?: Category
}

export interface LocationSchema {
  version: LocationSchemaVersion
  migrated_from_unchunked: boolean
}

export interface EpubTocEntry {
  title: string
  level: number
  id?: string
  href?: string
}

/** A sound or a film in a text, and how far it was played. */
export interface PlayedFile {
  url: string
  seconds: number
}

/** Per-kind data, written by the server and by the per-document view switches. */
export interface SourceSpecificData {
  rss_feed?: string
  /** That the page of an article names as its own. */
  site_feed?: { url: string; name: string }
  /** The link by which it was saved, where that only leads to the page. */
  saved_link?: string
  reparsed_at?: number
  /** The one that was played last. */
  played_file?: PlayedFile
  bookstore?: unknown
  locationSchema?: LocationSchema
  pdf_highlight?: Record<string, unknown>
  email?: {
    author_email?: string
    from_email?: string
    can_subscribe?: boolean
    originalEmailView?: boolean
    [key: string]: unknown
  }
  pdf?: {
    pdf_to_html_parsing_status?: string
    viewAsHtml?: boolean
    rotation?: PDFRotation
    [key: string]: unknown
  }
  epub?: {
    is_chunked?: boolean
    is_drm_protected?: boolean
    originalStylesEnabled?: boolean
    toc?: EpubTocEntry[]
    [key: string]: unknown
  }
  tweet?: { author_twitter_screen_name?: string; [key: string]: unknown }
  video?: {
    caption_language_code?: string
    caption_languages?: Record<string, string>
    show_enhanced_youtube_transcript?: boolean
    enhanced_youtube_transcript_status?: YouTubeEnhancedTranscriptStatus
    [key: string]: unknown
  }
  [key: string]: unknown
}

/** The sort and filter keys that every write recomputes. Booleans are stored as 0 and 1. */
export interface DocumentIndexFields {
  author: string
  category: string
  childrenCount: number
  firstOpenedAtExists: boolean | 0 | 1
  hasHighlights: boolean | 0 | 1
  hasShortlistTag: boolean | 0 | 1
  isNewOrLater: boolean | 0 | 1
  savedCount: number
  showInUnseenAfter: number
  showInSeenAfter: number
  last_status_update: number
  last_status_update_desc: number
  lastOpenedAt: number
  length_in_seconds: number
  parsed_doc_id: number
  published_date: number
  randomNumber1: number
  randomNumber2: number
  randomNumber3: number
  randomNumber4: number
  readingPosition_scrollDepth: number
  saved_at: number
  saved_at_desc: number
  startedReading: boolean | 0 | 1
  title: string
  triage_status_exists: boolean | 0 | 1
  triage_status_is_feed?: boolean | 0 | 1
}

/** The part of a stored document that never leaves the device. */
export interface DocumentLocalOnly {
  lastLocalUpdate: { id: string }
  allTagsJoined: string
  indexFields: DocumentIndexFields
}

/**
 * One record of the documents collection: a saved item, or a child item (a highlight of a saved
 * item, a note of a highlight) that points to its `parent`.
 */
export interface Document {
  id: string
  category: Category
  saved_at: number

  author?: string | null
  children?: string[]
  content?: string
  context?: string
  currentScrollPosition?: ReadingPosition | null
  savedReadingPositions?: Record<string, ReadingPosition | null>
  deleted_at?: number
  favicon_url?: string | null
  firstOpenedAt?: number
  generated_summary?: string
  html?: string
  image_url?: string | null
  isExtensionActivated?: boolean
  isExtensionBarMinimized?: boolean
  is_virtual?: boolean
  isPaginatedMode?: boolean
  language?: string
  last_status_update?: number
  lastOpenedAt?: number | null
  lastSeenStatusUpdateAt?: number | null
  listening_time_seconds?: number
  location?: string
  /** Absent only on records that have not been stored yet. */
  localOnly?: DocumentLocalOnly
  markdown?: string
  non_distributable?: boolean
  notes?: string
  offset?: number
  overrides?: DocumentOverrides
  parent?: string
  parsed_doc_id?: number | string | null
  published_date?: number | null
  reading_status?: ReadingStatus
  readingPosition?: ReadingPosition | null
  saved_at_history?: number[]
  saved_from_feed_at?: number
  sharedAt?: number | null
  shows_in_feed?: boolean
  site_name?: string | null
  source_id?: number | string | null
  source_specific_data?: SourceSpecificData
  source?: string
  summary?: string
  tags?: DocumentTags
  text?: string
  title?: string
  triage_status?: DocumentLocation
  ttsPosition?: TtsPosition
  updated?: number
  url?: string
  word_count?: number
  enrichment_sources?: Record<string, unknown>
}

export type FirstClassCategory = Exclude<Category, 'highlight' | 'note'>

/** A saved item, as opposed to a highlight or a note. */
export type FirstClassDocument = Document & { category: FirstClassCategory }

export type Highlight = Document & {
  category: 'highlight'
  parent: string
  content: string
  html: string
  markdown: string
}

/** `parent` is the highlight that the note hangs on. */
export type Note = Document & { category: 'note'; parent: string; content: string }

/** `[start, textPos, word, paraTextPos, paraIndex]`, with `start` in seconds. */
export type WordBoundary = [number, number, string, number, number]

/** By voice id, then by table version, then by chunk id. */
export type DocumentTtsData = Record<
  string,
  {
    word_boundaries_v2_chunked?: Record<string, WordBoundary[]>
    word_boundaries_v3_chunked?: Record<string, WordBoundary[]>
  }
>

export const DocumentChunkType = {
  Unknown: 'UNKNOWN',
  Image: 'IMAGE',
  Style: 'STYLE',
  Script: 'SCRIPT',
  Navigation: 'NAVIGATION',
  Vector: 'VECTOR',
  Font: 'FONT',
  Video: 'VIDEO',
  Audio: 'AUDIO',
  Document: 'DOCUMENT',
  Cover: 'COVER',
  Smil: 'SMIL',
} as const
export type DocumentChunkType = (typeof DocumentChunkType)[keyof typeof DocumentChunkType]

/** The chunk types whose bytes are UTF-8 text. */
export const DOCUMENT_CHUNK_TYPES_TEXT: ReadonlySet<DocumentChunkType> = new Set<DocumentChunkType>(
  [
    DocumentChunkType.Document,
    DocumentChunkType.Style,
    DocumentChunkType.Navigation,
    DocumentChunkType.Script,
    DocumentChunkType.Smil,
  ],
)

/** The only chunk of a document that is not split. */
export const UNCHUNKED_DOCUMENT_CHUNK_ID = 'single-chunk-full-content'

/** One file of a chunked book, as the server delivers it. */
export interface DocumentChunk {
  id: string
  internal_id: string
  type: DocumentChunkType
  filename: string
  /** Base64; empty while the server is still preparing the chunk. */
  data: string
  /** What `data` was when this device stored it. */
  data_hash?: string
  is_encrypted: boolean
  password?: string
  html_child_node_count: number | null
  word_count: number
}

/** Every file of a chunked book, by `internal_id`. */
export type DocumentManifest = Record<
  string,
  {
    id: string
    type: DocumentChunkType
    filename: string
    image_width?: number
    image_height?: number
  }
>

/** Reading order of a book's text chunks: position to `internal_id`, read in number order. */
export type DocumentSpine = Record<string, string>

/** One text chunk as the reading page receives it. */
export interface WebviewDocumentChunk {
  /** The chunk's `internal_id`. */
  id: string
  /** Its place in the reading order. */
  index: number
  filename: string
  /** Its whole HTML file; null until it is unpacked. */
  content: string | null
  html_child_node_count: number
  word_count: number
}

/** What the reading page is given of a document. */
export interface WebviewChunkSet {
  /** In reading order; empty while nothing can be shown yet. */
  document: WebviewDocumentChunk[]
  style: { id: string; filename: string; content: string | null }[]
  toc?: EpubTocEntry[]
  /** Only while the document is read chunk by chunk. */
  manifest?: DocumentManifest
}

/** Snippets around what a search found, the matched words in "mark" elements. */
export interface SearchMatches {
  content_match?: string | null
  title_match?: string | null
  author_match?: string | null
  /** The whole one, as it was when it was searched. */
  author?: string | null
}

/** What is held in memory beside a stored document: its content and how loading it goes. */
export interface TransientDocumentData {
  content?: string
  contentParsingStatus: ContentParsingStatus
  contentRequestLoadingStatus: ContentRequestLoadingStatus
  ttsParsingStatus: ContentParsingStatus
  truncatedPaywallArticle: boolean
  tts?: DocumentTtsData
  spine?: DocumentSpine
  manifest?: DocumentManifest
  /** While the document is a search result. */
  searchMatches?: SearchMatches
}

export type DocumentWithTransientData<D extends Document = Document> = D & {
  transientData: TransientDocumentData
}
