/*
 * Joins each document's stored fields from the local database with its transient data from the
 * global state, and derives what screens show from the result. Most of the hooks go through
 * `usePartialDocument`, which follows only the fields asked for, while `useDocument` follows the
 * whole record. Results are memoized so that their identity changes only with their parts, which
 * the hooks built on top rely on. A missing document can be polled for, and missing text is
 * requested; neither answer is awaited, since it shows up through the same subscriptions.
 */
import { useEffect, useMemo } from 'react'
import { type QueryInfo, useFindOne, useFindOnePartial } from '#/database/live/hooks'
import { Category, PDFRotation } from '#/foundations/documents/documentEnums'
import { isArticle, isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type {
  Document,
  DocumentTag,
  DocumentTags,
  DocumentWithTransientData,
  TransientDocumentData,
  WordBoundary,
} from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { foregroundGate } from '#/foundations/portalGate'
import { SidebarContentType } from '#/foundations/screenEnums'
import type { RssFeed } from '#/foundations/stateTypes'
import { getDomainFromUrl } from '#/foundations/text/urls'
import {
  getCurrentTTSLanguageForDoc,
  getTTSWordBoundariesForVoice,
  getVoiceForDocument,
} from '#/store/listeningCalls'
import { fetchRelatedRSS } from '#/store/lists/relatedFeeds'
import { globalState } from '#/store/state/globalState'
import { useGlobalStateWithFallback } from '#/store/state/useGlobalStateWithFallback'
import { fetchDocumentContent } from '#/store/syncingCalls'

/** How screens read documents: stored fields joined with what is held in memory. */

type DocumentId = string | null | undefined

export type DocumentKey = keyof DocumentWithTransientData

/**
 * The document and, beside it, the state of its query. `data` in the second part is that same
 * document, joined with its transient data if that was asked for.
 */
export type DocumentResult<D> = [D | null, QueryInfo<D | null>]

export interface DocumentHookOptions {
  /** Ask the server at once for a document that the device does not have. */
  shouldPollStateIfMissing?: boolean
}

interface PartialDocumentHookOptions extends DocumentHookOptions {
  /**
   * Left out, it follows the id: without an id there is no query.
   */
  isEnabled?: boolean
}

/** The fields held of the document that is being read or played. */
export const currentlyReadingDocumentKeys = [
  'author',
  'parent',
  'category',
  'currentScrollPosition',
  'favicon_url',
  'id',
  'image_url',
  'language',
  'overrides',
  'parsed_doc_id',
  'published_date',
  'readingPosition',
  'site_name',
  'source_specific_data',
  'title',
  'triage_status',
  'url',
  'word_count',
  'isPaginatedMode',
  'notes',
  'ttsPosition',
  'summary',
  'generated_summary',
] as const satisfies DocumentKey[]

/**
 * Shared by all documents without transient data, so that they get the same object at every
 * drawing.
 */
const INITIAL_TRANSIENT_DATA = createInitialTransientDocumentData()

/**
 * When the data is not needed the selector gives undefined whatever the state holds, so changes to
 * the transient data cause no new drawing.
 */
function useTransientData(docId: DocumentId, isNeeded = true): TransientDocumentData {
  return useGlobalStateWithFallback(INITIAL_TRANSIENT_DATA, ({ transientDocumentsData }) =>
    docId && isNeeded ? transientDocumentsData[docId] : undefined,
  )
}

function usePollStateIfMissing(
  shouldPollStateIfMissing: boolean | undefined,
  isFetching: boolean,
  isFound: boolean,
): void {
  // Waits until the local query has ended, because a document that is still loading looks just
  // like a missing one.
  useEffect(() => {
    if (shouldPollStateIfMissing && !isFetching && !isFound) {
      void foregroundGate.methods.pollLatestState(1)
    }
  }, [shouldPollStateIfMissing, isFetching, isFound])
}

/**
 * Some fields of a document. Its user is drawn again only when one of them changes; the keys may be a
 * new list every time.
 */
export function usePartialDocument<Key extends DocumentKey>(
  docId: DocumentId,
  keys: readonly Key[],
  { isEnabled = Boolean(docId), shouldPollStateIfMissing }: PartialDocumentHookOptions = {},
): DocumentResult<Pick<DocumentWithTransientData, Key>> {
  // `transientData` is not a field of the stored record. Asking for it makes this hook follow the
  // global state too, and the two are joined below.
  const hasTransientData = (keys as readonly DocumentKey[]).includes('transientData')
  const [record, info] = useFindOnePartial<'documents', keyof Document>('documents', docId, {
    isEnabled,
    keysToPick: keys as readonly (keyof Document)[],
  })
  const transientData = useTransientData(docId, hasTransientData)
  // Without an id there is no document to miss, so polling is switched off.
  usePollStateIfMissing(docId ? shouldPollStateIfMissing : false, info.isFetching, record !== null)

  return useMemo(() => {
    const document = (record && hasTransientData ? { ...record, transientData } : record) as Pick<
      DocumentWithTransientData,
      Key
    > | null
    return [document, { ...info, data: document }]
  }, [record, info, transientData, hasTransientData])
}

/** `usePartialDocument`, where a saved item is expected. */
export const usePartialFirstClassDocument = usePartialDocument

/** `usePartialDocument`, where a highlight is expected. */
export const usePartialHighlight = usePartialDocument

/**
 * Follows every stored field and the transient data, so its user is drawn again for any change,
 * such as a new reading position. `usePartialDocument` avoids that where a few fields are enough.
 */
export function useDocument(
  docId: DocumentId,
  { shouldPollStateIfMissing }: DocumentHookOptions = {},
): DocumentResult<DocumentWithTransientData> {
  const [record, info] = useFindOne('documents', docId, { isEnabled: Boolean(docId) })
  const transientData = useTransientData(docId)
  usePollStateIfMissing(docId ? shouldPollStateIfMissing : false, info.isFetching, Boolean(record))

  return useMemo(() => {
    const document = record && { ...record, transientData }
    return [document, { ...info, data: document }]
  }, [record, info, transientData])
}

/** The text to read. What is missing is asked for. */
export function useDocumentContentFromState(docId: DocumentId): {
  content: string | null | undefined
  isFetching: boolean
} {
  const [document, { isFetching }] = usePartialDocument(
    docId,
    ['category', 'html', 'content', 'url', 'parsed_doc_id', 'transientData'],
    { shouldPollStateIfMissing: true },
  )
  // A highlight has its text in its own record; for other documents it is held in memory only once
  // it has been fetched.
  const content =
    document?.category === Category.Highlight ? document.html : document?.transientData.content
  const isFound = document !== null
  const parsedDocId = document && isFirstClassDocument(document) ? document.parsed_doc_id : null
  const articleDomain = document && isArticle(document) ? getDomainFromUrl(document.url ?? '') : ''

  // biome-ignore lint/correctness/useExhaustiveDependencies(parsedDocId): a text that was parsed anew is another
  useEffect(() => {
    // Nothing is requested before the record is found, since only then is it known whether the
    // text is there. An empty text counts as missing.
    if (!docId || !isFound || content) {
      return
    }
    void fetchDocumentContent([docId])
    // The domain is empty for whatever is not an article, and then no feeds are looked for.
    if (articleDomain) {
      void fetchRelatedRSS([articleDomain])
    }
  }, [docId, isFound, parsedDocId, articleDomain, content])

  // `isFetching` is about the record, not the text. Null content means that there is no record so
  // far; undefined content with `isFetching` false means that the record is there and its text is
  // not.
  return useMemo(
    () => (isFound ? { content, isFetching: false } : { content: null, isFetching }),
    [isFound, content, isFetching],
  )
}

/** The document that is read aloud, else the one that is being read. */
export function useCurrentlyReadingOrPlayingDocument() {
  const playingDocId = globalState(({ tts }) => tts?.playingDocId)
  const readingDocId = globalState(({ persistent }) => persistent.currentlyReadingId)
  const [playingDocument] = usePartialFirstClassDocument(playingDocId, currentlyReadingDocumentKeys)
  // Read even while another document plays, because hooks have to run in the same order at each
  // drawing. It also fills in when the playing document is not found.
  const [readingDocument] = usePartialFirstClassDocument(readingDocId, currentlyReadingDocumentKeys)
  return playingDocument ?? readingDocument
}

export function useFocusedDocumentId(): string | null {
  return globalState(({ focusedDocumentId }) => focusedDocumentId)
}

export function useFocusedPartialDocument<Key extends DocumentKey>(
  keys: readonly Key[],
): DocumentResult<Pick<DocumentWithTransientData, Key>> {
  return usePartialDocument(useFocusedDocumentId(), keys)
}

export function useIsPDFViewAsHTML(docId: DocumentId): boolean {
  const [document] = usePartialDocument(docId, ['source_specific_data'])
  return document?.source_specific_data?.pdf?.viewAsHtml ?? false
}

export function useIsEmailOriginalView(docId: DocumentId): boolean {
  const [document] = usePartialDocument(docId, ['source_specific_data'])
  return document?.source_specific_data?.email?.originalEmailView ?? false
}

/**
 * Takes a document that was already read, not an id. Undefined means that no choice is stored,
 * which the caller can tell from false.
 */
export function useAreEpubOriginalStylesEnabled(
  document: Pick<Document, 'source_specific_data'> | null | undefined,
): boolean | undefined {
  return document?.source_specific_data?.epub?.originalStylesEnabled
}

export interface PdfSettings {
  sidebarContentType: SidebarContentType
  zoom: number
  rotation: PDFRotation
  [key: string]: unknown
}

/**
 * Keeps stored settings that are not known here and fills in the three that have to exist. The
 * defaults come after the spread, so a stored undefined cannot displace them. With `{ zoom: 0,
 * other: 1 }` stored, zoom stays 0, because `??` replaces only null and undefined, and rotation
 * becomes `R_0`.
 */
export function usePersistentPdfSettings(docId: DocumentId): PdfSettings {
  const [document] = usePartialDocument(docId, ['source_specific_data'])
  return useMemo(() => {
    const stored = document?.source_specific_data?.pdf as Partial<PdfSettings> | undefined
    return {
      ...stored,
      sidebarContentType: stored?.sidebarContentType ?? SidebarContentType.Thumbnails,
      zoom: stored?.zoom ?? 1,
      rotation: stored?.rotation ?? PDFRotation.R_0,
    }
  }, [document])
}

export function useDocumentTagsAsObject(
  docId: DocumentId,
): [DocumentTags, QueryInfo<DocumentTags>] {
  const [, info] = usePartialDocument(docId, ['tags'])
  return useMemo(() => {
    // No tags and no document both give an empty object. It is made inside the memo, so it stays
    // the same until `info` changes.
    const tags = info.data?.tags ?? {}
    return [tags, { ...info, data: tags }]
  }, [info])
}

export function useDocumentTagsAsArray(
  docId: DocumentId,
): [DocumentTag[], QueryInfo<DocumentTag[]>] {
  const [tagsById, info] = useDocumentTagsAsObject(docId)
  return useMemo(() => {
    const tags = Object.values(tagsById)
    return [tags, { ...info, data: tags }]
  }, [tagsById, info])
}

export function useCurrentTTSLanguageForDoc(docId: DocumentId): string {
  const [document] = useFindOne('documents', docId)
  return getCurrentTTSLanguageForDoc(document)
}

export function useCurrentTTSVoiceForDoc(docId: DocumentId): string {
  const [document] = useFindOne('documents', docId)
  // The voice also hangs on the person's choices, which are read inside.
  globalState(({ persistent }) => persistent.settings.tts_v2)
  return getVoiceForDocument(document)
}

/** By chunk id. */
export function useTTSWordBoundariesForVoice(
  docId: DocumentId,
): Record<string, WordBoundary[]> | undefined {
  // Selects just the speech data, so that other transient changes, such as text arriving, do not
  // count.
  const ttsData = globalState(({ transientDocumentsData }) =>
    docId ? transientDocumentsData[docId]?.tts : undefined,
  )
  const voice = useCurrentTTSVoiceForDoc(docId)
  return getTTSWordBoundariesForVoice(ttsData, voice)
}

type DocumentOfFeed = Pick<Document, 'source_specific_data'> | null | undefined

/**
 * The document holds only the feed's id. The result is undefined if it has none, or if the feed is
 * not in the persistent state.
 */
function useFeedOfDocument(document: DocumentOfFeed): RssFeed | undefined {
  const feedId = document?.source_specific_data?.rss_feed
  return globalState(({ persistent }) => (feedId ? persistent.rssFeeds?.[feedId] : undefined))
}

export function useRssSourceNameForDoc(document: DocumentOfFeed): string | undefined {
  return useFeedOfDocument(document)?.name
}

/** `useRssSourceNameForDoc` for a document read in part. */
export const useRssSourceNameFromPartialDoc = useRssSourceNameForDoc

export function useFaviconUrlFromDoc(
  document: Pick<Document, 'source_specific_data' | 'favicon_url'> | null | undefined,
): string | null | undefined {
  // The feed's picture goes first. With `||`, an empty address falls through to the document's own
  // icon as well.
  return useFeedOfDocument(document)?.image_url || document?.favicon_url
}

/** `useFaviconUrlFromDoc` for a document read in part. */
export const useFaviconUrlFromPartialDoc = useFaviconUrlFromDoc
