import { useCallback, useEffect, useRef, useState } from 'react'
import type { ScrollPositionReport } from '#/content-frame/messages'
import { calculateDocumentReadingProgress } from '#/content-frame/scrolling/scrollDepth'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import {
  updateDocumentTTSPosition,
  updateReadingPosition,
  updateScrollPosition,
} from '#/documents/reading/readingProgress'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import {
  areFarApart,
  getWordsScrolled,
  toReadingPosition,
} from '#/reading/progress/readingPosition'
import { useReadingProgressTracking } from '#/reading/progress/useReadingProgressTracking'

const logger = makeLogger('useReadingProgressManager')

/** The page has come to rest after a jump by then. */
const JUMP_SETTLE_MS = 20

/** In pages a turn moves many words at once, and the reader rests on every one. */
const IN_PAGES = { fastestReading: 1400, saveDelayMs: 300 }
const IN_ONE_SCROLL = { fastestReading: 1000, saveDelayMs: 2000 }

export interface InitialDepths {
  initialScrollDepth: number
  initialReadingDepth: number
}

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
  const totalWords = doc?.word_count ?? 0
  const [startDepth, setStartDepth] = useState({ value: 0 })
  const [isAutomatic, setIsAutomatic] = useState(true)
  const [shouldShowReturn, setShouldShowReturn] = useState(false)
  const lastRest = useRef<ScrollPositionReport>(undefined)
  /** What was read before the reader set it by hand. */
  const depthBeforeManual = useRef<number>(undefined)
  const latest = useLiveValueRef({ doc, chunks, isTrackingAllowed, isAutomatic })

  useEffect(() => {
    setShouldShowReturn(false)
    setIsAutomatic(true)
    depthBeforeManual.current = undefined
    lastRest.current = undefined
  }, [docId])

  const { updateReadingProgress, isUserReading } = useReadingProgressTracking({
    docId,
    isReadingTracked: isTrackingAllowed && isAutomatic,
    totalWords,
    startDepth,
    ...(useIsDocInPaginatedMode(doc) ? IN_PAGES : IN_ONE_SCROLL),
  })
  useEffect(() => {
    if (isAutomatic && isTrackingAllowed) {
      setShouldShowReturn(!isUserReading)
    }
  }, [isAutomatic, isTrackingAllowed, isUserReading])

  useContentFrameEventListener(
    'scroll_end',
    (report) => {
      lastRest.current = report
      const { currentScrollPositionData: scrolled, currentReadingPositionData: read } = report
      if (latest.current.isAutomatic || !read) {
        return
      }
      const [here, there] = [scrolled, read].map(({ chunkIndex, scrollDepthWithinChunk }) =>
        calculateDocumentReadingProgress(chunks, chunkIndex, scrollDepthWithinChunk),
      )
      if (!areFarApart(here!.wordsScrolled, there!.wordsScrolled)) {
        setIsAutomatic(true)
        setStartDepth({ value: here!.relativeProgress })
        // This report came too early to count as read.
        reportAgain()
      }
    },
    { evenWhenInactive: true },
  )

  useContentFrameEventListener(
    'return_to_reading_position',
    ({ currentScrollPositionData }) => {
      toggleBottomMenu(false)
      // Measured from here on, so that the jump doesn't count as skimming.
      setStartDepth({ value: toReadingPosition(chunks, currentScrollPositionData).scrollDepth })
      setTimeout(reportAgain, JUMP_SETTLE_MS)
    },
    { isIgnored: !docId },
  )

  /** False when the reader is too far from where they have read to. */
  const startAt = useCallback(
    (scrollDepth: number, readingDepth: number): boolean => {
      const { doc, isTrackingAllowed } = latest.current
      setStartDepth({ value: scrollDepth })
      const isFarApart =
        isTrackingAllowed &&
        areFarApart(
          getWordsScrolled(readingDepth, doc?.word_count),
          getWordsScrolled(scrollDepth, doc?.word_count),
        )
      setIsAutomatic(!isFarApart)
      if (isFarApart) {
        setShouldShowReturn(true)
      }
      return !isFarApart
    },
    [latest],
  )

  useEffect(() => {
    const onUndone = () => {
      const readingDepth = depthBeforeManual.current
      depthBeforeManual.current = undefined
      if (readingDepth === undefined || !lastRest.current) {
        return
      }
      const here = lastRest.current.currentScrollPositionData
      // Far apart, a report would switch tracking on again: the page has not yet heard of the undo.
      if (startAt(toReadingPosition(latest.current.chunks, here).scrollDepth, readingDepth)) {
        reportAgain()
      }
    }
    appEventEmitter.on('reading-position-update-undone', onUndone)
    return () => void appEventEmitter.off('reading-position-update-undone', onUndone)
  }, [latest, startAt])

  /** Called when the page has laid the document out, with the depths that it opened at. */
  const init = useCallback(
    async ({ initialScrollDepth, initialReadingDepth }: InitialDepths): Promise<void> => {
      const { doc, isTrackingAllowed } = latest.current
      startAt(initialScrollDepth, initialReadingDepth)
      if (isTrackingAllowed) {
        reportAgain()
      }
      if (doc?.id && doc.ttsPosition !== undefined) {
        await updateDocumentTTSPosition(doc.id, null, null, null, {
          eventName: 'reset-doc-tts-on-load',
          userInteraction: null,
        })
      }
    },
    [latest, startAt],
  )

  const returnToReadingPosition = useCallback(() => {
    setShouldShowReturn(false)
    setIsAutomatic(true)
    void contentFrame.mobileReturnToReadingPosition()
  }, [])

  const setReadingPositionToCurrentScrollPosition = useCallback(async (): Promise<void> => {
    const id = latest.current.doc?.id
    if (!id || !lastRest.current) {
      return
    }
    setShouldShowReturn(false)
    setIsAutomatic(true)
    const position = toReadingPosition(
      latest.current.chunks,
      lastRest.current.currentScrollPositionData,
    )
    depthBeforeManual.current = latest.current.doc?.readingPosition?.scrollDepth ?? 0
    setStartDepth({ value: position.scrollDepth })
    const eventName = 'document-progress-position-updated-manually-to-scroll-position'
    await updateReadingPosition(id, position, {
      eventName,
      userInteraction: 'tap',
      force: true,
      isUndoable: true,
      toastContent: 'Reading position updated',
    })
    await updateScrollPosition(id, position, { eventName, userInteraction: 'tap' })
  }, [latest])

  return {
    init,
    updateReadingPositionCallback: updateReadingProgress,
    isUserReading: !isAutomatic || isUserReading,
    shouldShowReturnToReadingPosition: shouldShowReturn,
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
