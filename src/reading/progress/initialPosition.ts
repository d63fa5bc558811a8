import type { InitialPositionData } from '#/content-frame/messages'
import { getDocument } from '#/documents/stateGetters'
import type { Document, ReadingPosition } from '#/foundations/documents/documentTypes'
import { getUnsavedPositions } from '#/reading/progress/saveTextPosition'

const START: ReadingPosition = { scrollDepth: 0, serializedPosition: null }

/**
 * Where the page opens the document. The last place of a run that was ended is only in the note, until the next start
 * has moved it into the record. So the note is read first: whenever it goes, the record has the place already.
 */
export async function findInitialPosition(docId: string): Promise<InitialPositionData> {
  const unsaved = getUnsavedPositions(docId)
  const doc = await getDocument(docId)
  return getInitialPositionData({
    ...doc,
    ...unsaved,
    ttsPosition: unsaved.currentScrollPosition ? undefined : doc?.ttsPosition,
  })
}

export function getInitialPositionData({
  ttsPosition,
  readingPosition,
  currentScrollPosition,
  source_specific_data,
}: Partial<Document>): InitialPositionData {
  const chunkId = source_specific_data?.['current_chunk_id'] as string | undefined
  return {
    initialTtsPosition: ttsPosition && chunkId ? { ...ttsPosition, chunkId } : undefined,
    initialReadPosition: findStart(readingPosition),
    initialScrollPosition: findStart(currentScrollPosition),
  }
}

/** A page of a PDF is stored with the depth of its end; in the text it is read from its beginning. */
export function findStart(position: ReadingPosition | null | undefined): ReadingPosition {
  const place = position ?? START
  const { scrollDepth, pageNumber } = place
  return scrollDepth && pageNumber
    ? { ...place, scrollDepth: (scrollDepth * (pageNumber - 1)) / pageNumber }
    : place
}

/** How far the text was read, as the text itself counts. */
export const getReadDepth = (doc: Document | null): number =>
  findStart(doc?.readingPosition).scrollDepth ?? 0
