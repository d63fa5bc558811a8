/*
 * Turns a document, its feed and the list's sort rule into the plain values that a row draws.
 * getRowData gathers them in one pass: the smaller functions choose the date, the source name and
 * the time text, and fallbacks stand in for what a document lacks. The reading depth is worked out
 * once there, since both the time text and the row itself need it.
 */
import {
  getDocumentOverrideOrReal,
  getListeningTimeInSeconds,
  getReadingTimeDisplay,
} from '#/foundations/documents/documentAccessors'
import { Category, SortKey } from '#/foundations/documents/documentEnums'
import { isDocumentWithThirdPartyUrl } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'
import type { RssFeed, SortRule } from '#/foundations/stateTypes'
import {
  datestampStringToTimestamp,
  getTimeFromSeconds,
  parseIntIfString,
} from '#/foundations/text/dates'
import { getDomainToShow } from '#/foundations/text/getDomainToShow'

/** What a row shows of its document. */

type ListedDocument = Document & { updatedAt?: number }

/** The date that the list is sorted by, else when the document was saved; in milliseconds. */
export function getDateToShow(
  document: ListedDocument,
  sortRule: Pick<SortRule, 'key'> | undefined,
): number | undefined {
  if (!sortRule) {
    return undefined
  }
  const date = parseIntIfString(
    datestampStringToTimestamp(getDateOfSortKey(document, sortRule.key)),
  )
  // A date of 0 or NaN becomes undefined too, so the row has either a real timestamp or none.
  return date || undefined
}

function getDateOfSortKey(
  document: ListedDocument,
  key: SortKey,
): number | string | null | undefined {
  switch (key) {
    case SortKey.Published:
      return document.published_date
    case SortKey.LastOpenedAt:
      return document.lastOpenedAt
    case SortKey.LastStatusUpdate:
      return document.last_status_update
    case SortKey.UpdatedAt:
      return document.updatedAt
    // Any other sort key, such as one that isn't a date, falls back to the saving date.
    default:
      return document.saved_at
  }
}

const CATEGORY_SOURCE_NAMES: Partial<Record<Category, string>> = {
  [Category.Email]: 'Email',
  [Category.EPUB]: 'Book',
  [Category.PDF]: 'Pdf',
}

/** Where the document came from. */
export function getSourceName(
  document: Pick<Document, 'category' | 'url' | 'site_name'>,
  feed: Pick<RssFeed, 'name'> | undefined,
): string {
  // The category goes first: an email shows "Email" even when a feed is passed with it.
  const ofCategory = CATEGORY_SOURCE_NAMES[document.category]
  if (ofCategory) {
    return ofCategory
  }
  // Only a missing name goes on to the next step; an empty feed name is returned as it is.
  if (feed?.name !== undefined) {
    return feed.name
  }
  return isDocumentWithThirdPartyUrl(document) && document.url
    ? getDomainToShow(document.url)
    : (document.site_name ?? '')
}

/** "10 mins", "6 mins left", for a video its length; empty when nothing is known. */
export function getTimeText({
  wordCount,
  readingDepth,
  listeningTimeInSeconds,
}: {
  wordCount?: number
  /** 0 to 1. */
  readingDepth: number
  listeningTimeInSeconds?: number
}): string {
  if (wordCount) {
    // At a depth of 0.25, 1000 words count as 750 and "left" is added. At exactly 0 or 1 the time
    // for the whole text is shown, so a finished document doesn't read as nothing left.
    return readingDepth > 0 && readingDepth < 1
      ? `${getReadingTimeDisplay(wordCount * (1 - readingDepth), false)} left`
      : getReadingTimeDisplay(wordCount, false)
  }
  // Reached with no word count or one of 0; a length of 0 also gives the empty text.
  return listeningTimeInSeconds ? getTimeFromSeconds(listeningTimeInSeconds) : ''
}

export interface DocumentRowData {
  category: Category
  isUnseen: boolean
  /**
   * Each line break becomes one blank, a CRLF pair counting as one; "No title" replaces an empty
   * result.
   */
  title: string
  tagNames: string[]
  author: string
  imageUrl: string
  summary: string
  sourceName: string
  sourceUrl?: string | null
  favicon?: string | null
  timeText: string
  dateToShow?: number
  /**
   * From the reading position, and the depth that timeText is based on; scrollDepth comes from the
   * current scroll position and doesn't affect that text.
   */
  readingDepth: number
  scrollDepth: number
}

export function getRowData(
  document: ListedDocument,
  feed: RssFeed | undefined,
  sortRule: SortRule | undefined,
): DocumentRowData {
  const readingDepth = document.readingPosition?.scrollDepth ?? 0
  return {
    category: document.category ?? Category.Article,
    isUnseen: !document.firstOpenedAt,
    tagNames: Object.values(document.tags ?? {}).map(({ name }) => name),
    title: getDocumentOverrideOrReal(document, 'title').replace(/\r\n|[\r\n]/g, ' ') || 'No title',
    author: getDocumentOverrideOrReal(document, 'author'),
    imageUrl: getDocumentOverrideOrReal(document, 'image_url'),
    summary: getSummaries(document).summary.replaceAll('\n\n', '\n'),
    sourceName: getSourceName(document, feed),
    sourceUrl: document.url,
    favicon: feed?.image_url || document.favicon_url,
    timeText: getTimeText({
      wordCount: document.word_count,
      readingDepth,
      listeningTimeInSeconds: getListeningTimeInSeconds(document),
    }),
    dateToShow: getDateToShow(document, sortRule),
    readingDepth,
    scrollDepth: document.currentScrollPosition?.scrollDepth ?? 0,
  }
}
