import { useEffect, useRef, useState } from 'react'
import type { Document } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { networkDetector } from '#/foundations/network/networkDetector'
import { logFailure } from '#/listening/logFailure'
import { ttsController } from '#/listening/player/ttsController'
import {
  getTrackPlayerState,
  TrackPlayerState,
  useTrackPlayerState,
} from '#/listening/trackPlayerState'
import { type PlayerState, PlayerTalk } from '#/platform/videoPlayer/playerTalk'
import type { VideoFrameHandle } from '#/platform/videoPlayer/types'
import { followPlayback, tellTranscript } from '#/reading/video/followPlayback'
import {
  DefaultYouTubePlaybackRate,
  setSeekYtPlayerTo,
  setYTAutoScroll,
  setYtPlaybackRate,
  setYtVideoPlaying,
} from '#/reading/video/youtubeState'
import { globalState } from '#/store/state/globalState'

const FIRST_RETRY_MS = 15_000

const isUnderWay = (state: PlayerState) =>
  state === 'playing' || state === 'buffering' || state === 'unstarted'

const getStoredRate = () =>
  globalState.getState().client.youtube.playbackRate || DefaultYouTubePlaybackRate

/** Keeps the player of one document and the store in step. */
export function useYoutubePlayer(doc: Document) {
  const frame = useRef<VideoFrameHandle>(null)
  const furthest = doc.readingPosition?.scrollDepth ?? 0
  // Who has seen it to its end, and watches it once more, is somewhere else by now.
  const savedDepth = useLiveValueRef(
    furthest < 1 ? furthest : (doc.currentScrollPosition?.scrollDepth ?? 0),
  )
  const [isReady, setIsReady] = useState(false)
  const [errorReason, setErrorReason] = useState<string>()
  const [talk] = useState(
    () =>
      new PlayerTalk((text) => frame.current?.post(text), {
        onReady: () => setIsReady(true),
        onError: setErrorReason,
        onStateChange: (state) => void setYtVideoPlaying(isUnderWay(state)),
        onRateChange(rate) {
          // The stored rate is no news when the player has only taken it over.
          if (rate !== getStoredRate()) {
            void setYtPlaybackRate(rate)
          }
        },
      }),
  )

  const hasFailed = errorReason !== undefined
  useEffect(() => {
    if (hasFailed) {
      return
    }
    void setSeekYtPlayerTo(null)
    return () => void setYtVideoPlaying(false)
  }, [hasFailed])

  const tries = useTries(isReady || hasFailed)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try has a new frame, which wants its own greeting
  useEffect(() => {
    if (!hasFailed) {
      talk.start()
      return () => talk.stop()
    }
  }, [talk, hasFailed, tries])

  useEffect(() => {
    if (isReady) {
      talk.setRate(getStoredRate())
    }
  }, [talk, isReady])

  /** The reader has chosen a place, or has been brought to the saved one. */
  const isPlaced = useRef(false)
  const seekTo = globalState(({ youtube }) => youtube.seekTo)
  useEffect(() => {
    if (isReady && seekTo !== null) {
      isPlaced.current = true
      talk.seekTo(seekTo)
      // Also in a pause.
      tellTranscript(talk)
      void setSeekYtPlayerTo(null)
    }
  }, [talk, isReady, seekTo])

  const isPlaying = globalState(({ youtube }) => youtube.isPlaying) && isReady
  useEffect(() => {
    if (isReady && isPlaying !== isUnderWay(talk.state)) {
      isPlaying ? talk.play() : talk.pause()
    }
  }, [talk, isReady, isPlaying])

  useOneSoundAtATime(isPlaying)

  const docId = doc.id
  useEffect(() => {
    if (isPlaying) {
      void setYTAutoScroll(true, { userInteraction: 'unknown' })
      return followPlayback(talk, docId, () => {
        const depth = savedDepth.current
        if (!isPlaced.current && depth > 0 && depth < 1) {
          talk.seekTo(depth * talk.duration)
        }
        isPlaced.current = true
      })
    }
  }, [talk, isPlaying, docId])

  return { frameProps: { ref: frame, onMessage: talk.hear }, tries, isReady, errorReason }
}

/** What begins last is heard. Phones see to that themselves; a browser lets the voice of another text talk on. */
function useOneSoundAtATime(isVideoPlaying: boolean): void {
  const isVoicePlaying = useTrackPlayerState() === TrackPlayerState.Playing
  useEffect(() => {
    if (isVideoPlaying) {
      silenceVoice().catch(logFailure)
    }
  }, [isVideoPlaying])
  useEffect(() => {
    if (isVoicePlaying) {
      void setYtVideoPlaying(false)
    }
  }, [isVoicePlaying])
}

/** A frame that failed to load stays so: it is replaced when the network is back, and ever more rarely. */
function useTries(hasAnswered: boolean): number {
  const [tries, setTries] = useState(1)
  useEffect(() => {
    if (!hasAnswered) {
      const tryAgain = () => setTries(tries + 1)
      const timer = setTimeout(tryAgain, FIRST_RETRY_MS * tries)
      networkDetector.on('online', tryAgain)
      return () => {
        clearTimeout(timer)
        networkDetector.off('online', tryAgain)
      }
    }
  }, [hasAnswered, tries])
  return tries
}

/** One that is still on its way can't pause yet. */
async function silenceVoice(): Promise<void> {
  const state = await getTrackPlayerState()
  if (state === TrackPlayerState.Loading) {
    await ttsController.stop()
  } else if (state === TrackPlayerState.Playing) {
    await ttsController.pause()
  }
}
