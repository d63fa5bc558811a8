/*
 * Opens one document at a time in the page and takes it down again. Opening records the document
 * in shared state, starts laying out its chunks, attaches the listeners, and waits for the layout
 * last. One abort signal per document ties the listeners together, so that closing can detach them
 * in a single step. A failure while opening runs the same teardown as a normal close, and a second
 * document is refused until that teardown has cleared the shared state.
 */
import { destroyChunkedContent, initChunkedContent } from '#/content-frame/chunks/chunkedContent'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { resetAppearance } from '#/content-frame/highlights/appearance'
import { setPictureServer } from '#/content-frame/highlights/cleanUpHtml'
import { watchContentChanges } from '#/content-frame/highlights/contentChanges'
import { watchHighlights } from '#/content-frame/highlights/interactions'
import {
  drawHighlightsNearScreen,
  onChunkContentLoaded,
  onChunkContentUnloaded,
  removeHighlights,
} from '#/content-frame/highlights/pageHighlights'
import { resetHighlightResizeState, watchResizeHandles } from '#/content-frame/highlights/resizing'
import {
  forgetTargetOfOtherDocument,
  scrollToTargetHighlight,
} from '#/content-frame/highlights/scrollTarget'
import type { PageInitOptions } from '#/content-frame/messages'
import { watchEdgeSwipe } from '#/content-frame/navigation/edgeSwipe'
import { watchSidewaysTouch } from '#/content-frame/navigation/sidewaysTouch'
import { getOpenDocument, setOpenDocument } from '#/content-frame/opening/openDocument'
import { mobileDestroyContent, mobileInitDocument } from '#/content-frame/opening/setUpDocument'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { watchSelection } from '#/content-frame/selection/finishedSelections'
import { watchPresses } from '#/content-frame/selection/lastPress'

const logger = makeWebviewLogger('manager')

/**
 * Starts with an unused controller, so that destroy can abort it even if no document was ever
 * opened.
 */
let listening = new AbortController()

/** Opens a document in the page. */
export async function init({
  chunks,
  containerNodeSelector = 'body',
  docId,
  documentUrl = null,
  serverBaseUrl,
  sanitizationOptions,
  shouldProgressivelyRender = false,
  isPaginatedMode = false,
  initialPositionData,
}: PageInitOptions): Promise<void> {
  const container = document.querySelector<HTMLElement>(containerNodeSelector)
  if (!container) {
    throw new Error('No containerNode')
  }
  // A second call leaves the open document untouched and resolves without an error, so the caller
  // must destroy first to switch documents.
  if (getOpenDocument()) {
    logger.warn(
      "Content frame init exiting, already initialized (maybe it didn't get destroyed properly?)",
    )
    return
  }
  try {
    const category = sanitizationOptions?.category
    setOpenDocument({ container, docId, category, documentUrl, shouldProgressivelyRender })
    setPictureServer(serverBaseUrl)
    forgetTargetOfOtherDocument(docId)
    // Stays undefined when no chunks are given, and the await below then has nothing to wait for.
    let laidOut: Promise<void> | undefined
    if (chunks) {
      // Thrown inside the try, so the document recorded above is cleared again before the caller
      // sees the error.
      if (!sanitizationOptions) {
        throw new Error('programmer error: chunks but no sanitization options???')
      }
      laidOut = initChunkedContent(container, chunks, sanitizationOptions)
    }
    // The listeners are attached before the layout is awaited, so that chunks which load in the
    // meantime are noticed.
    listen(container)
    if (initialPositionData) {
      // Without waiting, so that the text appears in the very next frame.
      mobileInitDocument(isPaginatedMode, initialPositionData)
    }
    // A layout that fails later is caught here too, and ends in the same teardown.
    await laidOut
  } catch (error) {
    // What was begun must not be taken for the next document.
    destroy()
    throw error
  }
}

function listen(container: HTMLElement): void {
  // An aborted controller cannot be used again, so each document gets a new one.
  listening = new AbortController()
  const { signal } = listening
  watchPresses(signal)
  watchEdgeSwipe(signal)
  watchSidewaysTouch(signal)
  watchHighlights(container, signal)
  watchResizeHandles(container, signal)
  watchSelection(signal)
  watchContentChanges(container, signal)
  pageEventEmitter.on('chunk-content-loaded', onChunkContentLoaded)
  pageEventEmitter.on('chunk-content-unloaded', onChunkContentUnloaded)
  pageEventEmitter.on('screen-changed', drawHighlightsNearScreen)
  pageEventEmitter.on('document-placed', scrollToTargetHighlight)
  // The emitter is given no signal, so its handlers are taken off by hand. Each must be the same
  // function that was passed to "on"; a handler added above needs its counterpart here.
  signal.addEventListener('abort', () => {
    pageEventEmitter.off('chunk-content-loaded', onChunkContentLoaded)
    pageEventEmitter.off('chunk-content-unloaded', onChunkContentUnloaded)
    pageEventEmitter.off('screen-changed', drawHighlightsNearScreen)
    pageEventEmitter.off('document-placed', scrollToTargetHighlight)
  })
}

/** Leaves the page as it was before, also when something of it fails. */
export function destroy(): void {
  const errors: unknown[] = []
  // The order matters. Listeners go first, so that they do not react to the removals that follow.
  // The open document is cleared last: the steps before it can still look it up, and init refuses
  // a new document until it is gone.
  const steps = [
    () => listening.abort(),
    resetHighlightResizeState,
    () => removeHighlights('all'),
    resetAppearance,
    mobileDestroyContent,
    destroyChunkedContent,
    () => setOpenDocument(undefined),
  ]
  // Each step has its own try, so one failure does not keep the rest from running. If the second
  // and fifth steps fail, both errors are logged and the second step's error is thrown at the end.
  for (const step of steps) {
    try {
      step()
    } catch (error) {
      logger.error('Destroy: error', { error: String(error) })
      errors.push(error)
    }
  }
  if (errors.length > 0) {
    throw errors[0]
  }
}
