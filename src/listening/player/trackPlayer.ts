import { getDocument } from '#/documents/stateGetters'
import { delay } from '#/foundations/delay'
import { makeLogger } from '#/foundations/logger'
import { HeadphoneAction } from '#/foundations/screenEnums'
import { logFailure } from '#/listening/logFailure'
import { JUMP_SECONDS } from '#/listening/player/AbstractTtsController'
import {
  showLongDocumentTTSAlert,
  showUnexpectedErrorAlert,
  showUnrealSpeechError,
} from '#/listening/player/alerts'
import { ttsController, updatePlaybackRate } from '#/listening/player/ttsController'
import { getTtsState } from '#/listening/player/ttsState'
import { getTtsSettings } from '#/listening/preferences'
import { getTrackPlayerState, livePlayback, TrackPlayerState } from '#/listening/trackPlayerState'
import { isDocumentUsingUnrealSpeech } from '#/listening/voices/voiceForDocument'
import { fetchWordBoundaries, getWordBoundaries } from '#/listening/wordBoundaries'
import { audioPlayer } from '#/platform/audioPlayer'
import type { AudioEvents } from '#/platform/audioPlayer/types'
import { captureException } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'

/** Sets the audio player up, and turns what it and the system's controls say into commands. */

const logger = makeLogger('trackPlayer')

/** The first screen comes first. */
const SET_UP_DELAY_MS = 250
const POSITION_INTERVAL_MS = 5000
const END_TOLERANCE_SECONDS = 1
/** A player waits for ever for a stream that stays open and brings nothing. */
const STALL_PATIENCE_MS = 20_000
/** A table whose last word begins this near the end of its track is whole. */
const LAST_WORD_SECONDS = 5

const VOICE_NOT_FOUND = 'The requested URL was not found on this server.'
const TOO_LONG = 'resource unavailable'

class TextToSpeechError extends Error {
  override name = 'TextToSpeechError'
}

let isSetUp = false
let isServing = false
let shouldResumeAfterDuck = false
let positionWrittenAt = 0
let hasSpoken = false
let stallTimer: ReturnType<typeof setTimeout> | undefined

export async function init(): Promise<void> {
  if (isSetUp) {
    return
  }
  isSetUp = true
  await delay(SET_UP_DELAY_MS)
  try {
    if (!isServing) {
      isServing = true
      backgroundService()
      registerSettingsListener()
    }
    await audioPlayer.setUp({
      playBuffer: 2.5,
      minBuffer: 20,
      maxBuffer: 120,
      backBuffer: 300,
      cacheKilobytes: 1024,
      jumpInterval: JUMP_SECONDS,
      progressInterval: 1,
    })
  } catch (error) {
    // As when the app was started in the background; the next start of listening tries again.
    isSetUp = false
    logFailure(error)
  }
}

function registerSettingsListener(): void {
  globalState.subscribe(({ persistent, tts }, before) => {
    const rate = persistent.settings.tts_v2?.playbackRate
    if (rate && tts && rate !== before.persistent.settings.tts_v2?.playbackRate) {
      audioPlayer.setRate(rate).catch(logFailure)
    }
    // Signing out empties the state without a word to the player.
    if (before.tts && !tts) {
      hasSpoken = false
      audioPlayer.reset().catch(logFailure)
    }
  })
}

const gestures = () => globalState.getState().client.headphoneGestures

const handlers: {
  [Name in keyof AudioEvents]: (event: AudioEvents[Name]) => Promise<void> | void
} = {
  state: onState,
  progress: onProgress,
  error: onError,
  'remote-play': () => ttsController.play(),
  'remote-pause': () => {
    // Also during a call, which is then not the reason any more.
    shouldResumeAfterDuck = false
    return ttsController.pause()
  },
  'remote-play-pause': () => ttsController.toggleIsPlaying(),
  'remote-stop': () => ttsController.stop(),
  'remote-jump-forward': () => ttsController.jumpForward(),
  'remote-jump-backward': () => ttsController.jumpBackward(),
  'remote-seek': ({ position }) => ttsController.seek(position),
  'remote-next': () => handleHeadphoneAction(gestures().nextTrack),
  'remote-previous': () => handleHeadphoneAction(gestures().previousTrack),
  'remote-duck': onDuck,
  'active-track-changed': () => {},
  'queue-ended': () => {},
  metadata: () => {},
}

function backgroundService(): void {
  const listen = <Name extends keyof AudioEvents>(name: Name) =>
    audioPlayer.on(name, async (event) => {
      if (name !== 'progress') {
        logger.debug(name, event)
      }
      try {
        await handlers[name](event)
      } catch (error) {
        logFailure(error)
      }
    })
  for (const name of Object.keys(handlers)) {
    listen(name as keyof AudioEvents)
  }
}

async function handleHeadphoneAction(action: HeadphoneAction): Promise<void> {
  if (action === HeadphoneAction.Highlight) {
    await ttsController.createHighlight()
  } else if (action === HeadphoneAction.JumpForward) {
    await ttsController.jumpForward()
  } else if (action === HeadphoneAction.JumpBackward) {
    await ttsController.jumpBackward()
  }
}

async function onState({ state }: AudioEvents['state']): Promise<void> {
  livePlayback.setState({ state })
  clearTimeout(stallTimer)
  hasSpoken ||= state === 'playing'
  if (isWaitingForSound()) {
    await watchForStall()
    await completeWordBoundaries()
  } else if (state === 'playing') {
    updatePlaybackRate()
    await ttsController.updateCurrentPlayingTrackInState()
    await completeWordBoundaries()
  } else if (state === 'paused' || state === 'ended') {
    if (state === 'ended' && !ttsController.hasNextTrack()) {
      await writeEnd()
    }
    if (!(await ttsController.trySeekingToNextTrackIfAtTheEnd())) {
      await audioPlayer.rest()
    }
  }
}

const isWaitingForSound = () => ['loading', 'buffering'].includes(livePlayback.getState().state)

/** A slow stream may take its time, as long as more of it arrives. */
async function watchForStall(): Promise<void> {
  const { buffered } = await audioPlayer.getProgress()
  if (!isWaitingForSound()) {
    return
  }
  const check = async () =>
    (await audioPlayer.getProgress()).buffered === buffered
      ? onError({ isUnanswered: true })
      : watchForStall()
  clearTimeout(stallTimer)
  stallTimer = setTimeout(() => check().catch(logFailure), STALL_PATIENCE_MS)
}

/** The tables come only with the whole content, which is too much to fetch at every jump. */
async function completeWordBoundaries(): Promise<void> {
  const tts = getTtsState()
  const document = tts && (await getDocument(tts.playingDocId))
  if (!document) {
    return
  }
  const lastStart = getWordBoundaries(document)?.[tts.playingChunkId]?.at(-1)?.[0]
  const { duration } = await audioPlayer.getProgress()
  if (lastStart === undefined || duration - lastStart > LAST_WORD_SECONDS) {
    await fetchWordBoundaries()
  }
}

async function onProgress({ position, duration }: AudioEvents['progress']): Promise<void> {
  // The last time lies ahead when the clock was set back.
  if (Math.abs(Date.now() - positionWrittenAt) >= POSITION_INTERVAL_MS) {
    await writePosition(position, duration)
  }
}

/** The text has been heard to its end, and counts as read. */
async function writeEnd(): Promise<void> {
  const { position, duration } = await audioPlayer.getProgress()
  // The end may be that of the chunk before, when the last one is already loaded.
  if (duration > 0 && duration - position < END_TOLERANCE_SECONDS) {
    await writePosition(duration, duration)
  }
}

async function writePosition(position: number, duration: number): Promise<void> {
  positionWrittenAt = Date.now()
  const tts = getTtsState()
  // Read each time: its language, and with it the voice, may have changed.
  const document = tts && (await getDocument(tts.playingDocId))
  if (document) {
    await ttsController.handleBackgroundProgressUpdate(
      document,
      tts.playingChunkId,
      position,
      duration,
    )
  } else if (tts) {
    // Deleted on another device.
    await ttsController.stop()
  }
}

async function onDuck({ permanent, paused }: AudioEvents['remote-duck']): Promise<void> {
  if (permanent) {
    shouldResumeAfterDuck = false
    await ttsController.pause()
  } else if (paused) {
    const state = await getTrackPlayerState()
    shouldResumeAfterDuck ||=
      state === TrackPlayerState.Playing || state === TrackPlayerState.Loading
    await ttsController.pause()
  } else if (shouldResumeAfterDuck) {
    shouldResumeAfterDuck = false
    await ttsController.play()
  }
}

async function onError(event: AudioEvents['error']): Promise<void> {
  if (livePlayback.getState().isBrokenOff) {
    return
  }
  const tts = getTtsState()
  ttsController.giveUp()
  captureException(new TextToSpeechError('The stream could not be played'), {
    event,
    // The list's query may hold what the person searched for.
    tts: tts && { ...tts, currentlyPlayingListQuery: undefined },
    textToSpeechSettings: getTtsSettings(),
  })
  const document = tts && (await getDocument(tts.playingDocId))
  const refusal = document && isDocumentUsingUnrealSpeech(document) ? event.error : undefined
  if (refusal === VOICE_NOT_FOUND) {
    // The state stays, so that the other voice goes on at the same place.
    showUnrealSpeechError(() => ttsController.switchVoiceToV2().catch(logFailure))
    return
  }
  if (refusal === TOO_LONG) {
    showLongDocumentTTSAlert()
  } else {
    showUnexpectedErrorAlert()
  }
  await (event.isUnanswered && hasSpoken ? ttsController.breakOff() : ttsController.stop())
}
