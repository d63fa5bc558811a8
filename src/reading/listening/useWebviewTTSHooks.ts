import { useCallback, useEffect, useRef } from 'react'
import type { Document } from '#/foundations/documents/documentTypes'
import { logFailure } from '#/listening/logFailure'
import { showUnexpectedErrorAlert } from '#/listening/player/alerts'
import { init as setUpPlayer } from '#/listening/player/trackPlayer'
import { ttsController } from '#/listening/player/ttsController'
import { usePlayerProgress } from '#/listening/player/usePlayerProgress'
import { useWordBoundaryOffset } from '#/listening/preferences'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { useFetchWordBoundariesThrottled } from '#/listening/wordBoundaries'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import type { Progress } from '#/platform/audioPlayer/types'
import { useSameIfEqual } from '#/reading/chunks/useSameIfEqual'
import { usePush } from '#/reading/page/pageState'
import { useTTSWordBoundariesForVoice } from '#/store/documentHooks'
import { globalState } from '#/store/state/globalState'

/** The mark takes a moment to glide to a word, so it sets out early. */
const LEAD_SECONDS = 0.4
/** Until then the player may still be about to seek. */
const SETTLING_SECONDS = 0.6
const REFRESH_IN_FRONT_MS = 100
const REFRESH_IN_BACKGROUND_MS = 5000
/** Who asks for a time this near the beginning gets the beginning. */
const NEAR_START_SECONDS = 30

/** Lets the page mark and follow the spoken word, and plays from where the page asks. */
export function useWebviewTTSHooks({
  doc,
  areHooksReady,
}: {
  doc: Document | null
  areHooksReady: boolean
}): void {
  // A mail in its own styling has other paragraphs than the text that is read out.
  const isOriginalEmail = doc?.source_specific_data?.email?.originalEmailView
  const docId = areHooksReady && !isOriginalEmail ? doc?.id : undefined
  const isShown = docId !== undefined
  const chunkId = globalState(({ tts }) =>
    tts?.playingDocId === docId ? tts?.playingChunkId : undefined,
  )
  const isSpokenHere = chunkId !== undefined
  const autoScrolling = globalState(({ tts }) => isSpokenHere && Boolean(tts?.autoScrolling))
  const isActive = globalState(({ mobileAppState }) => mobileAppState === 'active')
  const playerState = useTrackPlayerState()
  const isPaused = playerState === TrackPlayerState.Paused
  // Who listens with the app put away comes back to the voice; who has paused, to their own place.
  const isFollowed = autoScrolling || (!isActive && playerState === TrackPlayerState.Playing)
  const offset = useWordBoundaryOffset(docId)
  const boundaries = useSameIfEqual(useTTSWordBoundariesForVoice(docId))

  /** Where it has, the page goes after it also in a pause, as when somebody jumps before the first word is marked. */
  const playedId = useRef<string>(undefined)
  useEffect(() => {
    if (isSpokenHere && playerState === TrackPlayerState.Playing) {
      playedId.current = docId
    } else if (playedId.current !== docId) {
      playedId.current = undefined
    }
  }, [docId, isSpokenHere, playerState])

  useEffect(() => {
    ttsController.setShownDocument(docId)
    return () => ttsController.setShownDocument(undefined)
  }, [docId])

  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): a page that shows another text has forgotten it
  usePush(isShown, () => contentFrame.setTtsWordBoundariesForVoice(boundaries ?? {}), [
    docId,
    boundaries,
  ])
  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): a page that shows another text has forgotten it
  usePush(isShown, () => contentFrame.mobileToggleTTSAutoScrolling(autoScrolling), [
    docId,
    autoScrolling,
  ])
  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): the mark may stand from the last text
  usePush(areHooksReady && !isSpokenHere, () => contentFrame.hideWordBoundaryIndicator(), [docId])

  const moveIndicator = useCallback(
    ({ position }: Progress) => {
      if (chunkId !== undefined && position > SETTLING_SECONDS) {
        contentFrame
          .updateWordBoundaryIndicator({
            isAutoScrollEnabled: isFollowed,
            isPaused,
            wasHeard: playedId.current !== undefined,
            chunkId,
            position: position + LEAD_SECONDS + offset / 1000,
          })
          .catch(logFailure)
      }
    },
    [chunkId, isFollowed, isPaused, offset],
  )
  usePlayerProgress(
    isSpokenHere ? moveIndicator : undefined,
    isActive ? REFRESH_IN_FRONT_MS : REFRESH_IN_BACKGROUND_MS,
  )

  // The page may ask in the very moment in which it tells that the document is there.
  const play = async (start: (id: string) => Promise<void>) => {
    try {
      if (doc) {
        await setUpPlayer()
        await start(doc.id)
      }
    } catch (error) {
      logFailure(error)
      showUnexpectedErrorAlert()
    }
  }
  useContentFrameEventListener(
    'play-tts-from-element',
    (element) => play((id) => ttsController.playFromElement(id, element)),
    // Whoever has pressed "Listen" may put the phone away while the page still waits for its tables.
    { evenWhenInactive: true },
  )
  useContentFrameEventListener('play-tts-from-timestamp', ({ timestamp, chunkId }) =>
    play((id) =>
      ttsController.playFrom(id, chunkId, timestamp < NEAR_START_SECONDS ? 0 : timestamp),
    ),
  )

  // Scrolling through one document says nothing about following another.
  const follow = (isEnabled: boolean) =>
    isSpokenHere && void ttsController.setIsAutoScrollingEnabled(isEnabled)
  useContentFrameEventListener('set_tts_auto_scrolling_enabled', follow)
  useContentFrameEventListener('touch_move', () => follow(false))
  useContentFrameEventListener('fetch-word-boundaries', useFetchWordBoundariesThrottled(), {
    evenWhenInactive: true,
  })
}
