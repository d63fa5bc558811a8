/*
 * Joins the app's events and the page's events to the work on highlights, for as long as the
 * component is mounted. Opening the page and keeping its highlights drawn are left to two hooks,
 * and a third sends chunk content. The listeners stay registered while props change, because each
 * builds its view from a live ref when it is called. Highlights being made or resized are
 * collected in a set that the opening hook shares, and a failure among them reaches the asker as
 * null.
 */
import { memo, useEffect, useState } from 'react'
import type { PageEvents } from '#/content-frame/messages'
import { getDocument } from '#/documents/stateGetters'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { captureException } from '#/platform/crashReporter'
import { getReadableText } from '#/reading/panels/notebook/highlightBlocks'
import {
  ContentFrameStatus,
  getContentFrameInfo,
  useContentFrameStatus,
} from '#/reading/puppeteer/contentFrameStatus'
import {
  explainLongestHighlight,
  type HighlightArguments,
  type HighlightedView,
  highlight,
  highlightMatchingTextBlocks,
  resizeHighlight,
} from '#/reading/puppeteer/selectionHighlights'
import {
  type HighlightsInPageOptions,
  useHighlightsInPage,
} from '#/reading/puppeteer/useHighlightsInPage'
import { type OpeningOptions, useOpenContentFrame } from '#/reading/puppeteer/useOpenContentFrame'
import { getDefaultGlobalState } from '#/store/state/defaultState'
import { globalState } from '#/store/state/globalState'
import { setHighlightResizeState } from '#/store/transientState'

const logger = makeLogger('BaseContentFramePuppeteer')

/**
 * `operations` comes in with the highlight options, which is why the opening options can go
 * without it. `canShowHighlights` is taken out of them to be declared again as optional.
 */
export interface ContentFramePuppeteerProps
  extends Omit<OpeningOptions, 'operations'>,
    Omit<HighlightsInPageOptions, 'canShowHighlights'>,
    Pick<HighlightedView, 'preCreateOrResizeHighlight'> {
  /** The same as `isActive` when it isn't given. */
  canShowHighlights?: boolean
  /** Every finished selection becomes a highlight by itself. */
  isAutoHighlightingEnabled?: boolean
  /** The page needs the content of a chunk, or no longer does. */
  setChunkContentState?: (chunkId: string, state: 'loaded' | 'unloaded') => void
}

/** Drives the view that shows the open document; draws nothing itself. */
export const BaseContentFramePuppeteer = memo(function BaseContentFramePuppeteer(
  props: ContentFramePuppeteerProps,
) {
  const { operations, isActive, canShowHighlights = isActive } = props
  // The set is changed in place and never replaced, so adding to it neither renders anything nor
  // makes the effect below register its listeners again.
  const [highlightsInTheMaking] = useState(() => new Set<Promise<unknown>>())
  useOpenContentFrame(props, highlightsInTheMaking)
  useHighlightsInPage({ ...props, canShowHighlights })
  useChunkContent(props)

  // The resolved `canShowHighlights` has to follow the spread, or a listener would find undefined
  // where the prop was not given.
  const latest = useLiveValueRef({ ...props, canShowHighlights })
  useEffect(() => {
    // Called for each request, so that it describes the document open at that moment. A document
    // counts as split from two chunks on; with one, or with no chunks at all, `isSplit` is false.
    const getView = (): HighlightedView => ({
      ...latest.current,
      docId: latest.current.docId,
      sourceUrl: latest.current.sourceUrl,
      isSplit: (latest.current.chunks?.document.length ?? 0) > 1,
    })
    // The promise enters the set before anything is awaited and leaves it in `finally`, so it is
    // there just while the work is pending. The set holds the original promise, which may still
    // reject; only the returned one turns failure into null.
    const make = async <Result,>(making: Promise<Result>) => {
      highlightsInTheMaking.add(making)
      try {
        return await nullOnFailure(making)
      } finally {
        highlightsInTheMaking.delete(making)
      }
    }
    const highlightHere = (highlightArguments?: HighlightArguments) =>
      make(highlight(getView(), highlightArguments))

    // Each key is the name of an event. The functions are created once per run of the effect, so
    // the cleanup can pass `off` the very ones that `on` was given.
    const appListeners = {
      highlight: highlightHere,
      highlightMatchingTextBlocks: (blocks: Parameters<typeof highlightMatchingTextBlocks>[1]) =>
        nullOnFailure(highlightMatchingTextBlocks(getView(), blocks)),
      getContentFromHighlightId: async (id: string) =>
        getReadableText((await getDocument<Highlight>(id)) ?? {}),
      getHighlightIdsInSelector: operations.getHighlightIdsInSelector,
      'highlight-activated': operations.onHighlightActivated,
      'highlight-deactivated': () => operations.onHighlightDeactivated(),
    }
    const pageListeners: PageListeners = {
      'valid-selection-completed': ({ isAltPressed = false, ...selection }) => {
        const { isAutoHighlightingEnabled = false } = latest.current
        // Asked of the shared status directly, since the page may have begun to close after the
        // last render.
        const isOpen = getContentFrameInfo().status === ContentFrameStatus.Initialized
        if (!latest.current.canShowHighlights || !isOpen) {
          return
        }
        const { status, idOfHighlightBeingResized } = globalState.getState().highlightResizeState
        // A resize under way takes precedence: the finished selection then sets the new bounds of
        // that highlight and doesn't create a second one, whatever the automatic setting says.
        if (status !== 'inactive' && idOfHighlightBeingResized) {
          void operations.readingPage?.onResizeHighlightUserInteractionFinished()
          void make(resizeHighlight(getView(), { highlightId: idOfHighlightBeingResized }))
        } else if (isAutoHighlightingEnabled !== isAltPressed) {
          // Alt reverses the setting. With automatic highlighting on, a plain selection gets here
          // and one made with Alt does not; with it off, only a selection made with Alt does.
          void highlightHere({
            selectionInfo: selection.selectionInfoExpandedToHighlightBounds,
            userInteraction: 'selectionchange',
          })
        }
      },
      'too-long-selection-completed': explainLongestHighlight,
      'element-double-clicked': ({ selectionInfo }) =>
        void highlightHere({ selectionInfo, userInteraction: 'double-tap' }),
      'create-highlight': (highlightArguments) => void highlightHere(highlightArguments),
      'highlight-clicked': (click) => appEventEmitter.emit('content-frame:click', click),
      'content-moved': () => appEventEmitter.emit('content-frame:content-moved'),
      'highlight-resize-state-updated': (state) => void setHighlightResizeState(state),
      'chunk-entered-viewing-window': (chunkId) =>
        latest.current.setChunkContentState?.(chunkId, 'loaded'),
      'chunk-exited-viewing-window': (chunkId) =>
        latest.current.setChunkContentState?.(chunkId, 'unloaded'),
    }

    for (const [name, listener] of Object.entries(appListeners)) {
      appEventEmitter.on(name, listener)
    }
    for (const [name, listener] of entriesOf(pageListeners)) {
      operations.addContentFrameEventListener(name, listener)
    }
    // Runs on unmount and also before a change of `operations` registers everything anew, so no
    // event is answered twice.
    return () => {
      for (const [name, listener] of Object.entries(appListeners)) {
        appEventEmitter.off(name, listener)
      }
      for (const [name, listener] of entriesOf(pageListeners)) {
        operations.removeContentFrameEventListener(name, listener)
      }
      // Nobody hears the page any more when it takes the handles off the highlight that was chosen.
      void setHighlightResizeState(getDefaultGlobalState().highlightResizeState)
    }
  }, [operations, highlightsInTheMaking])

  return null
})

/**
 * Ties each listener to the payload of its own event; every name is optional, so that only some of
 * the events need a listener.
 */
type PageListeners = { [Name in keyof PageEvents]?: (payload: PageEvents[Name]) => void }

/** The name and the listener belong together, which the type of a list can't say. */
const entriesOf = (listeners: PageListeners) =>
  Object.entries(listeners) as [keyof PageEvents, (payload: unknown) => void][]

/** Whoever asked learns that no highlight was made; nobody waits for most of them. */
async function nullOnFailure<Result>(making: Promise<Result>): Promise<Result | null> {
  try {
    // The `await` is needed here: returning the bare promise would let its rejection pass by the
    // `catch`.
    return await making
  } catch (error) {
    logger.error('No highlight was made', { error: String(error) })
    captureException(error)
    return null
  }
}

/**
 * Sends the chunks to an open page again whenever they or the sanitization options change.
 */
function useChunkContent({
  operations,
  docId,
  chunks,
  sanitizationOptions,
  shouldManageChunkedContent,
}: ContentFramePuppeteerProps): void {
  // Subscribing to the status makes the effect run again once the page is ready, for chunks that
  // were there before it.
  const status = useContentFrameStatus()
  useEffect(() => {
    // Ready is not enough: if the props have moved on to document B while the page is still open
    // for A, B's chunks are held back until the page has been opened for B. An empty list of
    // chunks is not sent either.
    const isWanted =
      shouldManageChunkedContent &&
      status === ContentFrameStatus.Initialized &&
      // The one before may still be open.
      getContentFrameInfo().stateAtTimeOfInitialization?.docId === docId &&
      chunks?.document.length &&
      sanitizationOptions
    if (isWanted) {
      void operations.readingPage?.updateChunkedContent(chunks.document, sanitizationOptions)
    }
  }, [operations, status, docId, chunks, sanitizationOptions, shouldManageChunkedContent])
}
