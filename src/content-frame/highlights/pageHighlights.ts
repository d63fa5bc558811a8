import { pick } from 'lodash-es'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { forgetFocusOf, showAppearance } from '#/content-frame/highlights/appearance'
import { drawHighlight, eraseHighlight } from '#/content-frame/highlights/drawing'
import { findHighlightRange } from '#/content-frame/highlights/findHighlightRange'
import {
  areChunksLoaded,
  loadChunks,
  trackHighlight,
  untrackHighlight,
} from '#/content-frame/highlights/highlightChunks'
import {
  getHighlightElementsForId,
  getHighlightElementsInRange,
  getRangeOverElements,
} from '#/content-frame/highlights/highlightElements'
import { isHighlightElement } from '#/content-frame/highlights/markup'
import {
  resetHighlightResizeStateIfOneOf,
  resetHighlightResizeStateIfWaitingForRender,
} from '#/content-frame/highlights/resizing'
import {
  type HighlightToDraw,
  type KnownHighlight,
  KnownHighlightStatus,
} from '#/content-frame/messages'
import { getOpenDocument, getOpenDocumentOrThrow } from '#/content-frame/opening/openDocument'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { contractRange } from '#/content-frame/ranges/contractRange'
import {
  createRangeOverContents,
  createRangeOverNode,
  doRangesOverlap,
  getRangeIntersection,
  getRangeUnion,
  isRangeWithin,
} from '#/content-frame/ranges/ranges'
import {
  clearSelection,
  getFirstRangeFromSelectionIfNotEmpty,
} from '#/content-frame/ranges/selections'
import { isNearScreen } from '#/content-frame/scrolling/scrollingManagers'

/** The highlights that the app has given to the page, drawn or not. */

const logger = makeWebviewLogger('pageHighlights')

interface PageHighlight extends KnownHighlight {
  /** Those that it lies in; it can be drawn while all of them are in the page. */
  chunkIds: string[]
  /** Waits for the reader between these two elements of the text. */
  waitsIn?: [first: HTMLElement, last: HTMLElement]
}

const highlights = new Map<string, PageHighlight>()

export const getKnownHighlights = (): Record<string, KnownHighlight> =>
  Object.fromEntries(
    [...highlights].map(([id, highlight]) => [
      id,
      pick(highlight, 'id', 'content', 'html', 'location', 'status', 'renderedData'),
    ]),
  )

/** The one that the page was given first comes first: it takes up the others in a merge. */
export function getHighlightIdsInRange(range: Range): string[] {
  const touched = new Set(
    getHighlightElementsInRange(range).map((element) => element.dataset['highlightId']),
  )
  return [...highlights.values()]
    .filter((highlight) => touched.has(highlight.id) || waitsInRange(highlight, range))
    .map(({ id }) => id)
}

function waitsInRange(highlight: PageHighlight, range: Range): boolean {
  const { waitsIn } = highlight
  // Most of them lie elsewhere, and only these two elements need to be looked at.
  const around = waitsIn?.map(createRangeOverNode).reduce(getRangeUnion)
  const covered = around && doRangesOverlap(around, range) && findHighlightRange(highlight)
  return Boolean(covered && doRangesOverlap(covered, range))
}

/** Where it lies, drawn or not. */
export function getRangeOfHighlight(id: string): Range | undefined {
  const highlight = highlights.get(id)
  return highlight?.waitsIn
    ? findHighlightRange(highlight)
    : getRangeOverElements(getHighlightElementsForId(id))
}

/** What the last selection became, until the next press. */
let selectedId: string | undefined

export const getIdOfSelected = (): string | undefined => selectedId

export const forgetSelected = (): void => {
  selectedId = undefined
}

/** What was selected gives way to its highlight. Whoever selects more than that is not done yet. */
function clearSelectionAt(id: string, range: Range, selected: Range | null | undefined): void {
  // A headline above the text belongs to no highlight.
  const inText =
    selected &&
    getRangeIntersection(selected, createRangeOverContents(getOpenDocumentOrThrow().container))
  const words = inText && contractRange(inText)
  if (words && isRangeWithin(words, range)) {
    clearSelection()
    selectedId = id
  }
}

function draw(highlight: PageHighlight, selected?: Range | null): void {
  const { id } = highlight
  highlight.waitsIn = undefined
  eraseHighlight(id)
  const range = findRange(highlight)
  clearSelectionAt(id, range, selected)
  highlight.renderedData = drawHighlight(id, range)
  highlight.status = KnownHighlightStatus.Rendered
  showAppearance(id)
  resetHighlightResizeStateIfWaitingForRender(id)
}

function findRange(highlight: PageHighlight): Range {
  const range = findHighlightRange(highlight)
  if (!range) {
    highlight.status = KnownHighlightStatus.DeserializationFailed
    resetHighlightResizeStateIfWaitingForRender(highlight.id)
    throw new Error('Neither its place nor its words are in the text')
  }
  return range
}

function letWait(highlight: PageHighlight, selected?: Range | null): void {
  const range = findRange(highlight)
  clearSelectionAt(highlight.id, range, selected)
  const getElement = (node: Node) =>
    getClosestHTMLElement(node, (element) => !isHighlightElement(element))!
  highlight.waitsIn = [getElement(range.startContainer), getElement(range.endContainer)]
  highlight.status = KnownHighlightStatus.NonRendered
  highlight.renderedData = null
}

/**
 * Draws those that the reader may soon see. They are looked for all at once: each that is drawn makes
 * the browser lay out the text anew.
 */
export function drawHighlightsNearScreen(): void {
  const near = [...highlights.values()].filter(({ waitsIn }) => waitsIn && isNearScreen(...waitsIn))
  for (const highlight of near) {
    logFailure(highlight, () => draw(highlight))
  }
}

/** Draws it now, when the reader comes near, or when its chunks come into the page. */
function arrangeDrawing(
  highlight: PageHighlight,
  isWantedNow: boolean,
  selected?: Range | null,
): void {
  if (!areChunksLoaded(highlight.chunkIds)) {
    highlight.status = KnownHighlightStatus.UnrenderedInUnloadedChunk
  } else if (isWantedNow || !getOpenDocumentOrThrow().shouldProgressivelyRender) {
    draw(highlight, selected)
  } else {
    letWait(highlight, selected)
  }
}

/** False when it failed. */
function logFailure({ id }: HighlightToDraw, drawIt: () => void): boolean {
  try {
    drawIt()
    return true
  } catch (error) {
    logger.warn('A highlight could not be drawn', { id, error: String(error) })
    return false
  }
}

/** In place of what was known of the highlight. */
function add(highlight: HighlightToDraw, isWantedNow: boolean, selected: Range | null): void {
  const added: PageHighlight = {
    ...pick(highlight, 'id', 'content', 'html', 'location', 'offset'),
    status: KnownHighlightStatus.NonRendered,
    renderedData: null,
    chunkIds: trackHighlight(highlight.id, highlight.location, getOpenDocumentOrThrow().container),
  }
  highlights.set(added.id, added)
  arrangeDrawing(added, isWantedNow, selected)
}

/** Asked once for all of them: it makes the browser lay out the page. */
const getSelectedRange = () => getFirstRangeFromSelectionIfNotEmpty(getSelection())

/** Gives the ids of those that could not be drawn. */
export function addHighlights(toAdd: HighlightToDraw[], shouldRenderImmediately = false): string[] {
  getOpenDocumentOrThrow()
  const selected = getSelectedRange()
  const failed = toAdd
    .filter(({ id }) => !highlights.has(id))
    .filter(
      (highlight) =>
        !logFailure(highlight, () => add(highlight, shouldRenderImmediately, selected)),
    )
  drawHighlightsNearScreen()
  return failed.map(({ id }) => id)
}

/** They are drawn at their new places; the reader may be looking at them. */
export function enlargeHighlights(toEnlarge: HighlightToDraw[]): void {
  const selected = getSelectedRange()
  for (const highlight of toEnlarge) {
    logFailure(highlight, () => add(highlight, true, selected))
  }
}

/** Draws it even when it is far from the screen, or its chunks are not in the page. */
export async function renderHighlight(id: string): Promise<void> {
  const highlight = highlights.get(id)
  if (!highlight) {
    throw new Error('Unknown highlight ID')
  }
  if (highlight.status === KnownHighlightStatus.UnrenderedInUnloadedChunk) {
    await loadChunks(highlight.chunkIds)
  }
  if (highlights.get(id) === highlight && highlight.status !== KnownHighlightStatus.Rendered) {
    draw(highlight)
  }
}

function remove(id: string): void {
  highlights.delete(id)
  untrackHighlight(id)
  eraseHighlight(id)
}

export function removeHighlights(ids: string[] | 'all'): void {
  if (!getOpenDocument()) {
    return
  }
  const removed = ids === 'all' ? [...highlights.keys()] : ids
  resetHighlightResizeStateIfOneOf(removed)
  forgetFocusOf(removed)
  removed.forEach(remove)
  pageEventEmitter.emit('content-frame:highlights-removed')
}

/** New content has no highlights in it, also when it takes the place of the old. */
export function onChunkContentLoaded({
  chunkId,
  isNew,
}: {
  chunkId: string
  isNew: boolean
}): void {
  for (const highlight of highlights.values()) {
    const isMissing =
      highlight.chunkIds.includes(chunkId) &&
      (isNew ||
        highlight.status === KnownHighlightStatus.UnrenderedInUnloadedChunk ||
        getHighlightElementsForId(highlight.id).length === 0)
    if (isMissing && areChunksLoaded(highlight.chunkIds)) {
      logFailure(highlight, () => arrangeDrawing(highlight, false))
    }
  }
  drawHighlightsNearScreen()
}

export function onChunkContentUnloaded({ chunkId }: { chunkId: string }): void {
  for (const highlight of highlights.values()) {
    if (highlight.chunkIds.includes(chunkId)) {
      highlight.waitsIn = undefined
      highlight.status = KnownHighlightStatus.UnrenderedInUnloadedChunk
      highlight.renderedData = null
    }
  }
}
