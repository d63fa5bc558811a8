import { create } from 'zustand'
import { audioPlayer } from '#/platform/audioPlayer'
import { type PlaybackState, SILENT_STATES } from '#/platform/audioPlayer/types'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

/** How the app sees the audio player. */
export const TrackPlayerState = {
  Loading: 'loading',
  Off: 'off',
  Paused: 'paused',
  Playing: 'playing',
} as const
export type TrackPlayerState = (typeof TrackPlayerState)[keyof typeof TrackPlayerState]

interface Playback {
  state: PlaybackState
  /** The connection has failed amid the stream: only a new one can go on. */
  isBrokenOff: boolean
}

/** What the player told last; the playback service keeps it. */
export const livePlayback = create<Playback>(() => ({ state: 'none', isBrokenOff: false }))

/** A player may tell of the failure itself at once or much later. Meanwhile, "play" goes on at the same place. */
const asHeld = ({ state, isBrokenOff }: Playback): PlaybackState =>
  isBrokenOff && state === 'error' ? 'paused' : state

export function convertTrackPlayerPlaybackState(state: PlaybackState): TrackPlayerState {
  if (SILENT_STATES.includes(state)) {
    return TrackPlayerState.Paused
  }
  switch (state) {
    case 'loading':
    case 'buffering':
      return TrackPlayerState.Loading
    case 'playing':
      return TrackPlayerState.Playing
    default:
      return TrackPlayerState.Off
  }
}

export function getTrackPlayerStateFromGlobalStateAndTrackPlayer(
  {
    ttsFetchingTimestamp,
    tts,
    ttsLoading,
  }: Pick<GlobalState, 'ttsFetchingTimestamp' | 'tts' | 'ttsLoading'>,
  playbackState: PlaybackState = 'none',
): TrackPlayerState {
  if (ttsFetchingTimestamp || ttsLoading) {
    return TrackPlayerState.Loading
  }
  const state = convertTrackPlayerPlaybackState(playbackState)
  return tts || state === TrackPlayerState.Off ? state : TrackPlayerState.Loading
}

export async function getTrackPlayerState(): Promise<TrackPlayerState> {
  const playback = { ...livePlayback.getState(), state: await audioPlayer.getState() }
  return getTrackPlayerStateFromGlobalStateAndTrackPlayer(globalState.getState(), asHeld(playback))
}

export function useTrackPlayerState(): TrackPlayerState {
  const playbackState = livePlayback(asHeld)
  return globalState((state) =>
    getTrackPlayerStateFromGlobalStateAndTrackPlayer(state, playbackState),
  )
}
