import { useCallback, useEffect, useRef, useState } from 'react'
import { updateReadingPosition, updateScrollPosition } from '#/documents/reading/readingProgress'
import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import {
  type ReadingTracker,
  type ReadingTrackerOptions,
  trackReading,
} from '#/reading/progress/trackReading'

const logger = makeLogger('useReadingProgressTracking')

const BY_SCROLLING = {
  errorMessageIfNothingFound: false,
  isUndoable: false,
  userInteraction: 'scroll',
} as const

const logFailure = (error: unknown) =>
  logger.error('A position was not saved', { error: createError(error).message })

/** A new `initialWords` box starts the estimate of the reading speed anew. */
export function useReadingProgressTracking({
  docId,
  isReadingTracked,
  fastestReading,
  saveDelayMs,
  totalWords,
  initialWords,
}: Pick<
  ReadingTrackerOptions,
  'isReadingTracked' | 'fastestReading' | 'saveDelayMs' | 'totalWords'
> & { docId: string | undefined; initialWords: { value: number } }): {
  updateReadingProgress: ReadingTracker['report']
  isUserReading: boolean
} {
  const [isUserReading, setIsUserReading] = useState(true)
  const tracker = useRef<ReadingTracker>(undefined)

  useEffect(() => {
    if (!docId) {
      return
    }
    const current = trackReading({
      isReadingTracked,
      fastestReading,
      saveDelayMs,
      totalWords,
      initialWords: initialWords.value,
      getStoredDepth: () =>
        documentOmbrelNavigationState.getState().currentlyReadingDocument?.readingPosition
          ?.scrollDepth ?? 0,
      saveScrollPosition: (position) => {
        updateScrollPosition(docId, position, {
          ...BY_SCROLLING,
          eventName: 'document-scroll-position-updated',
        }).catch(logFailure)
      },
      saveReadingPosition: (position, { allowExperienceGain }) => {
        updateReadingPosition(docId, position, {
          ...BY_SCROLLING,
          eventName: 'document-progress-position-updated',
          force: true,
          allowExperienceGain,
        }).catch(logFailure)
      },
      onIsReadingChange: setIsUserReading,
    })
    tracker.current = current
    return current.stop
  }, [docId, isReadingTracked, fastestReading, saveDelayMs, totalWords, initialWords])

  const updateReadingProgress = useCallback<ReadingTracker['report']>(
    (position, isPassing) => tracker.current?.report(position, isPassing),
    [],
  )
  return { updateReadingProgress, isUserReading }
}
