/**
 * The vocabulary of documents. Records, stored settings, queries and server messages carry the
 * values, never the member names.
 */

export const Category = {
  Article: 'article',
  Email: 'email',
  RSS: 'rss',
  Highlight: 'highlight',
  Note: 'note',
  PDF: 'pdf',
  EPUB: 'epub',
  Tweet: 'tweet',
  Video: 'video',
} as const
export type Category = (typeof Category)[keyof typeof Category]

/** Where a document sits. `New` is the inbox. */
export const DocumentLocation = {
  Archive: 'archive',
  Feed: 'feed',
  Later: 'later',
  New: 'new',
  Shortlist: 'shortlist',
  Deleted: 'deleted',
} as const
export type DocumentLocation = (typeof DocumentLocation)[keyof typeof DocumentLocation]

/** The two tabs of the feed. A feed document is seen once it has `firstOpenedAt`. */
export const FeedDocumentLocation = {
  New: 'unseen',
  Seen: 'seen',
} as const
export type FeedDocumentLocation = (typeof FeedDocumentLocation)[keyof typeof FeedDocumentLocation]

export const SplitByKey = {
  DocumentLocation: 'triage_status',
  Seen: 'seen',
} as const
export type SplitByKey = (typeof SplitByKey)[keyof typeof SplitByKey]

export const ReadingStatus = {
  Archived: 'archived',
  Reading: 'reading',
  Unread: 'unread',
} as const
export type ReadingStatus = (typeof ReadingStatus)[keyof typeof ReadingStatus]

/** The server's progress in parsing a document's content. */
export const ContentParsingStatus = {
  Failed: 'fail',
  Pending: 'pending',
  ServerTaskNotStartedYet: 'task_not_started',
  Success: 'success',
} as const
export type ContentParsingStatus = (typeof ContentParsingStatus)[keyof typeof ContentParsingStatus]

/** The app's own progress in fetching that content. */
export const ContentRequestLoadingStatus = {
  Failed: 'failed',
  Loaded: 'loaded',
  Loading: 'loading',
  Unloaded: 'unloaded',
} as const
export type ContentRequestLoadingStatus =
  (typeof ContentRequestLoadingStatus)[keyof typeof ContentRequestLoadingStatus]

/** The form of a highlight's stored position: in a single page, or naming a content chunk. */
export enum LocationSchemaVersion {
  Base = 1,
  Chunked = 2,
}

export const SortKey = {
  Author: 'author',
  Category: 'category',
  LastOpenedAt: 'lastOpenedAt',
  LastStatusUpdate: 'last_status_update',
  Published: 'published_date',
  SavedAt: 'saved_at',
  WordCount: 'word_count',
  ReadingProgress: 'reading_progress',
  Title: 'title',
  UpdatedAt: 'updated',
  Random: 'random',
} as const
export type SortKey = (typeof SortKey)[keyof typeof SortKey]

export const SortOrder = {
  Desc: 'desc',
  Asc: 'asc',
} as const
export type SortOrder = (typeof SortOrder)[keyof typeof SortOrder]

export const JobStatus = {
  Queued: 'queued',
  Started: 'started',
  Success: 'success',
  Failure: 'failure',
} as const
export type JobStatus = (typeof JobStatus)[keyof typeof JobStatus]

export const JobType = {
  ParseNewDocument: 'parse-new-document',
  RssImport: 'rss-import',
  MigrateTwitterThreads: 'migrate-twitter-threads',
  GenerateFirstDailyDigest: 'generate-first-daily-digest',
  GenerateEmailForAppInstall: 'generate-email-for-app-install',
  SetUpNewSpace: 'set-up-new-space',
  FullPocketImport: 'full-pocket-import',
  SummarizeDocument: 'summarize-document',
  UpdateEmailSubscriptionStatus: 'toggle-email-subscription-status',
  UpdateBundle: 'update-bundle',
  UpdateImportEmailAddress: 'update-import-email-address',
  ToggleOriginalEmailViewStatus: 'toggle-original-email-view-status',
  EnhanceYouTubeTranscript: 'enhance-youtube-transcript',
  ReparsePdfDocument: 'reparse-pdf-document',
  ReparseParsedDocument: 'reparse-parsed-document',
} as const
export type JobType = (typeof JobType)[keyof typeof JobType]

/** How far the first load of the library has come. */
export enum PersistentStateLoadingState {
  HasNotStarted = 0,
  DownloadingDocuments = 1,
  AddingDocumentsToDatabase = 2,
  Done = 3,
  Failed = 4,
}

export const TextDirection = {
  LeftToRight: 'ltr',
  RightToLeft: 'rtl',
} as const
export type TextDirection = (typeof TextDirection)[keyof typeof TextDirection]

export enum PDFRotation {
  R_0 = 0,
  R_90 = 90,
  R_180 = 180,
  R_270 = 270,
}

export const YouTubeEnhancedTranscriptStatus = {
  Pending: 'pending',
  NeedsToDownload: 'needs-to-download',
  Done: 'done',
} as const
export type YouTubeEnhancedTranscriptStatus =
  (typeof YouTubeEnhancedTranscriptStatus)[keyof typeof YouTubeEnhancedTranscriptStatus]

/** The error reasons of the embedded video player that the video view recognises. */
export const KNOWN_ERROR_REASONS = [
  'invalid_parameter',
  'HTML5_error',
  'video_not_found',
  'embed_not_allowed',
] as const
