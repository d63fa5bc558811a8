/*
 * Derives the texts and numbers that screens show from a document's raw fields. Title and language
 * go through one lookup that puts the user's override first. The reading position builds on the
 * reading time, which in turn rounds to whole minutes, so a change to the rounding or the speed
 * shows in both. Missing documents and fields mostly lead to an empty text, a zero or a fallback.
 */
import { Category, DocumentLocation } from '#/foundations/documents/documentEnums'
import {
  isDocumentWithLanguage,
  isDocumentWithTitle,
  isDocumentWithUrl,
  isDocumentWithWordCount,
  isYouTubeUrl,
} from '#/foundations/documents/documentPredicates'
import type { Document, DocumentOverrides } from '#/foundations/documents/documentTypes'
import { capitalizeFirstLetter, pluralize } from '#/foundations/text/text'

/** How screens read and name what a document holds. */

type MaybeDocument = Partial<Document> | null | undefined

/**
 * The default speed: 16,165 words take exactly 61 minutes.
 */
export const WORDS_PER_MINUTE = 265

/** The user's correction before the server's value; empty when there is neither. */
export function getDocumentOverrideOrReal<K extends keyof DocumentOverrides>(
  document: MaybeDocument,
  key: K,
): Exclude<DocumentOverrides[K], undefined> | '' {
  const override = document?.overrides?.[key]
  // Compares with `undefined` instead of testing for truth, so that a title the user has emptied
  // stays empty and the server's doesn't come back.
  if (override !== undefined) {
    return override as Exclude<DocumentOverrides[K], undefined>
  }
  return ((document?.[key] as DocumentOverrides[K]) || '') as
    | Exclude<DocumentOverrides[K], undefined>
    | ''
}

/**
 * Tells three cases apart: `undefined` without a document, "Unknown" for a kind that carries no
 * language, and an empty text when the kind has one but none is set.
 */
export function getDocumentLanguage(
  document: Pick<Document, 'category' | 'language' | 'overrides'> | null | undefined,
): string | undefined {
  if (!document) {
    return undefined
  }
  return isDocumentWithLanguage(document)
    ? getDocumentOverrideOrReal(document, 'language')
    : 'Unknown'
}

/** The inbox is stored as "new". */
export function getUIFriendlyNameForDocumentLocation(
  location: DocumentLocation,
  shouldCapitalize = true,
): string {
  const name = location === DocumentLocation.New ? 'inbox' : location
  return shouldCapitalize ? capitalizeFirstLetter(name) : name
}

/** How messages name a document. */
export function getDocumentDisplayTitle(
  document: Pick<Document, 'category' | 'title' | 'overrides'> | null | undefined,
  fallback?: string | null,
): string {
  // Highlights and notes are named by their kind, even when they hold a title.
  switch (document?.category) {
    case Category.Highlight:
      return 'Highlight'
    case Category.Note:
      return 'Note'
  }
  const title: string | null =
    document && isDocumentWithTitle(document) ? getDocumentOverrideOrReal(document, 'title') : null
  // Only null moves on to the fallback. A document whose title is missing gives an empty text from
  // the lookup, and that is returned as it is.
  return title ?? fallback ?? 'document'
}

/** Whole percent, rounded down. As it is computed, 0.29 * 100 lies below 29. */
export const toPercent = (depth: number): number =>
  Math.trunc(Number((depth * 100).toPrecision(12)))

export const getDocumentReadingProgress = (document: MaybeDocument): number =>
  toPercent(document?.readingPosition?.scrollDepth ?? 0)

/** "50% (2 mins left)". */
export function getReadingPositionInfo(
  document: Pick<Document, 'category' | 'readingPosition' | 'word_count'>,
  percent?: number,
): string {
  // A given `percent` takes precedence over the stored position, and may lie above 100: 110
  // becomes a depth of 1.1 and shows as "110%".
  const depth = percent === undefined ? (document.readingPosition?.scrollDepth ?? 0) : percent / 100
  const text = `${toPercent(depth)}%`
  // With nothing left to read or no word count to go by, the percentage stands alone.
  if (depth >= 1 || !isDocumentWithWordCount(document) || !document.word_count) {
    return text
  }
  // 1000 words at 29% leave 710, or 2.7 minutes, shown as "3 mins left". The product is often a
  // fraction, so `false` keeps the word count out of the text.
  return `${text} (${getReadingTimeDisplay(document.word_count * (1 - depth), false)} left)`
}

/** In whole minutes; any text takes at least one. */
export const getTimeToRead = (words: number, wordsPerMinute = WORDS_PER_MINUTE): number =>
  Math.max(Math.ceil(words / wordsPerMinute), 1)

/** "1 hr 1 min (16,165 words)". */
export function getReadingTimeDisplay(
  words: number | null | undefined,
  withWordCount = true,
  wordsPerMinute = WORDS_PER_MINUTE,
): string {
  // Has to come before the rounding, which would turn zero words into one minute.
  if (!words) {
    return ''
  }
  const count = (amount: number, unit: string) => `${amount} ${pluralize(unit, amount)}`
  const minutes = getTimeToRead(words, wordsPerMinute)
  const hours = Math.trunc(minutes / 60)
  // 32,065 words make 121 minutes, hence "2 hrs 1 min". Minutes stay even when they are zero: 60
  // gives "1 hr 0 mins".
  const time = hours ? `${count(hours, 'hr')} ${count(minutes % 60, 'min')}` : count(minutes, 'min')
  return withWordCount
    ? `${time} (${formatNumbersWithCommas(words)} ${pluralize('word', words)})`
    : time
}

/**
 * Puts a comma wherever a multiple of three digits follows up to the end of the number. `\B` bars
 * the very start, so 266 doesn't become ",266".
 */
export const formatNumbersWithCommas = (number: number): string =>
  String(number).replace(/\B(?=(\d{3})+(?!\d))/g, ',')

/** Names a document's source. An empty name counts. */
export const getNameOrDomain = ({
  rssSourceName,
  originUrl,
  siteName,
}: {
  rssSourceName?: string | null
  originUrl?: string | null
  siteName?: string | null
}): string | undefined => rssSourceName ?? originUrl ?? siteName ?? undefined

/** Only videos have one. */
export const getListeningTimeInSeconds = (document: Document): number | undefined => {
  // A document saved under another category still counts when its address is a YouTube one. The
  // check for an empty `url` comes first, as the last call needs a text.
  const isVideo =
    document.category === Category.Video ||
    (isDocumentWithUrl(document) && Boolean(document.url) && isYouTubeUrl(document.url!))
  return isVideo ? document.listening_time_seconds : undefined
}
