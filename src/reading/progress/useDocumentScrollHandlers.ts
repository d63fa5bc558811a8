/*
 * Turns the page's scroll events into depths in the whole document and hands them on to the
 * progress bar, the reading tracker and the bottom menu. Passing and resting places go through one
 * shared function, which differs only in what a rest adds: it is drawn exactly and may count as
 * read. What changes at every step is kept in animated values outside React state, so that
 * scrolling alone doesn't render the screen again; the current chunk is state and is set at a
 * rest. The stored place moves the bar when a document opens and whenever the record brings
 * another one.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { Animated } from 'react-native'
import type { ScrollPositionReport } from '#/content-frame/messages'
import { calculateDocumentReadingProgress } from '#/content-frame/scrolling/scrollDepth'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { useTrackPlayerState } from '#/listening/trackPlayerState'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { isHighlightSheetOpen } from '#/reading/annotationBar/openHighlightSheet'
import { shouldBottomMenuOpen } from '#/reading/progress/bottomMenuOnScroll'
import { toReadingPosition } from '#/reading/progress/readingPosition'
import type { ReadingTracker } from '#/reading/progress/trackReading'
import { globalState } from '#/store/state/globalState'
import { unsetFocusedHighlightIdIfSafe } from '#/store/transientState'
import { qvAnimatedTiming } from '#/store/window/animationTiming'

/** About a pixel of the progress bar, which is drawn anew for each: in a long text few steps are as long. */
const LEAST_VISIBLE_STEP = 0.002

/** What the reading screen does while the page scrolls. */
export function useDocumentScrollHandlers({
  chunks,
  doc,
  isLoaded,
  setSelectionExists,
  updateReadingPositionCallback,
  toggleBottomMenu,
  setIsMenuManuallyShown,
}: {
  chunks: WebviewDocumentChunk[]
  doc: Document | null
  isLoaded: boolean
  setSelectionExists: (exists: boolean) => void
  /**
   * Gets each place that is reported while events are heeded, also those too close together for
   * the progress bar to be drawn anew.
   */
  updateReadingPositionCallback: ReadingTracker['report']
  toggleBottomMenu: (isOpen: boolean) => void
  setIsMenuManuallyShown: (isShown: boolean) => void
}) {
  const playerState = useTrackPlayerState()
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  const isTapToShowMenusDisabled = globalState(({ client }) => client.mobileTapToShowMenusDisabled)
  const { scrollingValue, ttsIndicatorScrollValue } = useAnimatedScrollValue(doc)
  // The depth here is that within the chunk, not within the document. It is written only at a
  // rest, as each write renders the screen again.
  const [currentChunk, setCurrentChunk] = useState({ index: 0, scrollDepth: 0 })
  // biome-ignore lint/correctness/useExhaustiveDependencies(doc?.id): each document begins at its start
  useEffect(() => setCurrentChunk({ index: 0, scrollDepth: 0 }), [doc?.id])
  // Depths in the document are worked out from the chunks, so without them a report has nothing to
  // be measured against.
  const isIgnored = !isLoaded || chunks.length === 0

  // The depth last drawn, not the one last reported. Small steps thus add up: after 0.300, 0.301
  // is passed over, but 0.303 is 0.003 away from what is drawn and moves the bar.
  const shownDepth = useRef(0)
  const report = (
    position: ScrollPositionReport['currentScrollPositionData'],
    isPassing: boolean,
    hasMoved?: boolean,
  ): number => {
    const readingPosition = toReadingPosition(chunks, position)
    const { scrollDepth } = readingPosition
    // A rest is drawn however short the step, or the bar could stop just short of the true place.
    if (!isPassing || Math.abs(scrollDepth - shownDepth.current) >= LEAST_VISIBLE_STEP) {
      shownDepth.current = scrollDepth
      scrollingValue.setValue(scrollDepth)
    }
    updateReadingPositionCallback(readingPosition, isPassing, hasMoved)
    return scrollDepth
  }

  useContentFrameEventListener('scroll_start', () => setIsMenuManuallyShown(false), { isIgnored })
  useContentFrameEventListener(
    'scroll',
    ({ currentScrollPositionData, scrollDelta, hasMoved }) => {
      // Under a sheet the text moves only by itself, as when the phone is turned.
      if (hasMoved && !isHighlightSheetOpen()) {
        unsetFocusedHighlightIdIfSafe()
      }
      // Unlike the focused highlight, the selection goes even while the highlight sheet is open. A
      // mere change of layout leaves both alone.
      if (hasMoved) {
        setSelectionExists(false)
      }
      const scrollDepth = report(currentScrollPositionData, true, hasMoved)
      // Read when the event comes instead of subscribed to, so that a video that starts or stops
      // doesn't render the screen.
      const { client, youtube } = globalState.getState()
      const isOpen = shouldBottomMenuOpen({
        scrollDepth,
        scrollDelta,
        playerState,
        isFollowingVideo: youtube.isPlaying && client.youtube.autoScroll,
        isPaginatedMode,
        isTapToShowMenusDisabled,
      })
      // Undefined means no decision: the menu stays as it is. False, on the other hand, closes it.
      if (isOpen !== undefined) {
        toggleBottomMenu(isOpen)
      }
    },
    { isIgnored },
  )
  useContentFrameEventListener(
    'scroll_end',
    ({ currentScrollPositionData }) => {
      const { chunkIndex, scrollDepthWithinChunk } = currentScrollPositionData
      setCurrentChunk({ index: chunkIndex, scrollDepth: scrollDepthWithinChunk })
      // Only a report that isn't passing can count as read in the tracker. `hasMoved` is left out,
      // so the tracker tells by the serialized position whether the text still stands where it was
      // opened.
      report(currentScrollPositionData, false)
    },
    { evenWhenInactive: true, isIgnored },
  )
  // The spoken word may be off the screen, so it moves neither the progress bar nor the reading
  // position.
  useContentFrameEventListener(
    'tts-indicator-moved',
    ({ currentScrollPositionData: { chunkIndex, scrollDepthWithinChunk } }) =>
      ttsIndicatorScrollValue.setValue(
        calculateDocumentReadingProgress(chunks, chunkIndex, scrollDepthWithinChunk)
          .relativeProgress,
      ),
    { isIgnored },
  )

  // The same object is returned until a rest sets the chunk, since the two animated values last as
  // long as the hook.
  return useMemo(
    () => ({
      scrollingValue,
      ttsIndicatorScrollValue,
      currentChunkIndex: currentChunk.index,
      currentChunkScrollDepth: currentChunk.scrollDepth,
    }),
    [scrollingValue, ttsIndicatorScrollValue, currentChunk],
  )
}

/** Depths in the document, 0 to 1: of what is on the screen, and of the word being spoken. */
function useAnimatedScrollValue(doc: Document | null) {
  const values = useMemo(
    () => ({
      scrollingValue: new Animated.Value(0),
      ttsIndicatorScrollValue: new Animated.Value(0),
    }),
    [],
  )
  const docId = doc?.id
  const position = doc?.currentScrollPosition

  // biome-ignore lint/correctness/useExhaustiveDependencies: the stored place is only where the document opens; then the page tells it
  useEffect(() => {
    if (!docId) {
      values.scrollingValue.setValue(0)
      values.ttsIndicatorScrollValue.setValue(0)
    } else if (position?.scrollDepth) {
      // Set at once, so that the animation below starts where it ends and nothing slides on
      // opening. A stored depth of 0 is not set here; the effect below leads the bar there.
      values.scrollingValue.setValue(position.scrollDepth)
    }
  }, [docId])

  // Runs for each new position object, even if its depth is the same. A position without a depth
  // counts as the start.
  useEffect(() => {
    if (position) {
      qvAnimatedTiming(values.scrollingValue, {
        toValue: position.scrollDepth ?? 0,
        duration: 50,
        useNativeDriver: false,
      }).start()
    }
  }, [position, values])

  return values
}
