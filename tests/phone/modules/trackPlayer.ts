/*
 * Plays tracks without sound: the position is worked out from a clock whenever someone asks, and
 * changes of state are told as events. All state is kept in `device.player`, so a module made anew
 * for the same device goes on where the last one was. `load` asks the server for the track's size,
 * which gives the duration, and until that is known `play` does nothing.
 */
import type { Device } from '../device'
import type { Run } from '../engine'

/**
 * Turns a file's size into its duration: 40,000 bytes last 10 seconds.
 */
const BYTES_PER_SECOND = 4000

/**
 * The module of `react-native-track-player`. It asks the server for each track as the real one does,
 * and lets a clock run in place of the sound. Tests send the events of headphones themselves.
 */
export function makeTrackPlayer(
  device: Device,
  run: Run,
  emit: (eventName: string, event?: unknown) => void,
) {
  const { player } = device

  // With the clock set to 10 two seconds ago and a rate of 1.5, a playing track is at 13, or at
  // its end if that comes sooner.
  const getPosition = () =>
    Math.min(
      player.duration,
      player.clock.position +
        (player.state === 'playing' ? ((Date.now() - player.clock.at) / 1000) * player.rate : 0),
    )
  const setPosition = (position = getPosition()) => {
    player.clock = { position, at: Date.now() }
  }
  const setState = (next: string) => {
    // Must come before the state changes, as `getPosition` looks at it: otherwise a pause would
    // lose the time just played, and a start would count the time spent paused.
    setPosition()
    if (player.state === next) return
    player.state = next
    if (next === 'ready') player.hasFocus = true
    if (next === 'none' || next === 'error') player.hasFocus = false
    emit('playback-state', { state: next })
  }
  const tellProgress = () => {
    if (player.state !== 'playing') return
    emit('playback-progress-updated', { position: getPosition(), duration: player.duration })
    // The two can be equal because `getPosition` stops exactly at the duration.
    if (getPosition() === player.duration) setState('ended')
  }

  return {
    addListener() {},
    removeListeners() {},
    getConstants: () => ({}),
    async setupPlayer() {},
    async updateOptions({ progressUpdateEventInterval }: { progressUpdateEventInterval: number }) {
      run.repeat(tellProgress, progressUpdateEventInterval * 1000)
    },
    async load(loaded: { url: string; headers: Record<string, string> }) {
      player.track = loaded
      // Set before the state, so that `setState` caps the position at 0 and the new track doesn't
      // begin where the last one was.
      player.duration = 0
      setState('loading')
      const open = async () => {
        // Asks for a single byte; the size follows the slash in the answer, as in "bytes
        // 0-0/40000".
        const response = await device.fetch(loaded.url, {
          headers: { ...loaded.headers, range: 'bytes=0-0' },
        })
        if (response.status !== 206) throw new Error('Source error')
        return Number(response.headers.get('content-range')!.split('/')[1]) / BYTES_PER_SECOND
      }
      open().then(
        (seconds) => {
          // The track may have been replaced or reset meanwhile. Objects are compared, not
          // addresses, so an earlier load of the same address is outdated too.
          if (player.track !== loaded) return
          // Must precede `setState`, which would otherwise cap a position sought during loading at
          // 0.
          player.duration = seconds
          setState('ready')
        },
        ({ message }) => {
          if (player.track !== loaded) return
          setState('error')
          emit('playback-error', { code: 'android-io-bad-http-status', message })
        },
      )
    },
    async reset() {
      player.track = undefined
      player.duration = 0
      setState('none')
    },
    play: async () => void (player.duration > 0 && setState('playing')),
    pause: async () => void (player.state === 'playing' && setState('paused')),
    async seekTo(position: number) {
      setPosition(position)
      if (!player.duration) return
      const wasPlaying = player.state === 'playing'
      setState('buffering')
      setState('ready')
      if (wasPlaying) setState('playing')
    },
    acquireWakeLock: async () => void (player.isWakeful = true),
    abandonWakeLock: async () => void (player.isWakeful = false),
    async setRate(newRate: number) {
      // Settles the time played at the old rate first: after 4 seconds at 1, a change to 2 must
      // leave the position at 4, not 8.
      setPosition()
      player.rate = newRate
    },
    getProgress: async () => ({
      position: getPosition(),
      duration: player.duration,
      buffered: player.duration,
    }),
    getPlaybackState: async () => ({ state: player.state }),
  }
}
