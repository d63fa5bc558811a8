/*
 * Loads all packed chunks that a manifest names through the background gate and tries again until
 * it succeeds. The result is kept with its manifest and holds only for that very object, so
 * callers must pass the same object while nothing has changed.
 */
import { useEffect, useState } from 'react'
import type { DocumentChunk, DocumentManifest } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('useChunksForDocument')

/** By `internal_id`. */
export type ChunkMap = Record<string, DocumentChunk>

const RETRY_AFTER_MS = 3000

/** "failed" lasts while it is tried again. */
export type ChaptersStatus = 'loading' | 'failed' | 'loaded'

/** The texts of a chunked book, still packed. */
export function useTextChunkMap(
  docId: string | null | undefined,
  manifest: DocumentManifest | undefined,
): { chunkMap: ChunkMap | undefined; status: ChaptersStatus } {
  const [loaded, setLoaded] = useState<{ chunkMap: ChunkMap; manifest: DocumentManifest }>()
  const [failed, setFailed] = useState<DocumentManifest>()
  const isLoaded = loaded !== undefined && loaded.manifest === manifest
  const isOnline = globalState((state) => state.isOnline)

  // biome-ignore lint/correctness/useExhaustiveDependencies(isOnline): what failed without a network is asked for again once there is one
  useEffect(() => {
    if (!docId || !manifest || isLoaded) {
      return
    }
    // Set by the cleanup, so that a slow answer for an earlier manifest can't replace the present
    // one or start another retry.
    let isOutdated = false
    let retryTimer: ReturnType<typeof setTimeout> | undefined
    const load = () =>
      background.loadAllTextChunksFromManifest(manifest, docId).then(
        (chunkMap) => {
          if (!isOutdated) {
            logger.debug('Loaded chunk map', { manifest: Object.keys(manifest) })
            setLoaded({ chunkMap, manifest })
          }
        },
        (error) => {
          logger.error('Loading the chunks of a book failed', { docId, error: String(error) })
          if (!isOutdated) {
            setFailed(manifest)
            // Each failure sets the next timer, without a limit; a change of network, document or
            // manifest clears it and begins anew.
            retryTimer = setTimeout(load, RETRY_AFTER_MS)
          }
        },
      )
    void load()
    return () => {
      isOutdated = true
      clearTimeout(retryTimer)
    }
  }, [docId, manifest, isLoaded, isOnline])

  // Without a manifest there is nothing to wait for, so the status is "loaded" though the map is
  // undefined.
  if (isLoaded || !manifest) {
    return { chunkMap: isLoaded ? loaded.chunkMap : undefined, status: 'loaded' }
  }
  return { chunkMap: undefined, status: failed === manifest ? 'failed' : 'loading' }
}
