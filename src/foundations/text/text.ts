import Fuse, { type IFuseOptions } from 'fuse.js'
import { makeLogger } from '#/foundations/logger'
import { joinLastNasal, writeAsTyped } from '#/foundations/text/lookalikes'

const logger = makeLogger('text')

export const capitalizeFirstLetter = (text: string): string =>
  text.charAt(0).toUpperCase() + text.slice(1)

/** The English plural unless there is exactly one. */
export const pluralize = (word: string, count?: number): string => (count === 1 ? word : `${word}s`)

const spellAlike = (text: string | undefined): string | undefined =>
  text === undefined ? undefined : writeAsTyped(text).toLowerCase()

/**
 * In any case, with any apostrophe, and with or without accents. Phones put a blank behind a word that they have
 * suggested.
 */
export function holdsTyped(text: string | undefined, typed: string): boolean {
  const spelling = spellAlike(typed)!.trimEnd()
  const held = spellAlike(text)
  return [spelling, joinLastNasal(spelling)].some((it) => held?.includes(it))
}

/** Separators that are a piece of their own: comma-like marks, ideographs and the em dash. */
const SEPARATOR_PIECES = new RegExp(
  `([${[
    '\\u00B7\\u02BB\\u02BD\\u0312-\\u0315\\u0326\\u055D\\u060C\\u07F8\\u1363\\u1802\\u1808\\u201A',
    '\\u2E32\\u2E34\\u2E41\\u2E49\\u3001\\uA4FE\\uA60D\\uA6F5\\uFE10\\uFE11\\uFE50\\uFE51\\uFF0C',
    '\\uFF1B\\uFF64\\u{1144D}\\u{1DA87}\\u4E00-\\u9FCC\\u2014',
  ].join('')}])| `,
  'u',
)

/** The words of a text, for initials, abbreviations and word counts. */
export function getWords(text: string, languageCode?: string | null): string[] {
  const trimmed = text.trim()
  return segmentIntoWords(trimmed, languageCode) ?? splitIntoWords(trimmed)
}

function segmentIntoWords(text: string, languageCode?: string | null): string[] | undefined {
  // Some phone engines come without a segmenter.
  if (typeof Intl === 'undefined' || !Intl.Segmenter) {
    return undefined
  }
  const language = languageCode && languageCode !== 'unknown' ? languageCode : undefined
  if (language && !isLanguageCode(language)) {
    logger.warn("languageCode given isn't valid, falling back to regex")
    return undefined
  }
  try {
    const segments = new Intl.Segmenter(language, { granularity: 'word' }).segment(text)
    const words = [...segments].filter(({ isWordLike }) => isWordLike)
    return words.length > 0 ? words.map(({ segment }) => segment) : undefined
  } catch (error) {
    logger.warn('Intl.Segmenter threw an error;', { error: String(error) })
    return undefined
  }
}

function isLanguageCode(code: string): boolean {
  try {
    return Intl.getCanonicalLocales(code).length > 0
  } catch {
    return false
  }
}

const splitIntoWords = (text: string): string[] =>
  text.split(SEPARATOR_PIECES).filter((piece) => piece?.trim())

const MAX_PATTERN_LENGTH = 32

/** The items of a short list that match a typed text, best first. */
export function FuseSearch<T>(
  items: T[],
  pattern: string | null | undefined,
  keys: string[] = [],
  options: IFuseOptions<T> = {},
): T[] {
  if (!pattern) {
    return items
  }
  const fuse = new Fuse(items, {
    threshold: 0.2,
    location: 0,
    distance: 500,
    minMatchCharLength: 1,
    shouldSort: true,
    keys,
    ...options,
  })
  return fuse.search(pattern.slice(0, MAX_PATTERN_LENGTH)).map(({ item }) => item)
}
