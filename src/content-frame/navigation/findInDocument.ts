import {
  forceContentLoadForContainer,
  getChunkContainerElements,
} from '#/content-frame/chunks/chunkedContent'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { findMatches } from '#/content-frame/ranges/findMatches'
import { PaginatedScrollingManager } from '#/content-frame/scrolling/PaginatedScrollingManager'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'

/**
 * Searches the document chunk by chunk, and no further than to the next match in each direction. A
 * match is known by its number in its chunk, since the chunk may leave the page and come back.
 */

const logger = makeWebviewLogger('findInDocument')

const ALL_MATCHES = 'search-results'
const CURRENT_MATCH = 'search-results-active'
const MOST_PAINTED_MATCHES = 10_000

interface Search {
  query: string
  scrollOffset: number
  /** In reading order; without a count where a chunk was not searched yet. */
  chunks: { container: HTMLElement; count: number | null }[]
  /** Of the match that was asked for last. */
  wantedIndex?: number
}

/** A search that has been replaced goes no further. */
let search: Search | undefined

/** A highlight that is drawn or erased moves the texts from under the marks. */
let markKeeper: MutationObserver | undefined

export async function findInDocumentInit(query: string, scrollOffset = 300): Promise<void> {
  portalGate.emit('find-in-document-started')
  findInDocumentReset()
  if (query !== '') {
    const chunks = getChunkContainerElements().map((container) => ({ container, count: null }))
    const started: Search = { query, scrollOffset, chunks }
    search = started
    for (const index of chunks.keys()) {
      const count = await searchChunk(started, index)
      if (search !== started) {
        return
      }
      if (count > 0) {
        goToOccurrence(started, 0).catch(logFailure)
        break
      }
    }
  }
  portalGate.emit('find-in-document-finished')
}

export async function findInDocumentGoToOccurrence(index: number): Promise<void> {
  if (search) {
    await goToOccurrence(search, index)
  } else {
    logger.warn('Find in document not initialized', { index })
  }
}

export function findInDocumentReset(): void {
  search = undefined
  markKeeper?.disconnect()
  removeMarks()
}

const logFailure = (error: unknown) => {
  logger.error('Find in document failed', { error: String(error) })
}

const countMatches = (chunks: Search['chunks']): number =>
  chunks.reduce((sum, { count }) => sum + (count ?? 0), 0)

/** How many matches the chunk has. */
async function searchChunk(current: Search, index: number): Promise<number> {
  const chunk = current.chunks[index]!
  if (chunk.count !== null) {
    return chunk.count
  }
  if (!chunk.container.hasChildNodes()) {
    await forceContentLoadForContainer(chunk.container)
  }
  if (search !== current) {
    return 0
  }
  if (chunk.count !== null) {
    // Another walk has waited for it too.
    return chunk.count
  }
  chunk.count = findMatches(current.query, chunk.container).length
  if (chunk.count > 0 && countMatches(current.chunks.slice(index + 1)) > 0) {
    portalGate.emit('find-in-document-occurrences-inserted', {
      at: countMatches(current.chunks.slice(0, index)),
      count: chunk.count,
    })
  }
  portalGate.emit('find-in-document-occurrence-count-updated', {
    count: countMatches(current.chunks),
    isExhaustive: current.chunks.every(({ count }) => count !== null),
  })
  return chunk.count
}

async function goToOccurrence(current: Search, index: number): Promise<void> {
  let indexInChunk = index
  const chunkIndex = current.chunks.findIndex(({ count }) => {
    const isHere = indexInChunk < (count ?? 0)
    indexInChunk -= isHere ? 0 : (count ?? 0)
    return isHere
  })
  const container = current.chunks[chunkIndex]?.container
  if (!container) {
    logger.error('No occurrence at index', { index })
    return
  }
  current.wantedIndex = index
  const isWanted = () => search === current && current.wantedIndex === index
  const manager = getScrollingManager('getCoreScrollingManager')
  manager.stopFollowing()
  await manager.setNewChunkIndex(chunkIndex)
  const match = findMatches(current.query, container)[indexInChunk]
  if (!isWanted() || !match) {
    return
  }
  const isPaged = manager instanceof PaginatedScrollingManager
  await manager._scrollToRangeOrElement(match, isPaged ? 0 : current.scrollOffset)
  if (isWanted()) {
    const paint = () => mark(findMatches(current.query, container), indexInChunk)
    paint()
    markKeeper?.disconnect()
    markKeeper = new MutationObserver(paint)
    markKeeper.observe(container, { childList: true, subtree: true })
    searchNeighbours(current, chunkIndex).catch(logFailure)
  }
}

/** Forwards and backwards around the ends, up to the next chunk with a match in each direction. */
async function searchNeighbours(current: Search, from: number): Promise<void> {
  const total = current.chunks.length
  for (const step of [1, -1]) {
    for (let distance = 1; distance < total && search === current; distance++) {
      const index = (from + step * distance + total) % total
      if ((await searchChunk(current, index)) > 0) {
        break
      }
    }
  }
}

function mark(matches: Range[], currentIndex: number): void {
  const currentMatch = matches[currentIndex]
  if (!currentMatch) {
    removeMarks()
  } else if (CSS.highlights) {
    CSS.highlights.set(ALL_MATCHES, new Highlight(...matches.slice(0, MOST_PAINTED_MATCHES)))
    CSS.highlights.set(CURRENT_MATCH, new Highlight(currentMatch))
  } else {
    drawBoxes(currentMatch)
  }
}

/** For web views that can't paint ranges. */
function drawBoxes(range: Range): void {
  removeMarks()
  const scrollTop = document.scrollingElement?.scrollTop ?? 0
  for (const { top, left, width, height } of range.getClientRects()) {
    const box = document.createElement('div')
    box.className = 'search-highlighter search-highlighter-pop'
    Object.assign(box.style, {
      top: `${Math.floor(scrollTop + top)}px`,
      left: `${left}px`,
      width: `${width}px`,
      height: `${height}px`,
    })
    document.body.append(box)
  }
}

function removeMarks(): void {
  CSS.highlights?.clear()
  for (const box of document.querySelectorAll('.search-highlighter')) {
    box.remove()
  }
}
