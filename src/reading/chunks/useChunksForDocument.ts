/*
 * Turns a stored document into the chunks that the reading page renders, either one chunk with the
 * whole content or the chapters of a book. For a book, data goes from manifest to packed chunk
 * map, from spine and map to ordered chapters, then through the start chapter and the requested
 * ids to the unpacked texts. Each step depends on the identity of what the step before gives, so
 * equal copies are replaced by the earlier object on the way; without that, chapters would be
 * loaded again and the page would get new chunks for nothing.
 */
import { useEffect, useMemo, useRef } from 'react'
import {
  documentSpineToArray,
  makeUnchunkedWebviewChunk,
  makeWebviewChunksFromDocumentChunks,
  useIsChunkingEnabledForDoc,
} from '#/documents/chunks'
import { Category } from '#/foundations/documents/documentEnums'
import { isArticle, isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import {
  type DocumentChunk,
  DocumentChunkType,
  type DocumentWithTransientData,
  type WebviewChunkSet,
} from '#/foundations/documents/documentTypes'
import type { UnpackedDocumentChunk } from '#/foundations/documents/unpackChunk'
import { makeLogger } from '#/foundations/logger'
import { getDomainFromUrl } from '#/foundations/text/urls'
import { captureMessage } from '#/platform/crashReporter'
import { type SetChunkContentState, useRequestedChunks } from '#/reading/chunks/useRequestedChunks'
import { useSameIfEqual } from '#/reading/chunks/useSameIfEqual'
import { useStartChunkIndex } from '#/reading/chunks/useStartChunkIndex'
import {
  type ChaptersStatus,
  type ChunkMap,
  useTextChunkMap,
} from '#/reading/chunks/useTextChunkMap'
import {
  DAMAGED_CHAPTER,
  useUnpackedDocumentChunks,
} from '#/reading/chunks/useUnpackedDocumentChunks'
import { usePartialDocument } from '#/store/documentHooks'
import { fetchRelatedRSS } from '#/store/lists/relatedFeeds'
import { fetchDocumentContent } from '#/store/syncingCalls'
import { pinContent } from '#/syncing/foreground/heldContents'

const logger = makeLogger('useChunksForDocument')

/**
 * These are the fields that the hook reads, and the Snapshot type is derived from them: a field
 * that is needed below has to be added here first.
 */
const SNAPSHOT_KEYS = [
  'category',
  'content',
  'currentScrollPosition',
  'html',
  'id',
  'parsed_doc_id',
  'source_specific_data',
  'transientData',
  'url',
  'word_count',
] as const

type Snapshot = Pick<DocumentWithTransientData, (typeof SNAPSHOT_KEYS)[number]>

/**
 * One shared array, so that a document with nothing to show keeps the same value from render to
 * render.
 */
const NO_CHUNKS: WebviewChunkSet['document'] = []

/**
 * What the reading page shows of a document. Of a chunked book all chapters are held packed; unpacked
 * are the one that the reader is in, its neighbours, and those that the page asks for.
 */
export function useChunksForDocument(
  docId: string | null | undefined,
  { isContentUnpackingDisabled = false } = {},
): {
  chunks: WebviewChunkSet
  setChunkContentState: SetChunkContentState
  isFetching: boolean
  chaptersStatus: ChaptersStatus
} {
  const [found, { isFetching }] = usePartialDocument(docId, SNAPSHOT_KEYS, {
    shouldPollStateIfMissing: true,
  })
  // For a moment after a change the hook still gives the document before.
  const doc = found?.id === docId ? found : null
  // What pinContent returns is the cleanup of the effect, so it runs when the id changes or the
  // page goes.
  useEffect(() => (docId ? pinContent(docId) : undefined), [docId])
  useContentRequest(doc, isContentUnpackingDisabled)

  const isChunked = useIsChunkingEnabledForDoc(doc)
  const transientData = isChunked ? doc?.transientData : undefined
  // Loading the content again brings equal copies, for which nothing has to be done anew.
  const manifest = useSameIfEqual(transientData?.manifest ?? undefined)
  const spine = useSameIfEqual(transientData?.spine ?? undefined)
  // Two books may have equal manifests. While doc is null between them, undefined passes through
  // useSameIfEqual, so the second manifest counts as a new object and its chapters are loaded, not
  // taken from the first book.
  const { chunkMap, status: chaptersStatus } = useTextChunkMap(docId, manifest)
  const orderedChunks = useOrderedChunks(docId, spine, chunkMap)

  // The id is that of the document found, not docId. With docId, a document still on its way would
  // look like one without a saved position, and its start would be fixed at chapter 0.
  const startChunkIndex = useStartChunkIndex(
    doc?.id,
    doc?.currentScrollPosition?.serializedPosition,
    orderedChunks,
  )
  const { requestedIds, setChunkContentState } = useRequestedChunks(
    docId,
    startChunkIndex,
    orderedChunks,
  )
  const styleChunks = useMemo(() => listStyleChunks(chunkMap), [chunkMap])
  // Style sheets are wanted as long as the book has them, apart from the requested ids, so giving
  // up chapters doesn't remove them.
  const wantedIds = useMemo(
    () => [...requestedIds, ...styleChunks.map(({ internal_id }) => internal_id)],
    [requestedIds, styleChunks],
  )
  const unpackedChunks = useUnpackedDocumentChunks(chunkMap, wantedIds, isContentUnpackingDisabled)

  // Compared with false on purpose: as long as the answer is another falsy value, neither chapters
  // nor the whole content are given.
  const wholeContent = isChunked === false && doc ? getWholeContent(doc) : undefined
  const wordCount = doc?.word_count
  const isUnreadable = useIsUnreadable(docId, unpackedChunks)
  // A chunked book has no whole content, so an unreadable one ends as an empty list and not as a
  // row of error messages. Chapters not yet unpacked are in the list with null as content.
  const document = useMemo(() => {
    if (orderedChunks && !isUnreadable) {
      return makeWebviewChunksFromDocumentChunks(orderedChunks, unpackedChunks) ?? NO_CHUNKS
    }
    return wholeContent ? [makeUnchunkedWebviewChunk(wordCount, wholeContent)] : NO_CHUNKS
  }, [orderedChunks, isUnreadable, unpackedChunks, wholeContent, wordCount])
  useEffect(() => {
    const loaded = document.filter(({ content }) => content !== null)
    logger.debug(`chunks ${loaded.length}/${document.length} loaded`, {
      loaded: loaded.map(({ id, index }) => [index, id]),
    })
  }, [document])

  // The list is built anew on each render, and useSameIfEqual gives back the old one unless
  // something in it differs. The content is null until the sheet is unpacked.
  const style = useSameIfEqual(
    styleChunks.map(({ internal_id: id, filename }) => ({
      id,
      filename,
      content: unpackedChunks[id]?.text ?? null,
    })),
  )
  const toc = useSameIfEqual(doc?.source_specific_data?.epub?.toc)
  const chunks = useMemo(
    () => ({ document, style, toc, manifest }),
    [document, style, toc, manifest],
  )
  return { chunks, setChunkContentState, isFetching, chaptersStatus }
}

/** In the order that the server gave them: the map's own is that in which they happened to load. */
const listStyleChunks = (chunkMap: ChunkMap = {}): DocumentChunk[] =>
  Object.values(chunkMap)
    .filter(({ type }) => type === DocumentChunkType.Style)
    .sort((a, b) => Number(a.id) - Number(b.id))

/**
 * A highlight has its text in its own html field; the others have theirs in the transient data.
 */
const getWholeContent = ({ category, html, transientData }: Snapshot) =>
  category === Category.Highlight ? html : transientData.content

/** Not one chapter of the book could be unpacked so far. */
function useIsUnreadable(
  docId: string | null | undefined,
  unpackedChunks: Record<string, UnpackedDocumentChunk>,
): boolean {
  // Remembers the last document of which a chapter could be read. Once one was, the book stays
  // readable even if all chapters now unpacked are damaged. Before anything is unpacked the answer
  // is false, so a book that is loading doesn't count as unreadable.
  const readableId = useRef<typeof docId>(undefined)
  const chapters = Object.values(unpackedChunks).filter(
    ({ type }) => type === DocumentChunkType.Document,
  )
  if (chapters.some(({ text }) => text !== DAMAGED_CHAPTER)) {
    readableId.current = docId
  }
  return chapters.length > 0 && readableId.current !== docId
}

function useContentRequest(doc: Snapshot | null, isDisabled: boolean): void {
  const docId = doc?.id
  const parsedDocId = doc && isFirstClassDocument(doc) ? doc.parsed_doc_id : undefined
  // The domain is empty for what isn't an article or has no address, and then no feeds are asked
  // for.
  const domain = doc?.url && isArticle(doc) ? getDomainFromUrl(doc.url) : ''
  // biome-ignore lint/correctness/useExhaustiveDependencies(parsedDocId): a text that was parsed anew is another
  useEffect(() => {
    if (!docId || isDisabled) {
      return
    }
    void fetchDocumentContent([docId])
    if (domain) {
      fetchRelatedRSS([domain])
    }
  }, [docId, parsedDocId, domain, isDisabled])
}

function useOrderedChunks(
  docId: string | null | undefined,
  spine: Record<string, string> | undefined,
  chunkMap: ChunkMap | undefined,
): DocumentChunk[] | undefined {
  return useMemo(() => {
    if (!spine || !chunkMap) {
      return undefined
    }
    const ids = documentSpineToArray(spine)
    // Ids without a chunk are reported and then left out below, so an index counts the chapters at
    // hand and not the entries of the spine.
    const emptyChunks = ids.flatMap((id, index) => (chunkMap[id] ? [] : [[index, id, false]]))
    if (emptyChunks.length > 0) {
      captureMessage('Some chunks declared in spine are missing', { emptyChunks, spine, docId })
    }
    logger.debug('Loaded chunks from spine', { spine })
    return ids.flatMap((id) => chunkMap[id] ?? [])
  }, [spine, chunkMap, docId])
}
