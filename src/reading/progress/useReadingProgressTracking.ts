/*
 * Ties one reading tracker to the id of the open document and connects it to storage. The tracker
 * asks here for the stored depth and hands over positions to note or save, while the reader's
 * state it reports becomes React state for the caller. Document and options are read through a
 * live ref, so a change in them reaches the running tracker without replacing it.
 */
import { type RefObject, useEffect, useRef, useState } from 'react'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { onAppStateChange } from '#/platform/appState'
import { getReadDepth } from '#/reading/progress/initialPosition'
import {
  noteTextPosition,
  saveTextPosition,
  saveUnsavedPositions,
} from '#/reading/progress/saveTextPosition'
import {
  type ReaderState,
  type ReadingTracker,
  type TrackingOptions,
  trackReading,
} from '#/reading/progress/trackReading'
import { useAccountOfNotes } from '#/store/accountNote'

/** One tracker for as long as the document is open, whatever becomes of the options. */
export function useReadingProgressTracking(
  doc: Document | null,
  options: TrackingOptions,
): { tracker: RefObject<ReadingTracker | undefined>; readerState: ReaderState } {
  const [readerState, setReaderState] = useState<ReaderState>('reading')
  const tracker = useRef<ReadingTracker>(undefined)
  const latest = useLiveValueRef({ doc, options })
  const docId = doc?.id

  useEffect(() => {
    // The state of the document before must not linger: one left while skimming would otherwise
    // show on the next until its tracker reports.
    setReaderState('reading')
    if (!docId) {
      return
    }
    const current = trackReading(latest.current.options, {
      getStoredDepth: () => getReadDepth(latest.current.doc),
      noteScrollPosition: (position) => noteTextPosition(docId, 'currentScrollPosition', position),
      saveScrollPosition: (position, options) =>
        void saveTextPosition(docId, 'currentScrollPosition', position, options),
      saveReadingPosition(position, options) {
        // With a page number stored, only a greater depth is saved: at a stored 0.4, a position at
        // 0.4 is dropped and one at 0.5 goes through.
        const { pageNumber, scrollDepth } = latest.current.doc?.readingPosition ?? {}
        // Whoever has read a page of a PDF to its end has yet to get beyond it in the text.
        if (!pageNumber || (position.scrollDepth ?? 0) > (scrollDepth ?? 0)) {
          void saveTextPosition(docId, 'readingPosition', position, options)
        }
      },
      onStateChange: setReaderState,
    })
    tracker.current = current
    return () => {
      current.stop()
      tracker.current = undefined
    }
  }, [docId])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the options are a new object each time
  useEffect(() => tracker.current?.setOptions(latest.current.options), Object.values(options))

  // The ref is looked up when the event comes, so listeners registered once on mount reach
  // whichever tracker is current, and do nothing while no document is open.
  useEffect(() => {
    const saveNow = () => tracker.current?.saveNow()
    const stopListening = onAppStateChange((state) => state !== 'active' && saveNow())
    appEventEmitter.on('content-frame-crashed', saveNow)
    return () => {
      stopListening()
      appEventEmitter.off('content-frame-crashed', saveNow)
    }
  }, [])

  const accountId = useAccountOfNotes()
  // Tried again whenever the account changes; without one nothing is attempted.
  useEffect(() => {
    if (accountId) {
      saveUnsavedPositions()
    }
  }, [accountId])

  return { tracker, readerState }
}
