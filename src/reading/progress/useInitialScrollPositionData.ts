import { useMemo } from 'react'
import type { InitialPositionData } from '#/content-frame/messages'
import type { Document } from '#/foundations/documents/documentTypes'

const START = { scrollDepth: 0, serializedPosition: null }

/** Where the page opens the document; reading on doesn't change it. */
export function useInitialScrollPositionData(
  doc: Document | null,
): InitialPositionData | undefined {
  return useMemo(() => getInitialPositionData(doc), [doc?.id])
}

export function getInitialPositionData(doc: Document | null): InitialPositionData | undefined {
  if (!doc?.id) {
    return undefined
  }
  const { ttsPosition, readingPosition, currentScrollPosition, source_specific_data } = doc
  const chunkId = source_specific_data?.['current_chunk_id'] as string | undefined
  return {
    initialTtsPosition: ttsPosition && chunkId ? { ...ttsPosition, chunkId } : undefined,
    initialReadPosition: readingPosition ?? START,
    initialScrollPosition: currentScrollPosition ?? START,
  }
}
