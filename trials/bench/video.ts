/*
 * Measures how soon a video's sound plays after a tap on a line of its transcript, and how far the
 * marking of lines lags behind the sound. Listeners in the player's frame and in the reading frame
 * write down times, and a loop taps a line, lets the sound run, then reads both and subtracts.
 * Times are taken with Date.now, because performance.now counts from a different origin in each
 * frame. The listeners have to be in place before the first tap.
 */
import type { Page } from 'playwright-core'
import type { Result } from './measure'
import { getReadingFrame, type Reader, withApp } from './reader'

const TITLE = 'How a Mechanical Clock Keeps Time'
/** The transcript's lines that are tapped, one after the other. */
const LINES = ['There is a weight', 'The pendulum swings back', 'So we add']
/** Long enough for the mark to reach another line. */
const LISTENING_MS = 12_000
const MOST_MS_BEHIND = 250
const MOST_MS_TO_PLAYING = 500

/** Runs in the reading frame: notes when each line is marked, as the time of day. */
function noteMarks() {
  const marks: { start: number; at: number }[] = []
  Object.assign(window, { marks })
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      if (
        target instanceof HTMLElement &&
        target.matches('.youtube-current-teleprompter[data-qv-start]')
      ) {
        const start = Number(target.dataset['qvStart'])
        // A marked line is marked again with every report of the player.
        if (marks.at(-1)?.start !== start) {
          marks.push({ start, at: Date.now() })
        }
      }
    }
  }).observe(document, { subtree: true, attributeFilter: ['class'] })
  // Listens in the capture phase on the window, so the time is noted before the page's own
  // handlers run and even if one of them stops the event.
  addEventListener('pointerup', () => Object.assign(window, { tappedAt: Date.now() }), true)
}

/**
 * A jump within sound that is already playing need not fire 'playing' again, so 'seeked' counts as
 * well, unless the sound is paused. The latest event overwrites the earlier ones.
 */
function notePlaying(sound: HTMLAudioElement) {
  for (const event of ['playing', 'seeked']) {
    sound.addEventListener(event, () => {
      if (!sound.paused) {
        sound.dataset['playingAt'] = String(Date.now())
      }
    })
  }
}

async function watchVideo(page: Page) {
  await page.getByRole('article', { name: TITLE }).first().tap()
  const sound = page.frameLocator('[data-testid=videoPlayer] iframe').locator('audio')
  // Waits until the browser expects to play through without a halt, so that the first loading is
  // not counted in the time after a tap.
  while ((await sound.evaluate((it: HTMLAudioElement) => it.readyState)) < 4) {
    await page.waitForTimeout(100)
  }
  await sound.evaluate(notePlaying)
  const frame = await getReadingFrame(page)
  await frame.evaluate(noteMarks)

  const msToPlaying: number[] = []
  const msBehind: number[] = []
  for (const words of LINES) {
    await frame.locator('[data-qv-start]', { hasText: words }).tap()
    await page.waitForTimeout(LISTENING_MS)
    const tappedAt = await frame.evaluate(() => Number(Reflect.get(window, 'tappedAt')))
    // The moment at which second 0 would have played, if the sound has run at normal speed since
    // the tap. At 100,000 ms and position 12.5 s it is 87,500, so a line that starts at 10 s is
    // due at 97,500, and a mark at 97,650 is 150 ms behind.
    const { playingAt, startedAt } = await sound.evaluate((it: HTMLAudioElement) => ({
      playingAt: Number(it.dataset['playingAt']),
      startedAt: Date.now() - it.currentTime * 1000,
    }))
    msToPlaying.push(playingAt - tappedAt)
    const marks: { start: number; at: number }[] = await frame.evaluate('marks')
    // The tapped line is marked at once; those after it follow the clock.
    const followed = marks.filter(({ at }) => at > playingAt + 1000)
    msBehind.push(...followed.map(({ start, at }) => at - startedAt - start * 1000))
  }
  return { msToPlaying, msBehind }
}

/**
 * The worst time decides. An empty list needs its own check, since the maximum of nothing is
 * -Infinity and would pass.
 */
const atMost = (what: string, times: number[], limit: number): Result => ({
  what,
  yardstick: '',
  reached: `${Math.max(...times).toFixed(0)} ms`,
  compared: '',
  ratio: '',
  limit: `${limit} ms`,
  isShort: times.length === 0 || Math.max(...times) > limit,
  remark: `the longest of ${times.length}`,
})

export const measureVideo = (reader: Reader): Promise<Result[]> =>
  withApp(reader, async (page) => {
    const { msToPlaying, msBehind } = await watchVideo(page)
    return [
      atMost('A video, from the tap on a line to its playing', msToPlaying, MOST_MS_TO_PLAYING),
      atMost('The mark of the spoken line behind the clock', msBehind, MOST_MS_BEHIND),
    ]
  })
