import { useEffect, useState } from 'react'
import type { DocumentChunk } from '#/foundations/documents/documentTypes'
import { extractTopLevelNodeIndex } from '#/foundations/documents/serializedLocations'
import { makeLogger } from '#/foundations/logger'
import { captureMessage } from '#/platform/crashReporter'

const logger = makeLogger('useChunksForDocument')

/** The chapter in which a book opens. It is found once: reading on doesn't change it. */
export function useStartChunkIndex(
  docId: string | undefined,
  serializedPosition: string | null | undefined,
  orderedChunks: DocumentChunk[] | undefined,
): number | undefined {
  const [start, setStart] = useState<{ docId: string; index: number | undefined }>()
  const isFound = start !== undefined && start.docId === docId

  useEffect(() => {
    if (isFound || !docId) {
      return
    }
    if (!serializedPosition) {
      setStart({ docId, index: 0 })
    } else if (orderedChunks) {
      setStart({ docId, index: findChunkIndex(serializedPosition, orderedChunks) })
    }
  }, [isFound, docId, serializedPosition, orderedChunks])

  return isFound ? start.index : undefined
}

/**
 * A position counts the top-level nodes of the whole book. Past the end it gives the number of chunks;
 * nothing for a position without nodes.
 */
export function findChunkIndex(
  serializedPosition: string,
  orderedChunks: Pick<DocumentChunk, 'internal_id' | 'html_child_node_count'>[],
): number | undefined {
  let topLevelNodeIndex = extractTopLevelNodeIndex(serializedPosition)
  if (topLevelNodeIndex === undefined) {
    return undefined
  }
  let chunkIndex = 0
  for (const { html_child_node_count: count, internal_id: id } of orderedChunks) {
    if (count === null) {
      const extra = { chunk: { id }, chunkIndex, topLevelNodeIndex, serializedPosition }
      captureMessage('chunk is missing top level node count', extra)
      break
    }
    if (topLevelNodeIndex < count) {
      break
    }
    topLevelNodeIndex -= count
    chunkIndex++
  }
  logger.debug('calculated start chunk index', {
    serializedPosition,
    topLevelNodeIndex,
    chunkIndex,
  })
  return chunkIndex
}
