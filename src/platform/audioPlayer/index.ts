/*
 * Wraps the track player library in the app's own AudioPlayer interface. Calls go down to the
 * library, and its events come back through a table of subscriptions that gives listeners the
 * app's own shapes. Two variables are shared between both directions: the loaded track, which
 * decides whether a failure is still worth reporting, and the lost focus, which makes the next
 * play claim the sound again. Setting up has to finish before a track is loaded or played.
 */
import TrackPlayer, {
  AndroidAudioContentType,
  AppKilledPlaybackBehavior,
  Capability,
  Event,
  PitchAlgorithm,
} from 'react-native-track-player'
import { explainFailure } from './explainFailure'
import type { AudioEvents, AudioPlayer, AudioTrack, PlaybackState } from './types'

type Subscribe<Name extends keyof AudioEvents> = (
  listener: (event: AudioEvents[Name]) => void,
) => void

/**
 * Joins one or more library events into one listener and drops what they carry, so chapter, timed
 * and common metadata all arrive as the same bare signal.
 */
const withoutPayload =
  (...events: Event[]) =>
  (listener: (event: undefined) => void) => {
    for (const event of events) {
      TrackPlayer.addEventListener(event, () => listener(undefined))
    }
  }

/**
 * Compared by identity, so loading another object counts as another track even if its address is
 * the same.
 */
let activeTrack: AudioTrack | undefined
/** Another app's sound has taken over for good. */
let hasLostFocus = false

/**
 * The mapped type makes the compiler demand an entry for each name in AudioEvents.
 */
const subscriptions: { [Name in keyof AudioEvents]: Subscribe<Name> } = {
  state: (listener) =>
    TrackPlayer.addEventListener(Event.PlaybackState, ({ state }) =>
      listener({ state: state as PlaybackState }),
    ),
  progress: (listener) =>
    TrackPlayer.addEventListener(Event.PlaybackProgressUpdated, ({ position, duration }) =>
      listener({ position, duration }),
    ),
  error: (listener) =>
    TrackPlayer.addEventListener(Event.PlaybackError, async () => {
      void TrackPlayer.abandonWakeLock()
      // Asking the address can take up to three seconds. If another track was loaded or the player
      // was reset meanwhile, the answer concerns nothing that is still there and is dropped.
      const failed = activeTrack
      const event = failed ? await explainFailure(failed) : {}
      if (failed === activeTrack) {
        listener(event)
      }
    }),
  'remote-play': withoutPayload(Event.RemotePlay),
  'remote-pause': withoutPayload(Event.RemotePause),
  'remote-play-pause': withoutPayload(Event.RemotePlayPause),
  'remote-stop': withoutPayload(Event.RemoteStop),
  'remote-next': withoutPayload(Event.RemoteNext),
  'remote-previous': withoutPayload(Event.RemotePrevious),
  'remote-jump-forward': withoutPayload(Event.RemoteJumpForward),
  'remote-jump-backward': withoutPayload(Event.RemoteJumpBackward),
  'remote-seek': (listener) => TrackPlayer.addEventListener(Event.RemoteSeek, listener),
  'remote-duck': (listener) =>
    TrackPlayer.addEventListener(Event.RemoteDuck, (event) => {
      // A passing interruption after a permanent one must not clear the flag; load and play do
      // that.
      hasLostFocus ||= event.permanent
      listener(event)
    }),
  'active-track-changed': withoutPayload(Event.PlaybackActiveTrackChanged),
  'queue-ended': withoutPayload(Event.PlaybackQueueEnded),
  metadata: withoutPayload(
    Event.MetadataChapterReceived,
    Event.MetadataTimedReceived,
    Event.MetadataCommonReceived,
  ),
}

export const audioPlayer: AudioPlayer = {
  async setUp({ cacheKilobytes, jumpInterval, progressInterval, ...buffers }) {
    // While this task runs, React Native keeps the timers going with the screen off.
    TrackPlayer.registerPlaybackService(() => () => new Promise(() => {}))
    // Left to handle interruptions itself, the player would not tell of them.
    await TrackPlayer.setupPlayer({
      ...buffers,
      maxCacheSize: cacheKilobytes,
      androidAudioContentType: AndroidAudioContentType.Speech,
      autoHandleInterruptions: false,
    })
    // It goes on playing while the app reloads itself, which then knows nothing of it.
    await audioPlayer.reset()
    await TrackPlayer.updateOptions({
      capabilities: [
        Capability.Play,
        Capability.Pause,
        Capability.JumpForward,
        Capability.JumpBackward,
        Capability.SeekTo,
        Capability.SkipToPrevious,
        Capability.SkipToNext,
      ],
      android: {
        appKilledPlaybackBehavior: AppKilledPlaybackBehavior.PausePlayback,
        alwaysPauseOnInterruption: true,
      },
      forwardJumpInterval: jumpInterval,
      backwardJumpInterval: jumpInterval,
      progressUpdateEventInterval: progressInterval,
    })
  },
  async load(track) {
    // Set before the library loads, so that a failure during loading is explained with the new
    // track's address and headers.
    activeTrack = track
    hasLostFocus = false
    await TrackPlayer.load({
      ...track,
      artwork: /^https?:/.test(track.artwork) ? track.artwork : undefined,
      pitchAlgorithm: track.pitchAlgorithm && PitchAlgorithm.Voice,
    })
  },
  async play() {
    // Only while sound plays does the system stay awake by itself, not while more of it is loaded.
    void TrackPlayer.acquireWakeLock()
    if (hasLostFocus) {
      // Cleared before the seek, so a second play during it doesn't seek again. The seek goes to
      // the current position: at 42.5 seconds it seeks to 42.5.
      hasLostFocus = false
      // The library claims the sound only as it becomes ready, which a pause doesn't change and a seek does.
      await TrackPlayer.seekTo((await TrackPlayer.getProgress()).position)
    }
    await TrackPlayer.play()
  },
  async pause() {
    await TrackPlayer.pause()
    await TrackPlayer.abandonWakeLock()
  },
  // Lets the phone sleep without touching playback, unlike pause.
  rest: () => TrackPlayer.abandonWakeLock(),
  async reset() {
    // Forgotten first, so a failure that is still being explained no longer matches and stays
    // unreported.
    activeTrack = undefined
    await TrackPlayer.reset()
    await TrackPlayer.abandonWakeLock()
  },
  seekTo: (seconds) => TrackPlayer.seekTo(seconds),
  setRate: (rate) => TrackPlayer.setRate(rate),
  // Answers from this module's memory, not from the player.
  getActiveTrack: async () => activeTrack,
  getProgress: () => TrackPlayer.getProgress(),
  getState: async () => (await TrackPlayer.getPlaybackState()).state as PlaybackState,
  on: (name, listener) => subscriptions[name](listener),
}
