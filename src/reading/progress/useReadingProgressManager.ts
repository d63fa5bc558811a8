import { useCallback, useEffect, useRef } from 'react'
import type { PageEvents, ScrollPositionReport } from '#/content-frame/messages'
import type { PlaceBeforeAnew } from '#/documents/overrides'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { updateReadingPosition, updateScrollPosition } from '#/documents/reading/readingProgress'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { useAppEvent } from '#/foundations/useAppEvent'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { getReadDepth } from '#/reading/progress/initialPosition'
import { toReadingPosition } from '#/reading/progress/readingPosition'
import type { ReadingTracker } from '#/reading/progress/trackReading'
import { useReadingProgressTracking } from '#/reading/progress/useReadingProgressTracking'
import { globalState } from '#/store/state/globalState'

const logger = makeLogger('useReadingProgressManager')

/** The page has come to rest after a jump by then. */
const JUMP_SETTLE_MS = 20

/** In pages a turn moves many words at once, and the reader rests on every one. */
const IN_PAGES = { fastestReading: 1400, saveDelayMs: 300 }
const IN_ONE_SCROLL = { fastestReading: 1000, saveDelayMs: 2000 }

/**
 * Keeps the place that was read to, and offers the way back to it while the reader is elsewhere:
 * skimming, or in a document that opened far from it.
 */
export function useReadingProgressManager({
  doc,
  isTrackingAllowed,
  chunks,
  toggleBottomMenu,
}: {
  doc: Document | null
  isTrackingAllowed: boolean
  chunks: WebviewDocumentChunk[]
  toggleBottomMenu: (isOpen: boolean) => void
}) {
  const docId = doc?.id
  const lastRest = useRef<ScrollPositionReport>(undefined)
  /** What was read before the reader set it by hand. */
  const depthBeforeManual = useRef<number>(undefined)
  const latest = useLiveValueRef({ doc, chunks, isTrackingAllowed })
  const { tracker, readerState } = useReadingProgressTracking(doc, {
    isReadingTracked: isTrackingAllowed,
    totalWords: doc?.word_count ?? 0,
    ...(useIsDocInPaginatedMode(doc) ? IN_PAGES : IN_ONE_SCROLL),
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): both are places in one document
  useEffect(() => {
    depthBeforeManual.current = undefined
    lastRest.current = undefined
  }, [docId])

  const readDepth = doc?.readingPosition?.scrollDepth
  // biome-ignore lint/correctness/useExhaustiveDependencies(readDepth): the tracker asks for it by itself
  useEffect(() => {
    // The voice takes the text along.
    if (globalState.getState().tts?.playingDocId !== docId) {
      tracker.current?.followStoredDepth()
    }
  }, [docId, readDepth, tracker])

  useContentFrameEventListener(
    'scroll_end',
    (report) => {
      lastRest.current = report
    },
    { evenWhenInactive: true },
  )

  useContentFrameEventListener('jumped', (jump) => tracker.current?.jump(jump?.isByTab))

  useContentFrameEventListener(
    'return_to_reading_position',
    ({ currentScrollPositionData }) => {
      toggleBottomMenu(false)
      tracker.current?.startAt(toReadingPosition(chunks, currentScrollPositionData).scrollDepth)
      setTimeout(reportAgain, JUMP_SETTLE_MS)
    },
    { isIgnored: !docId },
  )

  const showWayBackTo = (readDepth: number | undefined) => {
    tracker.current?.dropReadingSave()
    if (readDepth === undefined || !lastRest.current) {
      return
    }
    const here = lastRest.current.currentScrollPositionData
    const { scrollDepth } = toReadingPosition(chunks, here)
    // Far apart, a report could come before the undone place, and count as a return to it.
    if (tracker.current?.startAt(scrollDepth, readDepth)) {
      reportAgain()
    }
  }

  useAppEvent('reading-position-update-undone', () => {
    const readDepth = depthBeforeManual.current
    depthBeforeManual.current = undefined
    showWayBackTo(readDepth)
  })

  useAppEvent('document-begun-anew-undone', (placeBefore: PlaceBeforeAnew) => {
    if (placeBefore.docId === docId) {
      showWayBackTo(placeBefore.readDepth)
    }
  })

  useAppEvent('document-begun-anew', (id) => {
    if (id === docId) {
      tracker.current?.startAt(0)
      void contentFrame.mobileScrollToTop()
    }
  })

  /** Called when the page has laid the document out, with where it opened. */
  const init = useCallback(
    ({
      initialScrollDepth,
      initialReadingDepth,
      serializedPosition,
    }: PageEvents['doc-content-loaded']): void => {
      tracker.current?.startAt(initialScrollDepth, initialReadingDepth)
      tracker.current?.open(serializedPosition)
      if (latest.current.isTrackingAllowed) {
        reportAgain()
      }
    },
    [tracker],
  )

  const keepPlace = useCallback((madeAt?: number) => tracker.current?.keepPlace(madeAt), [tracker])

  const returnToReadingPosition = useCallback(() => {
    // Measured from there on, so that the jump doesn't count as skimming.
    tracker.current?.startAt(getReadDepth(latest.current.doc))
    void contentFrame.mobileReturnToReadingPosition()
  }, [tracker])

  const setReadingPositionToCurrentScrollPosition = useCallback(async (): Promise<void> => {
    const { doc, chunks } = latest.current
    if (!doc?.id || !lastRest.current) {
      return
    }
    const position = toReadingPosition(chunks, lastRest.current.currentScrollPositionData)
    depthBeforeManual.current = doc.readingPosition?.scrollDepth ?? 0
    tracker.current?.startAt(position.scrollDepth)
    const eventName = 'document-progress-position-updated-manually-to-scroll-position'
    await updateReadingPosition(doc.id, position, {
      eventName,
      userInteraction: 'tap',
      force: true,
      isUndoable: true,
      toastContent: 'Reading position updated',
    })
    await updateScrollPosition(doc.id, position, { eventName, userInteraction: 'tap' })
  }, [tracker])

  return {
    init,
    keepPlace,
    updateReadingPositionCallback: (...report: Parameters<ReadingTracker['report']>) =>
      tracker.current?.report(...report),
    isUserReading: isTrackingAllowed && readerState === 'reading',
    shouldShowReturnToReadingPosition: readerState !== 'reading',
    returnToReadingPosition,
    setReadingPositionToCurrentScrollPosition,
  }
}

/** Nobody waits for a page that may be gone. */
function reportAgain(): void {
  contentFrame.forceScroll().catch((error) => {
    logger.warn('The page did not report its place', { error })
  })
}
