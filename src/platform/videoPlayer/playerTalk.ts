/**
 * What the video site's own script says to its embedded player, and hears from it. We say it
 * ourselves, so that no outside script runs where the app's storage is.
 */

export type PlayerState = 'unstarted' | 'ended' | 'playing' | 'paused' | 'buffering' | 'cued'

const STATES = new Map<unknown, PlayerState>([
  [-1, 'unstarted'],
  [0, 'ended'],
  [1, 'playing'],
  [2, 'paused'],
  [3, 'buffering'],
  [5, 'cued'],
])
const ERRORS = new Map<unknown, string>([
  [2, 'invalid_parameter'],
  [5, 'HTML5_error'],
  [100, 'video_not_found'],
  [101, 'embed_not_allowed'],
  [150, 'embed_not_allowed'],
])
const GREETING_EVERY_MS = 250

export interface PlayerReports {
  onReady(): void
  onStateChange(state: PlayerState): void
  onRateChange(rate: number): void
  onError(reason: string): void
}

const isAmount = (value: unknown): value is number => Number.isFinite(value) && Number(value) >= 0

export class PlayerTalk {
  state: PlayerState = 'cued'
  /** In seconds; 0 until it is known. */
  duration = 0
  private rate = 1
  private reported = { seconds: 0, at: 0 }
  private hasPlayed = false
  private greeting?: ReturnType<typeof setInterval>

  constructor(
    private readonly post: (text: string) => void,
    private readonly reports: PlayerReports,
  ) {}

  /** The player says nothing before it is greeted, and hears nothing before it has loaded. */
  start(): void {
    this.greeting = setInterval(() => this.say({ event: 'listening' }), GREETING_EVERY_MS)
  }

  stop(): void {
    clearInterval(this.greeting)
    this.greeting = undefined
  }

  play = () => this.command('playVideo')
  pause = () => this.command('pauseVideo')
  setRate = (rate: number) => this.command('setPlaybackRate', rate)

  seekTo(seconds: number): void {
    this.setTime(seconds)
    this.command('seekTo', seconds, true)
  }

  /** In seconds. The player promises no rate of reports, so the time runs on between them. */
  getCurrentTime(): number {
    const { seconds, at } = this.reported
    const since = this.state === 'playing' ? ((performance.now() - at) / 1000) * this.rate : 0
    return Math.min(seconds + since, this.duration || Number.POSITIVE_INFINITY)
  }

  hear = (text: string): void => {
    const { event, info } = parse(text) ?? {}
    if (typeof event !== 'string') {
      return
    }
    if (this.greeting) {
      this.stop()
      this.command('addEventListener', 'onError')
    }
    if (event === 'onReady') {
      this.reports.onReady()
    } else if (event === 'onError') {
      this.reports.onError(ERRORS.get(info) ?? 'unknown')
    } else if (event === 'infoDelivery' || event === 'initialDelivery') {
      this.take(Object(info))
    }
  }

  private take({
    currentTime,
    duration,
    playerState,
    playbackRate,
  }: Record<string, unknown>): void {
    this.setTime(isAmount(currentTime) ? currentTime : this.getCurrentTime())
    if (isAmount(duration)) {
      this.duration = duration
    }
    if (isAmount(playbackRate) && playbackRate > 0 && playbackRate !== this.rate) {
      this.rate = playbackRate
      this.reports.onRateChange(playbackRate)
    }
    const state = STATES.get(playerState)
    this.hasPlayed ||= state === 'playing'
    // A player that has only loaded says "unstarted" too, which is no wish to play.
    if (state && state !== this.state && (state !== 'unstarted' || this.hasPlayed)) {
      this.state = state
      this.reports.onStateChange(state)
    }
  }

  private setTime(seconds: number): void {
    this.reported = { seconds, at: performance.now() }
  }

  private command(func: string, ...args: unknown[]): void {
    this.say({ event: 'command', func, args })
  }

  private say(message: object): void {
    this.post(JSON.stringify({ ...message, id: 1, channel: 'widget' }))
  }
}

function parse(text: string): { event?: unknown; info?: unknown } | null {
  try {
    return JSON.parse(text)
  } catch {
    // The player's page posts other things as well.
    return null
  }
}
