/*
 * Builds a short handle for a document's author from the first source that fits: the tweet's
 * screen name, the host of an author given as a URL, or the words of the name joined together. An
 * empty result becomes a fixed fallback, so callers get more than the bare prefix.
 */
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { isDocumentWithAuthor } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { getWords } from '#/foundations/text/text'
import { isOneHttpUrl } from '#/foundations/text/urls'

const HANDLE_OF_NOBODY = 'corvalen'

/** "@" and the author as one word, for where a name would be too long. */
export function getDocumentAuthorHandle(doc: Document | null, prefix = '@'): string {
  return prefix + (getHandle(doc) || HANDLE_OF_NOBODY)
}

function getHandle(doc: Document | null): string | undefined {
  const screenName = doc?.source_specific_data?.tweet?.author_twitter_screen_name
  if (!doc || screenName) {
    return screenName
  }
  const author = getDocumentAuthorOrYou(doc)
  return isOneHttpUrl(author) ? getHandleFromUrl(author) : getHandleFromAuthorName(author)
}

export const getDocumentAuthorOrYou = (doc: Document): string =>
  isDocumentWithAuthor(doc) ? getDocumentOverrideOrReal(doc, 'author') || '' : 'You'

export const getHandleFromUrl = (url: string): string =>
  url
    .replace(/^https?:\/\//i, '')
    .replace(/^www\./i, '')
    .split('.', 1)[0]!

export const getHandleFromAuthorName = (name: string): string => getWords(name, 'unknown').join('')
