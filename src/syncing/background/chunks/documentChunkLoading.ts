/*
 * Loads the chunks of books through one file-backed store, either for a caller who waits or ahead
 * of time from a queue of manifests. Manifests name chunks by `internal_id` while store and server
 * use `id`, so each load turns entries into ids and keys the result back. Both ways share the
 * retry loop for chunks that the server has not prepared. A background loop takes whole books off
 * the queue in batches, stands aside while somebody waits for a load, and removes a batch after
 * its loaded chunks have reached the disk. Progress goes to the foreground for books that were
 * tracked before their load began.
 */
import { difference, keyBy, sortBy } from 'lodash-es'
import { accountWork } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import type { DocumentChunk, DocumentManifest } from '#/foundations/documents/documentTypes'
import { DOCUMENT_CHUNK_TYPES_TEXT } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { networkDetector } from '#/foundations/network/networkDetector'
import { backgroundGate } from '#/foundations/portalGate'
import { captureMessage } from '#/platform/crashReporter'
import { FastCache } from '#/syncing/background/chunks/FastCacheInstance'
import { FileBackedStore } from '#/syncing/background/chunks/FileBackedStore'
import {
  BackgroundPortalEvent,
  type ChunkLoadingProgress,
} from '#/syncing/gates/backgroundPortalEvents'

/** Chunked books: their chunks, by id and `internal_id`, are loaded ahead and kept as files. */

type ManifestEntry = DocumentManifest[string]
/**
 * The key depends on the function: the chunk's `id` inside the loading steps, `internal_id` or
 * `filename` in what callers get.
 */
type ChunksByKey = Record<string, DocumentChunk>

const logger = makeLogger('documentChunkLoading')

/**
 * A batch takes no further book once it has this many chunks. Books are not split, so it can be
 * larger: two books of 20 give 40.
 */
const BATCH_THRESHOLD = 30
/**
 * Counted from the end of one pass to the start of the next.
 */
const PASS_INTERVAL_MS = 3000
/**
 * The waits grow from 3000 ms to 3900, 5070 and so on. All ten together come to about 128 s.
 */
const FIRST_RETRY_MS = 3000
const RETRY_GROWTH = 1.3
const MAX_RETRIES = 10

/**
 * The name is part of the directory and of the metadata store's name, so under another name the
 * chunks already stored would not be found. `reportProgress` uses maps that are set up further
 * down, which works because the store calls it during loads and not while it is constructed.
 */
const chunkStore = new FileBackedStore<DocumentChunk>({
  name: 'documentContentChunks',
  endpointPath: 'documents/chunks',
  onItemsLoaded: reportProgress,
})

/** The manifests of books whose chunks still have to be loaded, by document id. */
const queue = FastCache.createInstance({ name: 'queuedManifestsToLoad' })

/**
 * Just stores the manifest; a later background pass picks it up. A book in `unwrittenDocIds` is
 * passed over even when it is queued again.
 */
export async function queueLoadForChunksFromManifest(
  docId: string,
  manifest: DocumentManifest,
): Promise<void> {
  const startedAt = performance.now()
  await queue.setItem(docId, manifest)
  const duration = (performance.now() - startedAt).toFixed(2)
  logger.debug(`Queueing manifest took ${duration}ms`, {
    docId,
    chunkCount: Object.keys(manifest).length,
  })
}

export async function clearCache(): Promise<void> {
  logger.debug('Clearing cached chunks and manifests queued for load')
  await Promise.all([queue.clear(), chunkStore.clearCache()])
  // Otherwise a book set aside before the clearing would still be passed over when it is queued
  // again.
  unwrittenDocIds.clear()
}

/** How many loads somebody waits for. To load ahead beside them would fetch the same chunks again. */
let awaitedLoadCount = 0

/**
 * Stays true once set, so a second call can't start a second loop beside the first.
 */
let isLoadingInBackground = false

/** Books that could not be written, as on a full device. They stay queued until the app's next start. */
const unwrittenDocIds = new Set<string>()

/** Starts to work through the queue, for as long as the app runs. */
export async function loadDocumentChunksInBackground(): Promise<void> {
  if (isLoadingInBackground) {
    logger.warn('Already loading chunks in background, bailing.')
    return
  }
  isLoadingInBackground = true
  // Not awaited, so the caller doesn't wait for the first batch. A pass catches its own errors, so
  // no rejection goes unhandled.
  runBackgroundPass()
}

async function runBackgroundPass(): Promise<void> {
  try {
    // Looked at once per pass: a batch already under way goes on when somebody starts to wait.
    if (networkDetector.isOnline && awaitedLoadCount === 0) {
      await accountWork.run(loadNextBatch)
    }
  } catch (error) {
    logger.error('Error loading chunks from server', { error: String(error) })
  }
  // Set after a failed or skipped pass too, which keeps the loop alive. As the timer starts when
  // the batch is done, two passes can't overlap.
  setTimeout(runBackgroundPass, PASS_INTERVAL_MS)
}

async function loadNextBatch(): Promise<void> {
  // Descending by document id, compared as text: of `a`, `b` and `c`, `c` comes first.
  const queuedDocIds = difference(await queue.keys(), [...unwrittenDocIds])
    .sort()
    .reverse()
  const docIds: string[] = []
  const chunkIds: string[] = []
  for (const docId of queuedDocIds) {
    if (chunkIds.length >= BATCH_THRESHOLD) {
      break
    }
    // The keys were read earlier, and the queue may have been cleared since.
    const manifest = await queue.getItem<DocumentManifest>(docId)
    if (!manifest) {
      logger.warn('Queued manifest was already popped, skipping..', { docId })
      continue
    }
    // Entries of every type are loaded ahead, pictures included, unlike in
    // `loadAllTextChunksFromManifest`.
    chunkIds.push(...extractChunkIdsFromManifestEntries(Object.values(manifest)))
    docIds.push(docId)
  }
  if (chunkIds.length > 0) {
    const chunksById = await loadChunksByIdWithExponentialBackoff(chunkIds)
    // A load resolves before its files are written. Without this wait, chunks still on their way
    // to the disk would look as if they could not be stored.
    await chunkStore.whenWritten()
    const { idsWithMetadata } = await chunkStore.getAllIdsOnDisk()
    // Compares what came back, not what was asked for: a chunk the server doesn't have can't hold
    // its book in the queue.
    if (difference(Object.keys(chunksById), idsWithMetadata).length > 0) {
      // The whole batch is set aside, as the missing chunks are not traced back to their books.
      // The manifests stay queued.
      for (const docId of docIds) {
        unwrittenDocIds.add(docId)
      }
      return
    }
  }
  // Also those without a chunk to load, or they would come up in every pass.
  await queue.removeItems(docIds)
}

/** All text chunks, by `internal_id`. With a `docId`, the foreground hears how far loading is. */
export async function loadAllTextChunksFromManifest(
  manifest: DocumentManifest,
  docId?: string,
): Promise<ChunksByKey> {
  const entries = Object.values(manifest).filter(({ type }) => DOCUMENT_CHUNK_TYPES_TEXT.has(type))
  // Has to happen before the load, because `reportProgress` passes over chunks that nobody tracks.
  if (docId) {
    trackProgress(docId, entries)
  }
  return loadChunkMapFromManifestEntries(entries)
}

/** The text chunks in reading order, or null when one of them can't be had. */
export async function loadChunksFromSpineAndManifest(
  spine: string[],
  manifest: DocumentManifest | null | undefined,
): Promise<DocumentChunk[] | null> {
  if (!manifest) {
    return null
  }
  const chunksByInternalId = await loadAllTextChunksFromManifest(manifest)
  // A spine entry without a chunk drops out here, so a gap shows as a shorter list: with one chunk
  // for a spine of two, the answer is null.
  const chunks = spine.flatMap((internalId) => chunksByInternalId[internalId] ?? [])
  return chunks.length === spine.length ? chunks : null
}

/**
 * Goes from filenames to internal ids, loads those, and keys the chunks by the `filename` they
 * carry themselves. Filenames that the manifest doesn't know are left out without a report.
 */
export async function loadChunksByFilenameFromManifest(
  manifest: DocumentManifest,
  filenames: string[],
): Promise<ChunksByKey> {
  const internalIdByFilename = new Map(
    Object.entries(manifest).map(([internalId, { filename }]) => [filename, internalId]),
  )
  const internalIds = filenames.flatMap((filename) => internalIdByFilename.get(filename) ?? [])
  // Going on with an empty list would be reported as a manifest without entries.
  if (internalIds.length === 0) {
    return {}
  }
  const chunksByInternalId = await loadChunksByInternalIdFromManifest(manifest, internalIds)
  return keyBy(Object.values(chunksByInternalId), 'filename')
}

/** For a chunk that turned out to be damaged: the server's takes the place of the stored one. */
export async function fetchChunkAgain(id: string): Promise<DocumentChunk | null> {
  // With the bypass, neither memory nor disk is consulted, and the answer is written over the
  // stored file. Null means that the server sent no such chunk.
  return (await chunkStore.loadByIds([id], true))[id] ?? null
}

async function loadChunksByInternalIdFromManifest(
  manifest: DocumentManifest,
  internalIds: string[],
): Promise<ChunksByKey> {
  const entries = internalIds.flatMap((internalId) => manifest[internalId] ?? [])
  // The ids that are missing are reported, and the rest are loaded all the same.
  if (entries.length < internalIds.length) {
    captureMessage('Missing manifest entries for chunk internal IDs', {
      missingIds: internalIds.filter((internalId) => !manifest[internalId]),
      requestedIds: internalIds,
    })
  }
  if (entries.length === 0) {
    captureMessage('No manifest entries to load?', { requestedIds: internalIds })
    return {}
  }
  return loadChunkMapFromManifestEntries(entries)
}

async function loadChunkMapFromManifestEntries(entries: ManifestEntry[]): Promise<ChunksByKey> {
  const ids = extractChunkIdsFromManifestEntries(entries)
  if (ids.length === 0) {
    return {}
  }
  logger.debug('Loading chunks from manifest', {
    count: ids.length,
    first: ids[0],
    last: ids.at(-1),
  })
  awaitedLoadCount++
  try {
    const chunksById = await loadChunksByIdWithExponentialBackoff(ids)
    return keyBy(Object.values(chunksById), 'internal_id')
  } finally {
    // In `finally`, since a count left up by a failed load would keep the background loop from
    // loading anything more.
    awaitedLoadCount--
  }
}

/** The largest first. */
function extractChunkIdsFromManifestEntries(entries: ManifestEntry[]): string[] {
  // Sorted as numbers, so 10 comes before 9, which a comparison as text would turn round.
  const ids = sortBy(entries, ({ id }) => -Number(id)).map(({ id }) => id)
  // One nullish id voids the whole list, so the callers then have nothing to load.
  if (ids.some((id) => id === null || id === undefined)) {
    captureMessage('Manifest entries to load contains some empty or nullish IDs', { ids })
    return []
  }
  if (ids.length === 0) {
    captureMessage('No manifest entries to load')
  }
  return ids
}

/** The server may still be preparing some chunks: they come without data at first. */
async function loadChunksByIdWithExponentialBackoff(ids: string[]): Promise<ChunksByKey> {
  const chunksById = await chunkStore.loadByIds(ids)
  for (let retryCount = 0; ; retryCount++) {
    // Chunks that came with empty data are asked for again. An id that the answer left out is not
    // in `chunksById` and so gets no retry.
    const unpreparedIds = Object.values(chunksById).flatMap(({ id, data }) => (data ? [] : [id]))
    if (unpreparedIds.length === 0) {
      return chunksById
    }
    // Reached after the first load and ten retries. The caller gets what there is, with the
    // unprepared chunks still empty.
    if (retryCount === MAX_RETRIES) {
      captureMessage('Timed out loading chunks by ID', {
        requestedIds: ids,
        loadedIds: Object.keys(chunksById),
        missingIds: unpreparedIds,
      })
      return chunksById
    }
    // For `retryCount` 2 this is 3000 × 1.69, so 5070 ms.
    const wait = Math.round(FIRST_RETRY_MS * RETRY_GROWTH ** retryCount)
    logger.debug('Chunks not yet encrypted, retrying after delay..', {
      ids: unpreparedIds,
      wait,
      retryCount,
    })
    await delay(wait)
    // Bypasses the store, which may still hold the empty answer in memory and would hand it back.
    // Chunks that were ready keep their place in `chunksById`.
    Object.assign(chunksById, await chunkStore.loadByIds(unpreparedIds, true))
  }
}

/**
 * A chunk counts towards the book that tracked it last.
 */
const progressByChunkId = new Map<string, { docId: string; isLoaded: boolean }>()
const trackedChunkIdsByDocId = new Map<string, string[]>()

/**
 * Begins a book's count anew, even if some of its chunks were already marked as loaded.
 */
function trackProgress(docId: string, entries: ManifestEntry[]): void {
  for (const { id } of entries) {
    progressByChunkId.set(id, { docId, isLoaded: false })
  }
  trackedChunkIdsByDocId.set(
    docId,
    entries.map(({ id }) => id),
  )
}

/**
 * The store passes all chunks of a load so far, not just the new ones, so marking a chunk twice
 * must do no harm. The set of documents makes it one event per book and call.
 */
function reportProgress(chunksById: ChunksByKey): void {
  const docIds = new Set<string>()
  for (const id of Object.keys(chunksById)) {
    const progress = progressByChunkId.get(id)
    if (progress) {
      progress.isLoaded = true
      docIds.add(progress.docId)
    }
  }
  for (const docId of docIds) {
    const chunkIds = trackedChunkIdsByDocId.get(docId) ?? []
    const progress: ChunkLoadingProgress = {
      docId,
      loadedChunkCount: chunkIds.filter((id) => progressByChunkId.get(id)?.isLoaded).length,
      totalChunkCount: chunkIds.length,
    }
    backgroundGate.emit(BackgroundPortalEvent.ChunksLoaded, progress)
    // A complete book is no longer tracked, so later loads of its chunks send no events. With one
    // of three chunks on the disk, the events say 1 of 3 and then 3 of 3.
    if (progress.loadedChunkCount === progress.totalChunkCount) {
      trackedChunkIdsByDocId.delete(docId)
      for (const id of chunkIds) {
        progressByChunkId.delete(id)
      }
    }
  }
}
