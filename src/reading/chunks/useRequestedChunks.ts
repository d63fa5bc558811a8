/*
 * Keeps the list of chapter ids to unpack, which grows by a window around the start and follows
 * the page's calls. The two effects run in the order in which they stand: a new document first
 * clears the list, then adds its window. The other way round, the window would be wiped.
 */
import { useCallback, useEffect } from 'react'
import {
  type DocumentChunk,
  UNCHUNKED_DOCUMENT_CHUNK_ID,
} from '#/foundations/documents/documentTypes'
import { useStatePlusLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('useChunksForDocument')

export type SetChunkContentState = (chunkId: string, status: 'loaded' | 'unloaded') => void

/** The chapters that are to be unpacked: those around the start, and what the page asks for. */
export function useRequestedChunks(
  docId: string | null | undefined,
  startChunkIndex: number | undefined,
  orderedChunks: DocumentChunk[] | undefined,
): { requestedIds: string[]; setChunkContentState: SetChunkContentState } {
  const [requestedIds, setRequestedIds, latestIds] = useStatePlusLiveValueRef<string[]>([])

  useEffect(() => {
    logger.debug('clearing loaded chunks', { docId })
    setRequestedIds([])
  }, [docId])

  useEffect(() => {
    if (startChunkIndex === undefined || !orderedChunks) {
      return
    }
    // Indexes outside the book fall away: a start of 0 gives chapters 0 and 1, and a start of 3 in
    // a book of three gives just the last.
    const windowIds = [startChunkIndex - 1, startChunkIndex, startChunkIndex + 1].flatMap(
      (index) => orderedChunks[index]?.internal_id ?? [],
    )
    setRequestedIds((ids) => [...new Set([...ids, ...windowIds])])
  }, [startChunkIndex, orderedChunks])

  // It reads the ids from the ref, so the callback can stay the same for the page. Repeated calls
  // leave the list untouched.
  const setChunkContentState = useCallback<SetChunkContentState>((id, status) => {
    const isRequested = latestIds.current.includes(id)
    if (id === UNCHUNKED_DOCUMENT_CHUNK_ID) {
      return
    }
    if (status === 'loaded' && !isRequested) {
      logger.debug('chunk content from store LOAD', { id })
      setRequestedIds((ids) => [...ids, id])
    } else if (status === 'unloaded' && isRequested) {
      logger.debug('chunk content from store UNLOAD', { id })
      setRequestedIds((ids) => ids.filter((other) => other !== id))
    }
  }, [])

  return { requestedIds, setChunkContentState }
}
