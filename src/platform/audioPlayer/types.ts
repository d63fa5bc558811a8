export interface AudioTrack {
  url: string
  title: string
  artist: string
  /** An address; any other text shows no picture. */
  artwork: string
  /** Sent with every request for the stream. */
  headers?: Record<string, string>
  initialTime?: number
  pitchAlgorithm?: 'speech'
}

export type PlaybackState =
  'none' | 'ready' | 'playing' | 'paused' | 'stopped' | 'loading' | 'buffering' | 'error' | 'ended'

/** A track is there, and nothing of it is heard or awaited. */
export const SILENT_STATES: readonly PlaybackState[] = ['ready', 'paused', 'ended']

/** In seconds; the duration is 0 until it is known. */
export interface Progress {
  position: number
  duration: number
  buffered: number
}

/** No event carries a track, since its headers must reach no log. */
export interface AudioEvents {
  state: { state: PlaybackState }
  progress: { position: number; duration: number }
  /** `error` is the text with which the server refuses the stream, when it does. Out of reach it answers nothing. */
  error: { error?: string; isUnanswered?: boolean }
  'remote-play': undefined
  'remote-pause': undefined
  /** The main button of a headset. */
  'remote-play-pause': undefined
  'remote-stop': undefined
  'remote-next': undefined
  'remote-previous': undefined
  'remote-jump-forward': undefined
  'remote-jump-backward': undefined
  'remote-seek': { position: number }
  /** Another sound takes over: for good, for a moment (`paused`), or no longer (neither). */
  'remote-duck': { permanent: boolean; paused: boolean }
  'active-track-changed': undefined
  'queue-ended': undefined
  metadata: undefined
}

/** Times in seconds. A browser chooses its buffers itself. */
export interface AudioPlayerOptions {
  playBuffer: number
  minBuffer: number
  maxBuffer: number
  backBuffer: number
  cacheKilobytes: number
  jumpInterval: number
  progressInterval: number
}

/** Plays one track at a time, also in the background, and hears the system's controls. */
export interface AudioPlayer {
  /** Also ends what still plays from before the app reloaded itself. */
  setUp(options: AudioPlayerOptions): Promise<void>
  /** Replaces the track that is held. A stream that can't be had is told by the event "error". */
  load(track: AudioTrack): Promise<void>
  /** Keeps the device awake, also between two tracks, until one of the next three is called. */
  play(): Promise<void>
  pause(): Promise<void>
  /** After a pause or an end that nothing follows. */
  rest(): Promise<void>
  /** Stops, and drops the track. */
  reset(): Promise<void>
  seekTo(seconds: number): Promise<void>
  /** The pitch stays. */
  setRate(rate: number): Promise<void>
  /** With all the fields that it was loaded with. */
  getActiveTrack(): Promise<AudioTrack | undefined>
  getProgress(): Promise<Progress>
  getState(): Promise<PlaybackState>
  /** For as long as the app runs. */
  on<Name extends keyof AudioEvents>(name: Name, listener: (event: AudioEvents[Name]) => void): void
}
