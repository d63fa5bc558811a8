import type { PagePosition } from '#/content-frame/messages'
import type { WebviewDocumentChunk } from '#/foundations/documents/documentTypes'

/**
 * A place is measured in two ways: as a depth in the whole document, in which every chunk weighs as
 * much as its words, and as a chunk with the depth in it. All depths run from 0 to 1.
 */

type CountedChunk = Pick<WebviewDocumentChunk, 'word_count'>

const countWords = (chunks: readonly CountedChunk[]): number =>
  chunks.reduce((sum, { word_count }) => sum + (word_count || 0), 0)

/** A chunk of pictures is a part of the way too. */
const weigh = (chunks: readonly CountedChunk[]): number =>
  chunks.reduce((sum, { word_count }) => sum + (word_count || 1), 0)

export function calculateDocumentReadingProgress(
  chunks: readonly CountedChunk[],
  chunkIndex: number,
  scrollDepthWithinChunk: number,
): { wordsScrolled: number; relativeProgress: number } {
  const measure = (count: typeof weigh) =>
    count(chunks.slice(0, chunkIndex)) +
    count(chunks.slice(chunkIndex, chunkIndex + 1)) * scrollDepthWithinChunk
  return {
    wordsScrolled: measure(countWords),
    relativeProgress:
      chunks.length === 1 ? scrollDepthWithinChunk : measure(weigh) / (weigh(chunks) || 1),
  }
}

/** A depth on the border of two chunks is the start of the later one. */
export function calculateRelativeChunkScrollDepthFromTotalScrollDepth(
  chunks: readonly CountedChunk[],
  scrollDepth: number,
): PagePosition {
  if (chunks.length <= 1) {
    return { chunkIndex: 0, scrollDepthWithinChunk: scrollDepth }
  }
  const weight = weigh(chunks)
  let depthBefore = 0
  for (const [chunkIndex, chunk] of chunks.entries()) {
    const share = weigh([chunk]) / weight
    if (depthBefore + share > scrollDepth) {
      return { chunkIndex, scrollDepthWithinChunk: clamp((scrollDepth - depthBefore) / share) }
    }
    depthBefore += share
  }
  return { chunkIndex: chunks.length - 1, scrollDepthWithinChunk: 1 }
}

const clamp = (depth: number) => Math.min(1, Math.max(0, depth))
