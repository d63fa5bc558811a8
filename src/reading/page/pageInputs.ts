/*
 * Turns a document and the global state into the values that the reading page is given: the
 * options for cleaning its content, the fields of its header, and two switches for highlights. The
 * hooks that return records give null while there is no usable document, and otherwise hand out
 * the same object until one of their inputs changes. That stable identity matters to whoever
 * compares the records by reference.
 */
import { useMemo } from 'react'
import { getIsAutoHighlightingEnabled } from '#/documents/stateGetters'
import {
  getDocumentLanguage,
  getDocumentOverrideOrReal,
  getNameOrDomain,
  getReadingTimeDisplay,
} from '#/foundations/documents/documentAccessors'
import { isChunkedDocument } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'
import { formatPublishedDate } from '#/foundations/text/dates'
import { getDomainToShow } from '#/foundations/text/getDomainToShow'
import type { DocForHtml, SanitizationOptions } from '#/reading-page/pageInputs'
import {
  useFaviconUrlFromPartialDoc,
  useIsEmailOriginalView,
  usePartialDocument,
  useRssSourceNameFromPartialDoc,
} from '#/store/documentHooks'
import { globalState } from '#/store/state/globalState'

/** What the reading page is told of the open document. */

export const useIsEnhancedTranscript = (
  doc: Pick<Document, 'source_specific_data'> | null,
): boolean => Boolean(doc?.source_specific_data?.video?.show_enhanced_youtube_transcript)

/** A new record makes the page clean and draw its content again. */
export function useSanitizationOptions(doc: Document | null): SanitizationOptions | null {
  const category = doc?.category
  const isOriginalEmailView = useIsEmailOriginalView(doc?.id)
  const showEnhancedYouTubeTranscript = useIsEnhancedTranscript(doc)
  // Built from three plain values, not from the whole document, so a newer document record with
  // the same category keeps the old object. Without the memo every render would make a new one and
  // so set off the redrawing.
  return useMemo(
    () => (category ? { category, isOriginalEmailView, showEnhancedYouTubeTranscript } : null),
    [category, isOriginalEmailView, showEnhancedYouTubeTranscript],
  )
}

export function useDocForHtml(doc: Document | null): DocForHtml | null {
  const faviconUrl = useFaviconUrlFromPartialDoc(doc)
  const rssSourceName = useRssSourceNameFromPartialDoc(doc)
  // Here the whole document is an input, so any new document record gives a new result, even if
  // the fields read below are equal.
  return useMemo(
    () => (doc?.id ? getDocForHtml(doc, faviconUrl, rssSourceName) : null),
    [doc, faviconUrl, rssSourceName],
  )
}

/**
 * A plain function, since it runs inside a memo where hooks can't be called; the two values that
 * come from hooks are therefore passed in.
 */
function getDocForHtml(
  doc: Document,
  faviconUrl: string | null | undefined,
  rssSourceName: string | undefined,
): DocForHtml {
  // A word count of 0 is treated like a missing one: the reading time is left undefined.
  const { id, triage_status, category, word_count: wordCount } = doc
  const { summary, generatedSummary } = getSummaries(doc)
  return {
    id,
    triage_status,
    category,
    author: getDocumentOverrideOrReal(doc, 'author') || '',
    title: getDocumentOverrideOrReal(doc, 'title') || '',
    image: getDocumentOverrideOrReal(doc, 'image_url') || '',
    // Only without one does the header draw the icon of its kind.
    faviconUrl: faviconUrl || undefined,
    isAISummary: generatedSummary !== undefined,
    summary,
    languageCode: getDocumentLanguage(doc),
    nameOrDomain:
      getNameOrDomain({
        rssSourceName,
        siteName: doc.site_name,
        originUrl: doc.url ? getDomainToShow(doc.url) : undefined,
      }) ?? '',
    publishedDateFormatted: doc.published_date
      ? formatPublishedDate(doc.published_date)
      : 'Unknown',
    timeToRead: wordCount ? getReadingTimeDisplay(wordCount, false) : undefined,
  }
}

/** In longer texts, drawing all highlights at once would hold up the page. */
const WORDS_OF_LONG_DOCUMENT = 1000

export function useShouldProgressivelyRenderHighlights(docId: string | undefined): boolean {
  const [doc] = usePartialDocument(docId, ['category', 'word_count', 'source_specific_data'])
  // A missing word count counts as 0. So 999 words give false and 1000 give true, but a chunked
  // document gives false at any length, as does one that isn't there.
  return doc !== null && !isChunkedDocument(doc) && (doc.word_count ?? 0) >= WORDS_OF_LONG_DOCUMENT
}

export const useIsAutoHighlightingEnabled = (): boolean =>
  globalState((state) => getIsAutoHighlightingEnabled(state))
