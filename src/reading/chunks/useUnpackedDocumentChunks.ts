import { useEffect, useMemo } from 'react'
import { unpackOrFetchAgain } from '#/documents/chunks'
import { type DocumentChunk, DocumentChunkType } from '#/foundations/documents/documentTypes'
import type { UnpackedDocumentChunk } from '#/foundations/documents/unpackChunk'
import { useStatePlusLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { useSameIfEqual } from '#/reading/chunks/useSameIfEqual'
import type { ChunkMap } from '#/reading/chunks/useTextChunkMap'

const logger = makeLogger('useChunksForDocument')

/** Stands where a chapter can't be unpacked: a page would wait for one without content. */
export const DAMAGED_CHAPTER =
  '<body><p>Uh oh! We failed to parse this chapter. Sorry about that.</p></body>'

/** Unpacks the wanted chunks, each once, and drops them when they are no longer wanted. By `internal_id`. */
export function useUnpackedDocumentChunks(
  chunkMap: ChunkMap | undefined,
  wantedIds: string[],
  isDisabled: boolean,
): Record<string, UnpackedDocumentChunk> {
  // By chunk, not by id: two books may well call their first chapter the same.
  const [unpacked, setUnpacked, latestUnpacked] = useStatePlusLiveValueRef(
    new Map<DocumentChunk, UnpackedDocumentChunk>(),
  )
  const wantedChunks = useMemo(
    () => (chunkMap ? wantedIds.flatMap((id) => findChunk(chunkMap, id) ?? []) : []),
    [chunkMap, wantedIds],
  )

  useEffect(() => {
    if (isDisabled) {
      return
    }
    let isOutdated = false
    // The ref gives the latest map without making it a dependency; otherwise each result would
    // start the effect again.
    const chunksToUnpack = wantedChunks.filter((chunk) => !latestUnpacked.current.has(chunk))
    logger.debug('Unpacking chunks', {
      chunksToUnpack: chunksToUnpack.map(({ internal_id, id }) => [internal_id, id]),
    })
    // The results are shown together once the last is there. One failure can't reject them all,
    // since unpackOrNothing catches it.
    Promise.all(
      chunksToUnpack.map((chunk) => unpackOrNothing(chunk).then((it) => it ?? standInFor(chunk))),
    ).then((results) => {
      if (isOutdated) {
        return
      }
      const added = new Map(chunksToUnpack.map((chunk, index) => [chunk, results[index]]))
      // The map is rebuilt from the wanted chunks alone, which is what drops the others and frees
      // their texts.
      setUnpacked(
        (current) =>
          new Map(
            wantedChunks.flatMap((chunk) => {
              const result = current.get(chunk) ?? added.get(chunk)
              return result ? [[chunk, result]] : []
            }),
          ),
      )
    })
    return () => {
      isOutdated = true
    }
  }, [wantedChunks, isDisabled])

  // Picking by the wanted chunks hides a text in the same render in which it is given up, before
  // the map is rebuilt.
  return useSameIfEqual(
    Object.fromEntries(
      wantedChunks.flatMap((chunk) => {
        const result = unpacked.get(chunk)
        return result ? [[chunk.internal_id, result]] : []
      }),
    ),
  )
}

function findChunk(chunkMap: ChunkMap, chunkId: string): DocumentChunk | undefined {
  const chunk = chunkMap[chunkId]
  if (!chunk) {
    logger.warn('Could not find chunk with ID', { chunkId })
  }
  return chunk
}

/**
 * A style sheet gets an empty text, as the message is HTML and meant for readers.
 */
const standInFor = ({ type, internal_id: id }: DocumentChunk): UnpackedDocumentChunk => ({
  type,
  id,
  text: type === DocumentChunkType.Document ? DAMAGED_CHAPTER : '',
})

/** One broken chapter must not keep the others from being shown. */
async function unpackOrNothing(chunk: DocumentChunk): Promise<UnpackedDocumentChunk | undefined> {
  try {
    const unpacked = await unpackOrFetchAgain(chunk)
    if (unpacked) {
      logger.debug('unpacked chunk content', { id: unpacked.id, size: unpacked.text?.length })
    }
    return unpacked
  } catch (error) {
    logger.error('Unpacking a chunk failed', { id: chunk.internal_id, error: String(error) })
    return undefined
  }
}
