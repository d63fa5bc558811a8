import { useEffect, useRef, useState } from 'react'
import type { InitialPositionData, PageInitOptions } from '#/content-frame/messages'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { WebviewChunkSet } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { captureException } from '#/platform/crashReporter'
import type { ContentFrameOperations } from '#/reading/puppeteer/contentFrameOperations'
import {
  ContentFrameStatus,
  DESTROYED,
  getContentFrameInfo,
  runContentFrameStatusChangingOperation,
  useContentFrameStatus,
} from '#/reading/puppeteer/contentFrameStatus'

const logger = makeLogger('useOpenContentFrame')

const MOST_TRIES = 3
/** Doubled after every failure. */
const FIRST_PAUSE_MS = 250

export interface OpeningOptions
  extends Pick<PageInitOptions, 'docId' | 'sanitizationOptions' | 'isPaginatedMode'> {
  operations: Pick<ContentFrameOperations, 'init' | 'destroy'>
  containerNodeSelector: string
  sourceUrl?: string
  chunks?: WebviewChunkSet
  isActive: boolean
  findInitialPosition?: (docId: string) => Promise<InitialPositionData>
  /** Until the page has announced itself. */
  shouldBlockContentFrameInitialization?: boolean
  shouldManageChunkedContent?: boolean
  shouldProgressivelyRenderHighlights?: boolean
  /** The document could not be opened, and won't be tried again. */
  onOpeningFailed?: () => void
}

/**
 * Opens the document in the page, and closes it when another one comes or the reader leaves: once the
 * page has answered for the highlights that they made before.
 */
export function useOpenContentFrame(
  options: OpeningOptions,
  highlightsInTheMaking: ReadonlySet<Promise<unknown>>,
): void {
  const { docId, containerNodeSelector } = options
  const status = useContentFrameStatus()
  const latest = useLiveValueRef(options)
  const failures = useRef(0)
  const hasLeft = useRef(false)
  const [triesAgain, setTriesAgain] = useState(0)
  const reasonToWait = getReasonToWait(options)

  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): each document has all its tries
  useEffect(() => {
    failures.current = 0
  }, [docId])

  // biome-ignore lint/correctness/useExhaustiveDependencies(triesAgain): it counts the failures that are followed by another try
  useEffect(() => {
    if (status === ContentFrameStatus.Initialized) {
      const opened = getContentFrameInfo().stateAtTimeOfInitialization
      const isOther =
        opened?.docId !== docId ||
        (containerNodeSelector !== '' && opened?.containerNodeSelector !== containerNodeSelector)
      if (isOther) {
        // What is to be opened instead follows when the status has changed.
        void close(latest.current.operations, highlightsInTheMaking)
      }
      return
    }
    if (status !== ContentFrameStatus.Destroyed || failures.current >= MOST_TRIES) {
      return
    }
    if (reasonToWait) {
      logger.debug('Not opening the document yet', { reasonToWait })
      return
    }
    const pause = failures.current && FIRST_PAUSE_MS * 2 ** (failures.current - 1)
    const onFailure = (error: unknown) => {
      failures.current++
      if (failures.current === MOST_TRIES) {
        captureException(error, { docId })
        latest.current.onOpeningFailed?.()
      }
      setTriesAgain((count) => count + 1)
    }
    const openUnlessLeft = async () => {
      const { operations } = latest.current
      // On a busy device this comes before the last failure is drawn.
      if (failures.current >= MOST_TRIES) {
        return
      }
      await open(latest.current, onFailure)
      if (hasLeft.current) {
        // Left while the page was still at it: the same document would count as open next time.
        await close(operations, highlightsInTheMaking)
      }
    }
    const timer = setTimeout(openUnlessLeft, pause)
    return () => clearTimeout(timer)
  }, [status, docId, containerNodeSelector, reasonToWait, triesAgain, highlightsInTheMaking])

  useEffect(() => {
    hasLeft.current = false
    return () => {
      hasLeft.current = true
      void close(latest.current.operations, highlightsInTheMaking)
    }
  }, [highlightsInTheMaking])
}

function getReasonToWait({
  docId,
  isActive,
  shouldBlockContentFrameInitialization,
  chunks,
}: OpeningOptions): string | undefined {
  if (!isActive) {
    return 'inactive'
  }
  if (!docId) {
    return 'no document ID'
  }
  if (shouldBlockContentFrameInitialization) {
    return 'shouldBlockContentFrameInitialization'
  }
  const isFetched =
    !chunks || (chunks.document.length > 0 && chunks.style.every(({ content }) => content !== null))
  return isFetched ? undefined : 'content chunks are present but have not been fetched yet.'
}

async function open(
  {
    operations,
    containerNodeSelector,
    docId,
    sourceUrl,
    chunks,
    shouldManageChunkedContent,
    shouldProgressivelyRenderHighlights = false,
    sanitizationOptions,
    isPaginatedMode = false,
    findInitialPosition,
  }: OpeningOptions,
  onFailure: (error: unknown) => void,
): Promise<void> {
  if (getContentFrameInfo().status !== ContentFrameStatus.Destroyed) {
    return
  }
  await runContentFrameStatusChangingOperation(
    {
      status: ContentFrameStatus.Initialized,
      stateAtTimeOfInitialization: { containerNodeSelector, docId },
    },
    async () =>
      operations.init({
        chunks: shouldManageChunkedContent ? chunks : undefined,
        containerNodeSelector,
        docId,
        documentUrl: sourceUrl,
        sanitizationOptions,
        shouldProgressivelyRender: shouldProgressivelyRenderHighlights,
        isPaginatedMode,
        initialPositionData: docId ? await findInitialPosition?.(docId) : undefined,
      }),
  ).then(() => appEventEmitter.emit('content-frame:initialized'), onFailure)
}

/** Nothing while the page is in transition: whoever drives it next finds what it was opened for. */
async function close(
  operations: Pick<ContentFrameOperations, 'destroy'>,
  highlightsInTheMaking: ReadonlySet<Promise<unknown>>,
): Promise<void> {
  if (getContentFrameInfo().status !== ContentFrameStatus.Initialized) {
    return
  }
  await runContentFrameStatusChangingOperation(DESTROYED, async () => {
    await Promise.allSettled(highlightsInTheMaking)
    await operations.destroy()
  }).catch(() => {
    // Written down there; the status has gone back, so that it is tried again.
  })
}
