import type { FrameLocator, Page } from 'playwright-core'

interface Ear {
  audio?: HTMLMediaElement
  /** `[position in the track, loudness]`, many times a second while it plays. */
  heard: [number, number][]
  /** What the keys of headphones and the system's controls would call. */
  mediaKeys: Record<string, MediaSessionActionHandler | null>
}

declare const ear: Ear

/** Runs on the sound's own thread, so it misses nothing while the page is busy. */
const METER = `registerProcessor('meter', class extends AudioWorkletProcessor {
  squares = 0
  count = 0
  process([[samples = []]]) {
    for (const sample of samples) this.squares += sample ** 2
    this.count += samples.length
    if (this.count >= 512) {
      this.port.postMessage([currentTime, Math.sqrt(this.squares / this.count)])
      this.squares = this.count = 0
    }
    return true
  }
})`

/** Leads the app's sound through a meter: no sound card is needed. For `openAsPhone`'s `prepare`. */
export const lendAnEar = (page: Page) =>
  page.addInitScript((METER) => {
    if (window !== window.top) return
    const ear: Ear = { heard: [], mediaKeys: {} }
    Object.assign(window, { ear })
    navigator.mediaSession.setActionHandler = (action, handler) => {
      ear.mediaKeys[action] = handler
    }
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      if (!ear.audio) {
        ear.audio = this
        const context = new AudioContext()
        const source = context.createMediaElementSource(this)
        const program = URL.createObjectURL(new Blob([METER], { type: 'text/javascript' }))
        void context.audioWorklet.addModule(program).then(() => {
          const meter = new AudioWorkletNode(context, 'meter')
          source.connect(meter).connect(context.destination)
          meter.port.onmessage = ({ data: [time, level] }) => {
            if (this.paused || this.seeking || this.readyState < this.HAVE_FUTURE_DATA) return
            const age = (context.currentTime - time) * this.playbackRate
            ear.heard.push([this.currentTime - age, level])
          }
        })
      }
      return play.call(this)
    }
  }, METER)

export const getPlayer = (page: Page) =>
  page.evaluate(() => {
    const {
      currentTime = 0,
      duration = 0,
      paused = true,
      playbackRate,
      played,
      src,
    } = ear.audio ?? {}
    const query = new URLSearchParams(src?.split('?')[1])
    return {
      position: currentTime,
      duration,
      playedFrom: played?.length ? played.start(played.length - 1) : undefined,
      isPlaying: !paused && ear.audio!.readyState >= ear.audio!.HAVE_FUTURE_DATA,
      rate: playbackRate,
      voice: query.get('voice'),
      chunkId: query.get('chunkId'),
    }
  })

/** From now on, for so many seconds of the track. */
export async function listen(page: Page, seconds: number): Promise<Ear['heard']> {
  await page.evaluate(() => ear.heard.splice(0))
  await page.waitForFunction(
    (least) => ear.heard.length > 0 && ear.heard.at(-1)![0] - ear.heard[0]![0] >= least,
    seconds,
  )
  return await page.evaluate(() => ear.heard)
}

export const pressMediaKey = (page: Page, action: MediaSessionAction, seekTime?: number) =>
  page.evaluate((details) => ear.mediaKeys[details.action]!(details), { action, seekTime })

/** The letters under the mark, when it is on the screen. */
export const getMarkedWord = (text: Page | FrameLocator) =>
  text.locator('.tts-position-indicator-start').evaluate(async (mark) => {
    await Promise.allSettled(mark.getAnimations().map(({ finished }) => finished))
    const { left, right, top, height } = mark.getBoundingClientRect()
    const [start, end] = [left + 1, right].map((x) =>
      document.caretRangeFromPoint(x, top + height / 2),
    )
    if (height === 0 || !start || !end) return undefined
    start.setEnd(end.startContainer, end.startOffset)
    return start.toString().replaceAll('\u2060', '').trim()
  })
