import { useCallback, useEffect, useRef, useState } from 'react'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { onAppStateChange } from '#/platform/appState'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { getWordsScrolled } from '#/reading/progress/readingPosition'
import {
  noteTextPosition,
  saveTextPosition,
  saveUnsavedPositions,
} from '#/reading/progress/saveTextPosition'
import {
  type ReadingTracker,
  type ReadingTrackerOptions,
  trackReading,
} from '#/reading/progress/trackReading'
import { globalState } from '#/store/state/globalState'

/** A new `startDepth` box starts the estimate of the reading speed anew, from there. */
export function useReadingProgressTracking({
  docId,
  isReadingTracked,
  fastestReading,
  saveDelayMs,
  totalWords,
  startDepth,
}: Pick<
  ReadingTrackerOptions,
  'isReadingTracked' | 'fastestReading' | 'saveDelayMs' | 'totalWords'
> & { docId: string | undefined; startDepth: { value: number } }): {
  updateReadingProgress: ReadingTracker['report']
  isUserReading: boolean
} {
  const [isUserReading, setIsUserReading] = useState(true)
  const tracker = useRef<ReadingTracker>(undefined)
  const depthOnScreen = useRef(0)
  useEffect(() => {
    depthOnScreen.current = startDepth.value
  }, [startDepth])

  useEffect(() => {
    if (!docId) {
      return
    }
    const current = trackReading({
      isReadingTracked,
      fastestReading,
      saveDelayMs,
      totalWords,
      initialWords: getWordsScrolled(depthOnScreen.current, totalWords),
      getStoredDepth: () =>
        documentOmbrelNavigationState.getState().currentlyReadingDocument?.readingPosition
          ?.scrollDepth ?? 0,
      noteScrollPosition: (position) => noteTextPosition(docId, 'currentScrollPosition', position),
      saveScrollPosition: (position) =>
        void saveTextPosition(docId, 'currentScrollPosition', position),
      saveReadingPosition: (position, options) =>
        void saveTextPosition(docId, 'readingPosition', position, options),
      onIsReadingChange: setIsUserReading,
    })
    tracker.current = current
    return () => {
      current.stop()
      tracker.current = undefined
    }
  }, [docId, isReadingTracked, fastestReading, saveDelayMs, totalWords, startDepth])

  useEffect(() => {
    const saveNow = () => tracker.current?.saveNow()
    const dropReadingSave = () => tracker.current?.dropReadingSave()
    const stopListening = onAppStateChange((state) => state !== 'active' && saveNow())
    appEventEmitter.on('content-frame-crashed', saveNow)
    appEventEmitter.on('reading-position-update-undone', dropReadingSave)
    return () => {
      stopListening()
      appEventEmitter.off('content-frame-crashed', saveNow)
      appEventEmitter.off('reading-position-update-undone', dropReadingSave)
    }
  }, [])

  const isLibraryOpen = globalState((state) => state.persistentStateLoaded)
  useEffect(() => {
    if (isLibraryOpen) {
      saveUnsavedPositions()
    }
  }, [isLibraryOpen])

  const updateReadingProgress = useCallback<ReadingTracker['report']>((position, isPassing) => {
    depthOnScreen.current = position.scrollDepth
    tracker.current?.report(position, isPassing)
  }, [])
  return { updateReadingProgress, isUserReading }
}
