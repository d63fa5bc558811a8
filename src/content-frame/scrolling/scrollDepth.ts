import type { PagePosition } from '#/content-frame/messages'
import type { WebviewDocumentChunk } from '#/foundations/documents/documentTypes'

/**
 * A place is measured in two ways: as a depth in the whole document, in which every chunk weighs as
 * much as its words, and as a chunk with the depth in it. All depths run from 0 to 1.
 */

type CountedChunk = Pick<WebviewDocumentChunk, 'word_count'>

const countWords = (chunks: readonly CountedChunk[]): number =>
  chunks.reduce((sum, { word_count }) => sum + (word_count || 0), 0)

export function calculateDocumentReadingProgress(
  chunks: readonly CountedChunk[],
  chunkIndex: number,
  scrollDepthWithinChunk: number,
): { wordsScrolled: number; relativeProgress: number } {
  const totalWords = countWords(chunks)
  if (chunks.length === 1) {
    return {
      wordsScrolled: totalWords * scrollDepthWithinChunk,
      relativeProgress: scrollDepthWithinChunk,
    }
  }
  if (totalWords === 0) {
    return { wordsScrolled: 0, relativeProgress: 0 }
  }
  const wordsScrolled =
    countWords(chunks.slice(0, chunkIndex)) +
    (chunks[chunkIndex]?.word_count || 0) * scrollDepthWithinChunk
  return { wordsScrolled, relativeProgress: wordsScrolled / totalWords }
}

/** A depth on the border of two chunks is the start of the later one. */
export function calculateRelativeChunkScrollDepthFromTotalScrollDepth(
  chunks: readonly CountedChunk[],
  scrollDepth: number,
): PagePosition {
  if (chunks.length === 1) {
    return { chunkIndex: 0, scrollDepthWithinChunk: scrollDepth }
  }
  const totalWords = countWords(chunks)
  if (totalWords === 0) {
    return { chunkIndex: 0, scrollDepthWithinChunk: 0 }
  }
  let depthBefore = 0
  for (const [chunkIndex, { word_count }] of chunks.entries()) {
    const share = (word_count || 0) / totalWords
    if (depthBefore + share > scrollDepth) {
      return { chunkIndex, scrollDepthWithinChunk: clamp((scrollDepth - depthBefore) / share) }
    }
    depthBefore += share
  }
  return { chunkIndex: chunks.length - 1, scrollDepthWithinChunk: 1 }
}

const clamp = (depth: number) => Math.min(1, Math.max(0, depth))

/** How far down the screen the text counts as read. */
const START_FRACTION = 0.2
/** What follows the text of the last chunk: the button at the end and the free space around it. */
const END_OF_DOCUMENT_HEIGHT = 520

/**
 * How much of the element has passed the start line; with a second element, how much there would be
 * with that one at the top of the screen.
 */
export function getChunkScrollDepthInMobile(
  chunkElement: Element | null | undefined,
  centeredElement?: Element | DOMRect,
): number {
  if (!chunkElement) {
    return 0
  }
  const { top, height } = chunkElement.getBoundingClientRect()
  const centeredRect =
    centeredElement instanceof Element ? centeredElement.getBoundingClientRect() : centeredElement
  return calculateScrollDepth({
    top: top - (centeredRect?.top ?? 0),
    height,
    screenHeight: innerHeight,
  })
}

export function calculateScrollDepth({
  top,
  height,
  screenHeight,
}: {
  top: number
  height: number
  screenHeight: number
}): number {
  const startLine = screenHeight * START_FRACTION
  const passed = Math.max(0, startLine - top)
  const whole = height - (screenHeight - END_OF_DOCUMENT_HEIGHT) + startLine
  // A text shorter than the screen is read as soon as it has begun.
  return whole > 0 ? clamp(passed / whole) : Number(passed > 0)
}
