import { useEffect, useState } from 'react'
import type { DocumentChunk, DocumentManifest } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('useChunksForDocument')

/** By `internal_id`. */
export type ChunkMap = Record<string, DocumentChunk>

/** The texts of a chunked book, still packed. */
export function useTextChunkMap(
  docId: string | null | undefined,
  manifest: DocumentManifest | undefined,
): ChunkMap | undefined {
  const [loaded, setLoaded] = useState<{ chunkMap: ChunkMap; manifest: DocumentManifest }>()
  const isLoaded = loaded !== undefined && loaded.manifest === manifest
  // A book that was opened without a network is asked for again once there is one.
  const isOnline = globalState((state) => state.isOnline)

  useEffect(() => {
    if (!docId || !manifest || isLoaded) {
      return
    }
    let isOutdated = false
    background.loadAllTextChunksFromManifest(manifest, docId).then(
      (chunkMap) => {
        if (!isOutdated) {
          logger.debug('Loaded chunk map', { manifest: Object.keys(manifest) })
          setLoaded({ chunkMap, manifest })
        }
      },
      (error) =>
        logger.error('Loading the chunks of a book failed', { docId, error: String(error) }),
    )
    return () => {
      isOutdated = true
    }
  }, [docId, manifest, isLoaded, isOnline])

  return isLoaded ? loaded.chunkMap : undefined
}
