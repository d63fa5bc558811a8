/*
 * Plays one track at a time through a single audio element, made when first needed, and tells
 * listeners by event name. `load` waits for the service worker, then sets the track and the
 * address. The worker asks back over a message port which headers belong to that address, and the
 * page answers from `activeTrack`. The state is read afresh from the element and the track: DOM
 * events merely prompt `tellState` to compare it with what was last told.
 */
import { explainFailure } from './explainFailure'
import type { AudioEvents, AudioPlayer, AudioTrack, PlaybackState } from './types'

const STATE_EVENTS = 'loadedmetadata canplay play playing waiting seeking seeked pause ended error'

const REMOTE_ACTIONS = {
  play: 'remote-play',
  pause: 'remote-pause',
  stop: 'remote-stop',
  nexttrack: 'remote-next',
  previoustrack: 'remote-previous',
  seekforward: 'remote-jump-forward',
  seekbackward: 'remote-jump-backward',
} as const

const listeners = new Map<keyof AudioEvents, ((event: never) => void)[]>()
let element: HTMLAudioElement | undefined
let activeTrack: AudioTrack | undefined
let toldState: PlaybackState = 'none'
let progressIntervalMs = 1000

function emit<Name extends keyof AudioEvents>(name: Name, event: AudioEvents[Name]): void {
  for (const listener of listeners.get(name) ?? []) {
    listener(event as never)
  }
}

/**
 * The order matters. A failed element may still have no data and would pass for loading, and one
 * that has ended is also paused. Ranges in `played` tell a pause from a track that was never
 * started.
 */
function readState(): PlaybackState {
  if (!element || !activeTrack) return 'none'
  if (element.error) return 'error'
  if (element.readyState === element.HAVE_NOTHING) return 'loading'
  if (element.ended) return 'ended'
  if (element.paused) return element.played.length > 0 ? 'paused' : 'ready'
  return element.seeking || element.readyState < element.HAVE_FUTURE_DATA ? 'buffering' : 'playing'
}

function tellState(): void {
  const state = readState()
  if (state !== toldState) {
    toldState = state
    emit('state', { state })
  }
}

function readProgress() {
  // Without a track the element is not read at all, so nothing left over from the last one shows
  // through: the defaults give zeros.
  const { currentTime = 0, duration = 0, buffered } = (activeTrack && element) ?? {}
  return {
    position: currentTime,
    duration: Number.isFinite(duration) ? duration : 0,
    buffered: buffered?.length ? buffered.end(buffered.length - 1) : 0,
  }
}

function getElement(): HTMLAudioElement {
  if (element) return element
  element = new Audio()
  element.preload = 'auto'
  for (const name of STATE_EVENTS.split(' ')) {
    element.addEventListener(name, tellState)
  }
  // Unlike a timer, this is not slowed down in a hidden tab.
  let toldAt = 0
  element.addEventListener('timeupdate', () => {
    // With an interval of 1000 and a `timeupdate` about every 250 ms, roughly one in four is
    // passed on.
    if (readState() === 'playing' && performance.now() - toldAt >= progressIntervalMs) {
      toldAt = performance.now()
      const { position, duration } = readProgress()
      emit('progress', { position, duration })
    }
  })
  element.addEventListener('error', async () => {
    const failed = activeTrack
    const event = failed && (await explainFailure(failed))
    // The explanation takes time, and another track may have been loaded meanwhile; its listeners
    // must not hear of the old failure.
    if (event && failed === activeTrack) emit('error', event)
  })
  return element
}

/** Resolves once `streamWorker.ts` sees this page's requests. */
async function connectStreamWorker(): Promise<void> {
  const workers = navigator.serviceWorker
  // The worker waits for a reply, so an address other than the active track's gets an empty
  // object. `href` makes the track's address comparable with the absolute one of the request.
  workers.onmessage = ({ data: url, ports }) =>
    ports[0]?.postMessage(
      activeTrack && new URL(activeTrack.url).href === url ? activeTrack.headers : {},
    )
  if (workers.controller) return
  // Listens before registering, so that the change which the claim brings about can't be missed.
  const controlled = new Promise((resolve) => {
    workers.oncontrollerchange = resolve
  })
  await workers.register('/streamWorker.js')
  ;(await workers.ready).active?.postMessage('claim')
  await controlled
}

/** Without a track the media keys belong to whatever else plays, such as a video. */
function showInSystem(track: AudioTrack | undefined): void {
  const session = navigator.mediaSession as MediaSession | undefined
  if (!session) return
  session.metadata = track
    ? new MediaMetadata({
        title: track.title,
        artist: track.artist,
        artwork:
          /^https?:/.test(track.artwork) && URL.canParse(track.artwork)
            ? [{ src: track.artwork }]
            : [],
      })
    : null
  for (const [action, name] of Object.entries(REMOTE_ACTIONS)) {
    session.setActionHandler(
      action as MediaSessionAction,
      track ? () => emit(name, undefined) : null,
    )
  }
  session.setActionHandler(
    'seekto',
    track ? ({ seekTime = 0 }) => emit('remote-seek', { position: seekTime }) : null,
  )
}

/**
 * Counts calls of `load` and `reset`, so that a load can tell after its wait whether it was
 * overtaken. If a load takes number 1 and a reset makes it 2, the load finds 1 against 2 and
 * leaves the player alone.
 */
let loads = 0

export const audioPlayer: AudioPlayer = {
  async setUp({ progressInterval }) {
    progressIntervalMs = progressInterval * 1000
  },
  async load(track) {
    const load = ++loads
    await connectStreamWorker()
    if (load !== loads) return
    activeTrack = track
    getElement().src = track.url
    showInSystem(track)
    emit('active-track-changed', undefined)
    tellState()
  },
  async play() {
    // It settles only once there is sound. A failure is told by its event, and where the browser
    // wants a tap first, the player stays paused.
    if (activeTrack) element?.play().catch(tellState)
  },
  pause: async () => element?.pause(),
  async rest() {},
  async reset() {
    // Counted even when no track is held, since a load may still be waiting for the worker.
    loads++
    if (!activeTrack) return
    activeTrack = undefined
    element?.removeAttribute('src')
    // Taking the attribute away doesn't stop the element; `load` makes it drop the old stream.
    element?.load()
    showInSystem(undefined)
    tellState()
  },
  async seekTo(seconds) {
    if (activeTrack) getElement().currentTime = seconds
  },
  async setRate(rate) {
    // A new track begins at the default rate.
    Object.assign(getElement(), { defaultPlaybackRate: rate, playbackRate: rate })
  },
  getActiveTrack: async () => activeTrack,
  getProgress: async () => readProgress(),
  getState: async () => readState(),
  // A new array for each addition leaves the one that `emit` may be walking through unchanged.
  on: (name, listener) => void listeners.set(name, [...(listeners.get(name) ?? []), listener]),
}
