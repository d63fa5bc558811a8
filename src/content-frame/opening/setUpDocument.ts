/*
 * Opens a document whose text is already in the page, and clears it away again. Opening wires
 * scrolling, pictures, links and players at once, then waits for a frame, scrolls to the place
 * asked for, and uncovers the root after that. The two halves share `contentSetUp`, whose signal
 * ends the listeners on the content, and `pageWindow.s`, by which the late half of an opening
 * notices that its manager is no longer the current one.
 */
import { drawEndOfReadingButton } from '#/content-frame/chrome/endOfReadingButton'
import {
  removeTruncatedArticleMessage,
  setupFailedHighlightsMessage,
  setupLinkHandling,
} from '#/content-frame/chrome/headerChrome'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { watchPlayers } from '#/content-frame/listening/players'
import {
  destroyReadAlong,
  hideWordBoundaryIndicator,
  isDocumentTtsable,
  scrollToTtsPosition,
} from '#/content-frame/listening/readAlong'
import {
  destroyYoutubeTeleprompter,
  initYouTubeTeleprompter,
} from '#/content-frame/listening/transcript'
import type { InitialPositionData } from '#/content-frame/messages'
import { destroyTableOfContents } from '#/content-frame/navigation/tableOfContents'
import { setUpContent } from '#/content-frame/opening/setUpContent'
import { getSkeletonElement, getSkeletonElementOrThrow } from '#/content-frame/opening/skeleton'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { pageWindow } from '#/content-frame/pageWindow'
import { destroyImages, setupImages } from '#/content-frame/pictures/images'
import { convertCanonicalPositionToChunkAware } from '#/content-frame/positions/canonicalPositions'
import {
  type AnyScrollingManager,
  destroyScrollingManager,
  initScrollingManager,
} from '#/content-frame/scrolling/scrollingManagers'
import type { ReadingPosition } from '#/foundations/documents/documentTypes'

const logger = makeWebviewLogger('setUpDocument')

/** The scrolling that the placing itself causes is over by then. */
const REPORTS_START_AFTER_MS = 200

let contentSetUp: AbortController | undefined

/** Wires the document that was just laid out; it appears once it stands at its place. */
export function mobileInitDocument(
  isPaginatedMode: boolean,
  initialPositionData: InitialPositionData,
): void {
  const documentRoot = getSkeletonElementOrThrow('documentRoot')
  destroyScrollingManager()
  const manager = initScrollingManager(isPaginatedMode)
  drawEndOfReadingButton()
  setupImages()
  // An aborted controller stays aborted, so each opening needs a fresh one: listeners added with a
  // spent signal would not be attached at all.
  contentSetUp = new AbortController()
  setUpContent(contentSetUp.signal)
  watchPlayers(contentSetUp.signal)
  setupLinkHandling()
  setupFailedHighlightsMessage()
  initYouTubeTeleprompter()
  hideWordBoundaryIndicator()
  manager.init()
  manager._debugInitialScrollPosition = initialPositionData
  // Where the page is while it is being placed is not where the reader is.
  manager.disableScrollEvents()

  requestAnimationFrame(async () => {
    const { initialReadPosition, initialScrollPosition } = initialPositionData
    await scrollToInitialPosition(manager, initialPositionData)
    // The scrolling is awaited, so a closing can come in between. Going on would set
    // `documentLoaded` and uncover the root for a text that is gone.
    if (pageWindow.s !== manager) {
      // The document was closed meanwhile.
      return
    }
    manager.setReadingPosition(initialReadPosition)
    pageWindow.documentLoaded = true
    pageEventEmitter.emit('document-placed')
    portalGate.emit('report-is-chunked-epub', manager.isChunked)
    portalGate.emit('is-document-ttsable', isDocumentTtsable())
    setTimeout(() => manager.enableScrollEvents(), REPORTS_START_AFTER_MS)
    documentRoot.classList.remove('transparent')
    portalGate.emit('doc-content-loaded', {
      initialScrollDepth: initialScrollPosition?.scrollDepth || 0,
      initialReadingDepth: initialReadPosition?.scrollDepth || 0,
      serializedPosition:
        manager.computeSerializedPositionFromCenteredElement()?.serializedPosition,
    })
  })
}

/** A place that can't be found any more must not keep the document from opening. */
async function scrollToInitialPosition(
  manager: AnyScrollingManager,
  { initialTtsPosition, initialScrollPosition }: InitialPositionData,
): Promise<void> {
  // Three places are tried in turn: the TTS position, the last scroll position, the start. A
  // success returns; an error is logged and falls through to the next. So the promise doesn't
  // reject, and the caller goes on to uncover the page even if all three fail.
  if (initialTtsPosition) {
    try {
      await scrollToTtsPosition(initialTtsPosition.chunkId, initialTtsPosition, false)
      return
    } catch (error) {
      logger.error('Could not scroll to TTS position', { error: String(error), initialTtsPosition })
    }
  }
  try {
    if (initialScrollPosition && !isStartOfDocument(initialScrollPosition)) {
      await manager.scrollToReadingPosition(initialScrollPosition)
      return
    }
  } catch (error) {
    logger.error('Could not scroll to the last position', { error: String(error) })
  }
  try {
    await manager.scrollToStartOfDocument()
  } catch (error) {
    logger.error('Could not scroll to the start', { error: String(error) })
  }
}

/** Chunks without words may have left the depth at 0. */
function isStartOfDocument({ scrollDepth, serializedPosition }: ReadingPosition): boolean {
  const root = getSkeletonElementOrThrow('documentTextContent')
  const place = serializedPosition && convertCanonicalPositionToChunkAware(serializedPosition, root)
  // Depth 0 with a place in chunk 3 is not the start, which is why the place is looked up as well.
  // Depth 0 in chunk 0, or with no place to go by, is the start; a depth of 0.2 is not, whatever
  // the chunk.
  return scrollDepth === 0 && !(place && place.chunkIndex > 0)
}

export function mobileDestroyContent(): void {
  // Comes first, so that the listeners for chunks and loading pictures are gone before the parts
  // they call into are taken down.
  contentSetUp?.abort()
  destroyTableOfContents()
  destroyYoutubeTeleprompter()
  destroyReadAlong()
  destroyScrollingManager()
  destroyImages()
  removeTruncatedArticleMessage()
  // Hidden before the text is emptied, and so until the next opening has placed its document.
  // These lookups don't throw: closing goes on without the elements.
  getSkeletonElement('documentRoot')?.classList.add('transparent')
  getSkeletonElement('documentTextContent')?.replaceChildren()
  pageWindow.documentLoaded = false
}
