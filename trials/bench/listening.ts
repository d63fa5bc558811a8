/*
 * Measures listening from both ends: what it costs to make speech and how well its word table
 * fits, and how soon sound begins in the app. For the latter, `catchPlayer` replaces browser
 * functions in the page and keeps the app's audio element and seek handler in `heard`, which
 * `timeStart` and `timeSeek` then use. It has to run before the app first plays, and a start has
 * to come before a seek. A plain audio element on the same server is the yardstick.
 */
import type { Page } from 'playwright-core'
import { SECONDS_PER_FRAME } from '../../server/listening/mp3Frames'
import { planSpeech } from '../../server/listening/planSpeech'
import { speakLine } from '../../server/listening/speakLine'
import { timeLine } from '../../server/listening/timeLine'
import { recordLine } from '../../server/listening/voice/recordLine'
import { runFlite } from '../../server/listening/voice/runFlite'
import { writeLongText } from '../../server/sample-library/longText'
import { closeArticle, openArticle } from './articles'
import { compare, type Result, time } from './measure'
import { articlesToOpen } from './opening'
import { type Reader, withApp } from './reader'

const LONGEST_WAIT_FOR_SOUND_MS = 2000
const CLOSING_MS = 600
const ON_TIME_SECONDS = 0.05
const SHARE_ON_TIME = 0.95

const getSentences = () => planSpeech(writeLongText(1, 600, 1)).lines.map(({ text }) => text)

export function compareSentenceCost(): Promise<Result> {
  const sentences = getSentences()
  return compare({
    what: 'A sentence spoken, fitted to its table and coded',
    yardstick: 'Bare Flite',
    limit: 2.5,
    rounds: 15,
    // Rounds run from 0 to 15, so the text must yield at least 16 sentences. Both sides speak the
    // same one in a round.
    run: (round) =>
      time(() =>
        recordLine({ line: sentences[round]!, speaker: { language: 'en', gender: 'female' } }),
      ),
    runYardstick: (round) =>
      time(async () => runFlite(['-voice', 'slt', '-t', sentences[round]!, '-o', 'line.wav'])),
  })
}

/** Without a speech recogniser, only the beginning of a word that follows silence can be heard. */
export async function measureWordTimes({ context }: Reader): Promise<Result> {
  const page = await context.newPage()
  const lines = getSentences()
  const sound = Buffer.concat(await Promise.all(lines.map((line) => speakLine(line, 'af_sky'))))
  let before = 0
  // Turns times within a line into times within the joined sound: if the first line lasts 2 s and
  // the second line's first word starts at 0.3 s, that word is expected at 2.3 s.
  const starts = lines.map((line) => {
    const { starts, frames } = timeLine(line)
    const start = before + starts[0]!
    before += frames * SECONDS_PER_FRAME
    return start
  })
  const errors = await page.evaluate(
    async ([base64, starts]) => {
      const bytes = Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0))
      // Decoding resamples to the context's rate, so an index divided by 16,000 is a time in
      // seconds.
      const decoded = await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(bytes.buffer)
      const samples = decoded.getChannelData(0)
      return starts.map((start) => {
        // The search begins 0.2 s early, to notice words that come too soon. For a start at 2.3 s
        // it begins at sample 33,600; the first loud sample 3,360 further on lies at 2.31 s, an
        // error of 0.01 s. If no sample is loud enough, `findIndex` answers -1 and the error is
        // about -0.2 s, which counts as a miss.
        const from = Math.max(0, Math.round((start - 0.2) * 16_000))
        return (
          (from + samples.subarray(from).findIndex((sample) => Math.abs(sample) > 0.005)) / 16_000 -
          start
        )
      })
    },
    [sound.toString('base64'), starts] as const,
  )
  await page.close()
  const share = errors.filter((error) => Math.abs(error) <= ON_TIME_SECONDS).length / errors.length
  return {
    what: 'First words of sentences whose sound begins within 50 ms of the table',
    reached: `${Math.round(share * 100)}%`,
    yardstick: '',
    compared: '',
    ratio: '',
    limit: `${SHARE_ON_TIME * 100}%`,
    isShort: share < SHARE_ON_TIME,
  }
}

declare const heard: {
  audio: HTMLAudioElement
  seek: MediaSessionActionHandler
  sound(): Promise<number>
}

/** Runs in the page. `sound` answers the time at which the next sound begins. */
function catchPlayer() {
  let onSound = () => {}
  const heard = {
    sound: () =>
      new Promise((resolve) => {
        // Holds a single waiter: a second call before the sound begins would leave the first
        // promise pending.
        onSound = () => resolve(performance.now())
      }),
  }
  Object.assign(window, { heard })
  // The handler is kept here and not passed on to the browser. Handlers for other actions are
  // dropped.
  navigator.mediaSession.setActionHandler = (action, seek) =>
    action === 'seekto' && Object.assign(heard, { seek })
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    Object.assign(heard, { audio: this })
    // Set before the real `play` is called, so the event can't be missed.
    this.onplaying = () => onSound()
    return play.call(this)
  }
}

async function timeStart(page: Page): Promise<number> {
  await page.getByLabel('Open the menu').first().tap()
  const button = page.getByLabel('Listen', { exact: true })
  // A trial tap waits until the button can be tapped but doesn't tap it, which keeps the opening
  // of the menu out of the time.
  await button.tap({ trial: true })
  // Not awaited yet: the page has to be listening before the tap comes. The clock starts in the
  // page when the finger lifts, so the way from the test to the browser isn't counted.
  const taken = page.evaluate(async () => {
    const sound = heard.sound()
    await new Promise((resolve) =>
      addEventListener('pointerup', resolve, { capture: true, once: true }),
    )
    const tappedAt = performance.now()
    return (await sound) - tappedAt
  })
  await button.tap()
  return await taken
}

const timeSeek = (page: Page) =>
  page.evaluate(async () => {
    const [start, sound] = [performance.now(), heard.sound()]
    // Goes through the app's own handler, which exists only once the app has registered it.
    heard.seek({ action: 'seekto', seekTime: heard.audio.duration * 0.8 })
    return (await sound) - start
  })

/** Runs in the page: the start, and then a seek. */
async function timePlainElement(url: string): Promise<[number, number]> {
  const audio = new Audio(url)
  const untilSound = async (act: () => unknown) => {
    const start = performance.now()
    await new Promise((resolve, reject) => {
      Object.assign(audio, { onplaying: resolve, onerror: reject })
      act()
    })
    return performance.now() - start
  }
  const start = await untilSound(() => audio.play())
  const seek = await untilSound(() => Object.assign(audio, { currentTime: audio.duration * 0.8 }))
  // Without a source, the element lets go of its download before the next round.
  audio.removeAttribute('src')
  audio.load()
  return [start, seek]
}

export const compareSoundStart = (reader: Reader): Promise<Result[]> =>
  withApp(reader, async (page) => {
    const { server, context } = reader
    await page.evaluate(catchPlayer)
    const plainPage = await context.newPage()
    await plainPage.setExtraHTTPHeaders({
      MOBILESESSION: server.controls.signIn(server.account.email),
    })
    // Another name of the same server, where the app's service worker has no say.
    const plainAddress = server.address.replace('127.0.0.1', 'localhost')
    await plainPage.goto(`${plainAddress}/streamWorker.js`)
    const seeks: number[] = []
    const plainSeeks: number[] = []
    let url = ''
    // `compare` adds a round to warm up, so one less than the number of articles opens each
    // article once.
    const common = {
      yardstick: 'A plain audio element on that address',
      limit: 1.5,
      rounds: articlesToOpen.length - 1,
    }
    const start = await compare({
      ...common,
      what: 'An article of 10,000 words, from the tap on Listen to sound',
      async run(round) {
        await page.bringToFront()
        await openArticle(page, articlesToOpen[round]!)
        const ms = await timeStart(page)
        // Pushed in the warm-up too, so that the index of a time is its round.
        seeks.push(await timeSeek(page))
        url = await page.evaluate(() => heard.audio.src)
        await page.getByLabel('Player').tap({ position: { x: 100, y: 10 } })
        await page.getByLabel('Stop listening').tap()
        await closeArticle(page)
        await page.waitForTimeout(CLOSING_MS)
        return ms
      },
      async runYardstick() {
        await plainPage.bringToFront()
        // In another voice: what was just spoken, the server would have ready.
        const address = url.replace(server.address, plainAddress).replace('af_sky', 'am_michael')
        const [ms, seekMs] = await plainPage.evaluate(timePlainElement, address)
        plainSeeks.push(seekMs)
        return ms
      },
    })
    await plainPage.close()
    // Nothing is played again: the seeks were timed during the first comparison, and this one only
    // turns them into medians and a ratio.
    const seek = await compare({
      ...common,
      what: 'The same, from a seek to 80% to sound',
      run: async (round) => seeks[round]!,
      runYardstick: async (round) => plainSeeks[round]!,
    })
    // Reads the number back from the formatted median: "2345 ms" gives 2345, which is too long
    // whatever the ratio.
    return [start, seek].map((result) =>
      Number.parseFloat(result.reached) > LONGEST_WAIT_FOR_SOUND_MS
        ? { ...result, isShort: true, remark: 'more than 2 s' }
        : result,
    )
  })
