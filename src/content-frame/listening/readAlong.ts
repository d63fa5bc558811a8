import { getAllWebviewDocumentChunks } from '#/content-frame/chunks/chunkedContent'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import { findSpokenWord, getSpeakableElements } from '#/content-frame/listening/speakableElements'
import type { PageMethods, PagePosition } from '#/content-frame/messages'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'
import type { TtsPosition, WordBoundary } from '#/foundations/documents/documentTypes'

/** The page while its document is read aloud: the spoken word is underlined and kept in view. */

let wordBoundaries: Record<string, WordBoundary[]> = {}
let spokenChunkId: string | undefined
let spokenRange: Range | undefined

export function setTtsWordBoundariesForVoice(boundaries: Record<string, WordBoundary[]>): void {
  wordBoundaries = boundaries
}

export function populateOrRepopulateTTSAbleElements(container: Element | undefined): void {
  if (pageWindow.tts) {
    pageWindow.tts.ttsAbleElements = container ? getSpeakableElements(container) : []
  }
}

/** The last word that has begun. */
export function findWordBoundary(
  boundaries: readonly WordBoundary[],
  position: number,
): WordBoundary | undefined {
  let start = 0
  let end = boundaries.length
  while (start < end) {
    const middle = Math.floor((start + end) / 2)
    if (boundaries[middle]![0] <= position) {
      start = middle + 1
    } else {
      end = middle
    }
  }
  return boundaries[start - 1]
}

const toTtsPosition = ([, textPos, word, paraTextPos, paraIndex]: WordBoundary): TtsPosition => ({
  textPos,
  word,
  paraTextPos,
  paraIndex,
})

export const updateWordBoundaryIndicator: PageMethods['updateWordBoundaryIndicator'] = ({
  isAutoScrollEnabled,
  chunkId,
  position,
}) => {
  const boundaries = wordBoundaries[chunkId]
  if (!boundaries) {
    portalGate.emit('fetch-word-boundaries')
    return
  }
  const boundary = findWordBoundary(boundaries, position)
  if (!boundary) {
    return
  }
  spokenChunkId = chunkId
  const manager = getScrollingManager('updateWordBoundaryIndicator')
  const chunkIndex = findChunkIndex(chunkId)
  if (chunkIndex !== manager.currentChunkIndex) {
    hideWordBoundaryIndicator()
    if (isAutoScrollEnabled) {
      manager.setNewChunkIndex(chunkIndex)
    }
    return
  }
  const word = findSpokenWord(manager.currentChunkElement!, toTtsPosition(boundary))
  const isSameWord =
    word &&
    spokenRange?.startContainer === word.startContainer &&
    spokenRange.startOffset === word.startOffset
  if (!word || isSameWord) {
    return
  }
  spokenRange = word
  showIndicator(word)
  if (isAutoScrollEnabled) {
    manager.scrollViewportToCurrentTTSLocation(word)
  }
  portalGate.emit('tts-indicator-moved', { currentScrollPositionData: measure(word, chunkIndex) })
}

export function hideWordBoundaryIndicator(): void {
  spokenRange = undefined
  for (const part of ['ttsPositionStart', 'ttsPositionEnd'] as const) {
    const indicator = getSkeletonElement(part)
    if (indicator) {
      indicator.style.display = 'none'
    }
  }
}

/** A word that is broken over two lines takes both indicators. */
function showIndicator(word: Range): void {
  const rects = [...word.getClientRects()].filter(({ width }) => width > 0)
  const { scrollTop = 0, scrollLeft = 0 } = document.scrollingElement ?? {}
  for (const [index, part] of (['ttsPositionStart', 'ttsPositionEnd'] as const).entries()) {
    const indicator = getSkeletonElement(part)
    const rect = rects[index]
    if (!indicator) {
      continue
    }
    indicator.classList.toggle('tts-position-indicator--with-transition', index === 0)
    Object.assign(indicator.style, {
      display: rect ? 'flex' : 'none',
      ...(rect && {
        top: `${rect.top + scrollTop}px`,
        width: `${rect.width}px`,
        height: `${rect.height}px`,
        transform: `translateX(${rect.left + scrollLeft}px)`,
      }),
    })
  }
}

const findChunkIndex = (chunkId: string) =>
  getAllWebviewDocumentChunks().findIndex(({ id }) => id === chunkId)

/** How far down its chunk the word stands. */
function measure(word: Range, chunkIndex: number): PagePosition {
  const container = getScrollingManager('tts').currentChunkElement!.getBoundingClientRect()
  const depth = (word.getBoundingClientRect().top - container.top) / container.height
  return { chunkIndex, scrollDepthWithinChunk: Math.min(1, Math.max(0, depth || 0)) }
}

function findWord(position: TtsPosition): Range | undefined {
  const manager = getScrollingManager('tts')
  const isOnScreen =
    spokenChunkId === undefined || findChunkIndex(spokenChunkId) === manager.currentChunkIndex
  return isOnScreen ? findSpokenWord(manager.currentChunkElement!, position) : undefined
}

export async function scrollToTtsPosition(
  chunkId: string,
  position: TtsPosition,
  isSmooth: boolean,
): Promise<void> {
  const manager = getScrollingManager('scrollToTtsPosition')
  const index = findChunkIndex(chunkId)
  if (index < 0) {
    throw new ScrollingManagerError(`There is no chunk "${chunkId}"`)
  }
  await manager.setNewChunkIndex(index)
  const word = findSpokenWord(manager.currentChunkElement!, position)
  if (!word) {
    throw new ScrollingManagerError('The spoken word is not in the text')
  }
  await manager._scrollToRangeOrElement(word, undefined, isSmooth ? 'smooth' : 'instant')
}

export function getScrollDataForTTSPosition(position: TtsPosition): PagePosition | undefined {
  const word = findWord(position)
  return word && measure(word, getScrollingManager('tts').currentChunkIndex)
}

/** Takes the paragraph that is being read. */
export function createHighlightAtTtsPosition(position: TtsPosition): void {
  const speakable = pageWindow.tts?.ttsAbleElements ?? []
  const word = findWord(position)
  const paragraph = getClosestHTMLElement(word?.startContainer, (element) =>
    speakable.includes(element),
  )
  if (paragraph) {
    const token = String(Math.random())
    // Stored HTML is cleaned of this attribute.
    paragraph.setAttribute('data-double-click-token', token)
    portalGate.emit('create-highlight', { selector: `[data-double-click-token="${token}"]` })
  }
}

/** Starts with the first paragraph whose beginning is on the screen. */
export function playTtsFromCurrentScrollPosition(): void {
  const container = getScrollingManager('playTts').currentChunkElement
  const chunkId = container?.dataset['chunkId']
  if (!container || !chunkId) {
    return
  }
  const elements = getSpeakableElements(container)
  const top = pageWindow.safeAreaMargins?.top ?? 0
  const elementIndex = Math.max(
    0,
    elements.findIndex((element) => element.getBoundingClientRect().top >= top),
  )
  const boundary = wordBoundaries[chunkId]?.find(([, , , , index]) => index >= elementIndex)
  portalGate.emit('play-tts-from-element', { elementIndex, chunkId, position: boundary?.[0] ?? 0 })
}
