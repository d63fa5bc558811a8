import { globalState } from '#/store/state/globalState'

/** How the app sees the audio player. */
export const TrackPlayerState = {
  Loading: 'loading',
  Off: 'off',
  Paused: 'paused',
  Playing: 'playing',
} as const
export type TrackPlayerState = (typeof TrackPlayerState)[keyof typeof TrackPlayerState]

export const useTrackPlayerState = (): TrackPlayerState =>
  globalState(({ tts, ttsLoading }) => {
    if (ttsLoading) {
      return TrackPlayerState.Loading
    }
    if (!tts) {
      return TrackPlayerState.Off
    }
    return tts.trackPlayerInfo?.isPlaying === false
      ? TrackPlayerState.Paused
      : TrackPlayerState.Playing
  })
