import type { ScrollPositionReport } from '#/content-frame/messages'
import { calculateDocumentReadingProgress } from '#/content-frame/scrolling/scrollDepth'
import type { ReadingPosition, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'

type ReportedPosition = ScrollPositionReport['currentScrollPositionData']

/** What is stored for a place that the page reported. */
export const toReadingPosition = (
  chunks: WebviewDocumentChunk[],
  {
    chunkIndex,
    scrollDepthWithinChunk,
    serializedPosition,
    serializedElementVerticalOffset,
  }: ReportedPosition,
): ReadingPosition & { scrollDepth: number } => ({
  scrollDepth: calculateDocumentReadingProgress(chunks, chunkIndex, scrollDepthWithinChunk)
    .relativeProgress,
  serializedPosition: serializedPosition ?? null,
  mobileSerializedPositionElementVerticalOffset: serializedElementVerticalOffset,
})

export const getWordsScrolled = (depth: number, totalWords: number | undefined): number =>
  depth * (totalWords || 0)

/** Further apart than this, the reader is somewhere else than where they have read to. */
const MOST_WORDS_APART = 500

export const areFarApart = (words: number, otherWords: number): boolean =>
  Math.abs(words - otherWords) > MOST_WORDS_APART
