/*
 * Computes the flat values that lists sort and filter by, so that a query need not open the record
 * itself. Text, times and lengths each pass through a small helper that replaces missing input
 * with a fixed value, and computeIndexFields gathers the results in one object. It reads only the
 * document it is given and changes nothing in it. Apart from the random digits, the same document
 * gives the same fields.
 */
import { GUTENBERG_OFFSET, MAX_TIMESTAMP, MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import { MAX_TITLE_LENGTH, toIndexKey } from '#/filters-compiler/queryKeys'
import { WORDS_PER_MINUTE } from '#/foundations/documents/documentAccessors'
import { Category, DocumentLocation } from '#/foundations/documents/documentEnums'
import { isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import type {
  Document,
  DocumentIndexFields,
  DocumentOverrides,
} from '#/foundations/documents/documentTypes'

const STARTED_READING_DEPTH = 0.05
const SHORTLIST_TAG = 'shortlist'

/** What the user corrected counts before the server's value. */
export const getOverrideOrReal = (document: Document, key: keyof DocumentOverrides): unknown =>
  document.overrides?.[key] ?? document[key]

/**
 * Null, undefined and the empty string all become ''. Without maxLength the limit is the default
 * of toIndexKey: an author of 30 letters "A" is kept as 20 letters "a".
 */
export const getStringForSort = (value: unknown, maxLength?: number): string =>
  value ? toIndexKey(String(value), maxLength) : ''

/**
 * Only null and undefined are replaced; a time of 0 stays 0.
 */
export const getTimestampForSort = (time: number | null | undefined): number =>
  time ?? MIN_TIMESTAMP

/** Newest first when read in ascending order, which is the order that the indexes serve. */
export const getTimestampForDescSort = (time: number | null | undefined): number =>
  Math.max(MIN_TIMESTAMP, MAX_TIMESTAMP - getTimestampForSort(time))

/**
 * Both ends are included, hence the + 1: for 0 to 9, a draw of 0.95 gives 9.5 and is floored to 9.
 */
export const generateRandomInteger = (min: number, max: number): number =>
  Math.floor(min + Math.random() * (max - min + 1))

const randomDigit = () => generateRandomInteger(0, 9)

/**
 * Videos count by listening time, all else by words. With 265 words a minute, 530 words make 120
 * seconds, and a video of 125.6 seconds is stored as 126.
 */
function getLengthInSeconds(document: Document): number {
  const isVideo = document.category === Category.Video || isYouTubeUrl(document.url ?? '')
  const seconds = isVideo
    ? (document.listening_time_seconds ?? 0)
    : ((document.word_count ?? 0) / WORDS_PER_MINUTE) * 60
  return Math.max(0, Math.round(seconds))
}

/** Values that SQLite can sort and filter by without looking into the record. */
export function computeIndexFields(document: Document): DocumentIndexFields {
  const { children, firstOpenedAt, triage_status: location } = document
  const childrenCount = Array.isArray(children) ? children.length : 0
  const scrollDepth = document.readingPosition?.scrollDepth ?? 0
  // A document without this time gets the minimum, so it never lacks a value to compare with.
  const seenStatusUpdatedAt = getTimestampForSort(document.lastSeenStatusUpdateAt)

  // The digits are drawn anew on each call, so they change whenever the fields are computed again.
  // A missing parsed_doc_id becomes the largest safe integer and sorts last in ascending order.
  // Depths of 0.05 and 0.051 are both stored as 5, yet only the second counts as started, because
  // that test uses the unrounded depth.
  return {
    author: getStringForSort(getOverrideOrReal(document, 'author')),
    category: getStringForSort(getOverrideOrReal(document, 'category')),
    childrenCount,
    firstOpenedAtExists: Boolean(firstOpenedAt),
    hasHighlights: childrenCount > 0,
    hasShortlistTag: Object.hasOwn(document.tags ?? {}, SHORTLIST_TAG),
    isNewOrLater: location === DocumentLocation.New || location === DocumentLocation.Later,
    last_status_update: getTimestampForSort(document.last_status_update),
    last_status_update_desc: getTimestampForDescSort(document.last_status_update),
    lastOpenedAt: getTimestampForSort(document.lastOpenedAt),
    length_in_seconds: getLengthInSeconds(document),
    parsed_doc_id: document.parsed_doc_id
      ? Number(document.parsed_doc_id)
      : Number.MAX_SAFE_INTEGER,
    published_date: Math.max(0, (document.published_date ?? 0) + GUTENBERG_OFFSET),
    randomNumber1: randomDigit(),
    randomNumber2: randomDigit(),
    randomNumber3: randomDigit(),
    randomNumber4: randomDigit(),
    readingPosition_scrollDepth: Math.round(scrollDepth * 100),
    saved_at: getTimestampForSort(document.saved_at),
    saved_at_desc: getTimestampForDescSort(document.saved_at),
    savedCount: Array.isArray(document.saved_at_history) ? document.saved_at_history.length : 1,
    // A document stays in the half of the list where it stood when the list was opened.
    showInUnseenAfter: firstOpenedAt ? seenStatusUpdatedAt : MAX_TIMESTAMP,
    showInSeenAfter: firstOpenedAt ? MAX_TIMESTAMP : seenStatusUpdatedAt,
    startedReading: scrollDepth > STARTED_READING_DEPTH,
    title: getStringForSort(getOverrideOrReal(document, 'title'), MAX_TITLE_LENGTH),
    triage_status_exists: Boolean(location),
    triage_status_is_feed: location === DocumentLocation.Feed,
  }
}
