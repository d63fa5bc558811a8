import type { Device } from '../device'
import type { Run } from '../engine'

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
  let track: object | undefined
  let state = 'none'
  let duration = 0
  let rate = 1
  let clock = { position: 0, at: 0 }

  const getPosition = () =>
    Math.min(
      duration,
      clock.position + (state === 'playing' ? ((Date.now() - clock.at) / 1000) * rate : 0),
    )
  const setPosition = (position = getPosition()) => {
    clock = { position, at: Date.now() }
  }
  const setState = (next: string) => {
    setPosition()
    if (state !== next) emit('playback-state', { state: (state = next) })
  }
  const tellProgress = () => {
    if (state !== 'playing') return
    emit('playback-progress-updated', { position: getPosition(), duration })
    if (getPosition() === duration) setState('ended')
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
      track = loaded
      duration = 0
      setState('loading')
      const open = async () => {
        const response = await device.fetch(loaded.url, {
          headers: { ...loaded.headers, range: 'bytes=0-0' },
        })
        if (response.status !== 206) throw new Error('Source error')
        return Number(response.headers.get('content-range')!.split('/')[1]) / BYTES_PER_SECOND
      }
      open().then(
        (seconds) => {
          if (track !== loaded) return
          duration = seconds
          setState('ready')
        },
        ({ message }) => {
          if (track !== loaded) return
          setState('error')
          emit('playback-error', { code: 'android-io-bad-http-status', message })
        },
      )
    },
    async reset() {
      track = undefined
      duration = 0
      setState('none')
    },
    play: async () => void (duration > 0 && setState('playing')),
    pause: async () => void (state === 'playing' && setState('paused')),
    seekTo: async (position: number) => setPosition(position),
    async setRate(newRate: number) {
      setPosition()
      rate = newRate
    },
    getProgress: async () => ({ position: getPosition(), duration, buffered: duration }),
    getPlaybackState: async () => ({ state }),
  }
}
