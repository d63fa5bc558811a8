import { useMemo } from 'react'
import type { InitialPositionData } from '#/content-frame/messages'
import type { Document, ReadingPosition } from '#/foundations/documents/documentTypes'
import { getUnsavedPositions } from '#/reading/progress/saveTextPosition'

const START: ReadingPosition = { scrollDepth: 0, serializedPosition: null }

/** Where the page opens the document; reading on doesn't change it, but a new page starts from there. */
export function useInitialScrollPositionData(
  doc: Document | null,
  isPageReady: boolean,
): InitialPositionData | undefined {
  // biome-ignore lint/correctness/useExhaustiveDependencies: reading on changes the record
  return useMemo(
    () => getInitialPositionData(doc && withUnsavedPositions(doc)),
    [doc?.id, isPageReady],
  )
}

function withUnsavedPositions(doc: Document): Document {
  const unsaved = getUnsavedPositions(doc.id)
  return {
    ...doc,
    ...unsaved,
    ttsPosition: unsaved.currentScrollPosition ? undefined : doc.ttsPosition,
  }
}

export function getInitialPositionData(doc: Document | null): InitialPositionData | undefined {
  if (!doc?.id) {
    return undefined
  }
  const { ttsPosition, readingPosition, currentScrollPosition, source_specific_data } = doc
  const chunkId = source_specific_data?.['current_chunk_id'] as string | undefined
  return {
    initialTtsPosition: ttsPosition && chunkId ? { ...ttsPosition, chunkId } : undefined,
    initialReadPosition: findStart(readingPosition),
    initialScrollPosition: findStart(currentScrollPosition),
  }
}

/** A page of a PDF is stored with the depth of its end; in the text it is read from its beginning. */
function findStart(position: ReadingPosition | null | undefined): ReadingPosition {
  const place = position ?? START
  const { scrollDepth, pageNumber } = place
  return scrollDepth && pageNumber
    ? { ...place, scrollDepth: (scrollDepth * (pageNumber - 1)) / pageNumber }
    : place
}
