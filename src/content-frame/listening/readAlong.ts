import { mapValues, sortedLastIndexBy } from 'lodash-es'
import {
  forceContentLoadForChunk,
  getAllWebviewDocumentChunks,
  getChunkContainerElements,
} from '#/content-frame/chunks/chunkedContent'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { removeWordJoiners } from '#/content-frame/highlights/markup'
import {
  findSpokenParagraph,
  findSpokenWord,
  findWordIn,
  getRangeOfParagraph,
  getSpeakableElements,
  getSpokenParagraphs,
  type SpokenParagraph,
} from '#/content-frame/listening/speakableElements'
import type { PageMethods, PagePosition, SpokenPlace } from '#/content-frame/messages'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'
import { getCharacterOffset } from '#/content-frame/ranges/ranges'
import { clearSelection, isChoosingText } from '#/content-frame/ranges/selections'
import { isOnScreen } from '#/content-frame/scrolling/isOnScreen'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'
import { getSelectionInfoFromRange } from '#/content-frame/selection/selectionInfo'
import type { TtsPosition, WordBoundary } from '#/foundations/documents/documentTypes'

/** The page while its document is read aloud: the spoken word is underlined and kept in view. */

const logger = makeWebviewLogger('readAlong')

/** An entry of the tables that is no word. */
const END_MARKER = 'e'

let wordBoundaries: Record<string, WordBoundary[]> = {}
/** The word that was looked for last, and whether the page went after it. */
let spoken:
  | { boundary: WordBoundary; range: Range | undefined; isFollowed: boolean; isPaused: boolean }
  | undefined
let isChangingChunk = false

export function setTtsWordBoundariesForVoice(boundaries: Record<string, WordBoundary[]>): void {
  wordBoundaries = mapValues(boundaries, (words) =>
    words.filter(([, , word]) => word !== END_MARKER),
  )
}

export function destroyReadAlong(): void {
  wordBoundaries = {}
  hideWordBoundaryIndicator()
}

export function populateOrRepopulateTTSAbleElements(container: Element | undefined): void {
  if (pageWindow.tts) {
    pageWindow.tts.ttsAbleElements = container ? getSpeakableElements(container) : []
  }
}

/** A book may open on a cover without words. */
export const isDocumentTtsable = (): boolean =>
  Boolean(pageWindow.tts?.ttsAbleElements.length) ||
  (getScrollingManager('isDocumentTtsable').isChunked &&
    getAllWebviewDocumentChunks().some(({ word_count }) => Boolean(word_count)))

/** The last word that has begun. */
const findWordBoundary = (boundaries: WordBoundary[], position: number): WordBoundary | undefined =>
  boundaries[sortedLastIndexBy<readonly unknown[]>(boundaries, [position], ([start]) => start) - 1]

const toTtsPosition = ([, textPos, word, paraTextPos, paraIndex]: WordBoundary): TtsPosition => ({
  textPos,
  word,
  paraTextPos,
  paraIndex,
})

/** Called many times a second, also in a pause: so the mark keeps up with whatever moves its word. */
export const updateWordBoundaryIndicator: PageMethods['updateWordBoundaryIndicator'] = ({
  isAutoScrollEnabled,
  isPaused,
  wasHeard,
  chunkId,
  position,
}) => {
  const boundaries = wordBoundaries[chunkId]
  if (!boundaries) {
    portalGate.emit('fetch-word-boundaries')
    return
  }
  const boundary = findWordBoundary(boundaries, position)
  const chunkIndex = findChunkIndex(chunkId)
  if (!boundary || chunkIndex < 0 || isChangingChunk) {
    return
  }
  const manager = getScrollingManager('updateWordBoundaryIndicator')
  const isShown = chunkIndex === manager.currentChunkIndex
  const isNew = spoken?.boundary !== boundary
  if (spoken && isAutoScrollEnabled && !isPaused && (!spoken.isFollowed || spoken.isPaused)) {
    // Who asks the voice to go on has chosen enough; words left selected would hold the text back for good.
    clearSelection()
  }
  // Who opens the document in a pause may have read on elsewhere, and stays there.
  const shouldFollow =
    isAutoScrollEnabled &&
    !isChoosingText() &&
    (spoken ? isNew || !spoken.isFollowed : !isPaused || wasHeard === true)
  // Drawing a highlight, or loading the chunk again, takes the word out of its range.
  const range = !isShown
    ? undefined
    : !isNew && spoken?.range?.collapsed === false
      ? spoken.range
      : findSpokenWord(manager.currentChunkElement!, toTtsPosition(boundary))
  spoken = { boundary, range, isFollowed: isAutoScrollEnabled, isPaused }

  if (shouldFollow && range) {
    manager.followedWord = range
    manager.scrollViewportToCurrentTTSLocation(range)
  } else if (shouldFollow && !isShown) {
    void followIntoChunk(chunkId, boundary)
  }
  showIndicator(range)
  if (isNew) {
    const scrollDepthWithinChunk = range
      ? manager.getDepthOf(range)
      : position / boundaries.at(-1)![0]
    portalGate.emit('tts-indicator-moved', {
      currentScrollPositionData: {
        chunkIndex,
        scrollDepthWithinChunk: Math.min(1, scrollDepthWithinChunk),
      },
    })
  }
}

async function followIntoChunk(chunkId: string, boundary: WordBoundary): Promise<void> {
  isChangingChunk = true
  try {
    await scrollToTtsPosition(chunkId, toTtsPosition(boundary), false)
  } catch (error) {
    // The next word tries again.
    logger.warn('Could not follow the voice into another chunk', { error: String(error) })
  } finally {
    isChangingChunk = false
  }
}

export function hideWordBoundaryIndicator(): void {
  spoken = undefined
  showIndicator(undefined)
}

/** A word that is broken over two lines takes both indicators. */
function showIndicator(word: Range | undefined): void {
  // While a page turns, its words are not yet where they will be.
  const isTurning = getSkeletonElement('documentRoot')
    ?.getAnimations()
    .some((animation) => (animation as CSSTransition).transitionProperty === 'transform')
  const rects = (word && !isTurning ? getLineBoxes(word) : []).filter(
    ({ width, left, right }) => width > 0 && right > 0 && left < innerWidth,
  )
  for (const [index, part] of (['ttsPositionStart', 'ttsPositionEnd'] as const).entries()) {
    const indicator = getSkeletonElement(part)
    const rect = rects[index]
    if (!indicator) {
      continue
    }
    indicator.classList.toggle('tts-position-indicator--with-transition', index === 0)
    indicator.style.display = rect ? 'flex' : 'none'
    const origin = indicator.offsetParent?.getBoundingClientRect()
    if (rect && origin) {
      Object.assign(indicator.style, {
        top: `${rect.top - origin.top}px`,
        width: `${rect.width}px`,
        height: `${rect.height}px`,
        transform: `translateX(${rect.left - origin.left}px)`,
      })
    }
  }
}

/** One for each line: a word that is partly bold or highlighted has several boxes side by side. */
function getLineBoxes(word: Range): DOMRect[] {
  const lines: DOMRect[] = []
  for (const rect of word.getClientRects()) {
    const line = lines.at(-1)
    if (line && Math.abs(line.bottom - rect.bottom) < rect.height / 2) {
      const left = Math.min(line.left, rect.left)
      line.width = Math.max(line.right, rect.right) - left
      line.x = left
    } else {
      lines.push(rect)
    }
  }
  return lines
}

const findChunkIndex = (chunkId: string) =>
  getAllWebviewDocumentChunks().findIndex(({ id }) => id === chunkId)

/** The reader may be in another chapter than the voice. */
async function loadSpokenChunk({ chunkId }: SpokenPlace): Promise<HTMLElement | undefined> {
  const container = getChunkContainerElements()[findChunkIndex(chunkId)]
  if (container && !container.hasChildNodes()) {
    await forceContentLoadForChunk(chunkId)
  }
  return container?.isConnected ? container : undefined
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

export async function getScrollDataForTTSPosition(
  place: SpokenPlace,
): Promise<PagePosition | undefined> {
  const container = await loadSpokenChunk(place)
  const word = container && findSpokenWord(container, place)
  if (!word) {
    return undefined
  }
  const manager = getScrollingManager('getScrollDataForTTSPosition')
  return {
    chunkIndex: findChunkIndex(place.chunkId),
    // A chunk that is not shown has no layout to measure.
    scrollDepthWithinChunk:
      container === manager.currentChunkElement
        ? manager.getDepthOf(word)
        : getCharacterOffset(word, container) / removeWordJoiners(container.textContent).length,
  }
}

/** Takes the paragraph that is being read. */
export async function createHighlightAtTtsPosition(place: SpokenPlace): Promise<void> {
  const container = await loadSpokenChunk(place)
  const paragraph = container && findSpokenParagraph(container, place)
  const selectionInfo =
    paragraph &&
    getSelectionInfoFromRange(getRangeOfParagraph(paragraph), {
      shouldExpandToHighlightBounds: true,
    })
  if (selectionInfo) {
    portalGate.emit('create-highlight', { selectionInfo })
  }
}

/**
 * Starts with the word where the reader is. Within a paragraph it is told by its time alone, with an
 * `elementIndex` of -1.
 */
export function playTtsFromCurrentScrollPosition(isAskedAgain = false): void {
  const manager = getScrollingManager('playTts')
  manager.returnFromTab()
  const container = manager.currentChunkElement
  const chunkId = container?.dataset['chunkId']
  if (!container || !chunkId) {
    return
  }
  const paragraphs = getSpokenParagraphs(container)
  const boundaries = wordBoundaries[chunkId] ?? []
  const next = findNextSpoken(paragraphs, boundaries)
  // What was heard to its last word is heard again, from what the screen shows.
  const lastWord = boundaries.filter(([, , word]) => word !== END_MARKER).at(-1)
  const isHeardOut = next.word !== undefined && next.word === lastWord
  const elementIndex = isHeardOut
    ? paragraphs.findIndex((texts) => isOnScreen(getRangeOfParagraph(texts)))
    : next.paragraph
  const firstWord = boundaries.find(([, , , , index]) => index >= elementIndex)
  const start = isHeardOut ? firstWord : (next.word ?? firstWord)
  portalGate.emit('play-tts-from-element', {
    elementIndex: start === firstWord ? elementIndex : -1,
    chunkId,
    position: start?.[0] ?? 0,
    isAskedAgain,
  })
}

/** What the reader has yet to read: the word, unless it has none, and the index of its paragraph. */
function findNextSpoken(
  paragraphs: SpokenParagraph[],
  boundaries: WordBoundary[],
): { word: WordBoundary | undefined; paragraph: number } {
  const first = getScrollingManager('findNextSpoken').findFirstToHear()
  const isAhead = (range: Range) => !first || range.comparePoint(first.node, first.offset) <= 0
  const reached = paragraphs.findIndex((texts) => isAhead(getRangeOfParagraph(texts)))
  const paragraph = reached < 0 ? Math.max(0, paragraphs.length - 1) : reached
  const word = boundaries.find((boundary) => {
    const index = boundary[4]
    const range = index >= paragraph && findWordIn(paragraphs[index] ?? [], toTtsPosition(boundary))
    return range && isAhead(range)
  })
  return { word, paragraph }
}
