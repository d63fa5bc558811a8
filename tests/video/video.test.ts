/*
 * Plays a video's transcript and player together on one phone, and checks that taps, saved places,
 * errors and lost connections keep the two in step. The player's frame holds an audio element,
 * whose clock, rate and paused state tell what is playing. Server and phone are shared by all
 * tests, which run in order. Each test opens the video from the library and leaves it open, as the
 * cleanup after it goes back once and checks that the phone met no errors.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { idOf } from '../../server/sample-library/sampleShelf'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { findWords, getHighlights, getText } from '../reading/reader'

const TITLE = 'How a Mechanical Clock Keeps Time'
const ID = idOf('https://www.youtube.com/watch?v=clkTk0bench')
/**
 * Turns a place into seconds and back: a scrollDepth of 0.5 is second 47.
 */
const SECONDS = 94

let server: RunningServer
let phone: Phone
beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  await phone.tap('Library')
})
afterEach(async () => {
  server.controls.clearFaults()
  await closeVideo()
  expect(phone.errors).toEqual([])
})

/**
 * Longer than the 20 seconds that the configuration gives a poll, as the player has to load and
 * play.
 */
const soon = <Value>(look: () => Value) => expect.poll(look, { timeout: 30_000 })
const getSound = () => phone.page.frameLocator('[data-testid=videoPlayer] iframe').locator('audio')
const getClock = () => getSound().evaluate((sound: HTMLAudioElement) => sound.currentTime)
const getLine = (words: string) =>
  getText(phone.page).locator('[data-qv-start]', { hasText: words })
const getSpokenLine = () => getText(phone.page).locator('.youtube-current-teleprompter')
const getSpokenStart = async () => Number(await getSpokenLine().getAttribute('data-qv-start'))

/**
 * Waits until both the reading screen and the player are gone, so that the next tap meets the
 * library.
 */
async function closeVideo(): Promise<void> {
  await phone.back()
  await phone.page.getByLabel('Document info').waitFor({ state: 'detached' })
  await phone.page.getByTestId('videoPlayer').waitFor({ state: 'detached' })
}

/** The first of the player's own controls. */
async function tapPlayOrPause(): Promise<void> {
  // 4 is HAVE_ENOUGH_DATA: before that, a tap could come too early to start the sound.
  await soon(() => getSound().evaluate((sound: HTMLAudioElement) => sound.readyState)).toBe(4)
  await phone.sees(phone.page.locator('[data-testid=videoPlayer] iframe'))
  const { x, y, height } = (await getSound().boundingBox())!
  // A real touch, 26 pixels from the left edge and halfway down the audio element's controls.
  await phone.finger.tap({ x: x + 26, y: y + height / 2 })
}

test('a tap on a line plays from there, the mark follows, and the video resumes where it stopped', async () => {
  await phone.tap(TITLE)
  await phone.tap(getLine('The pendulum swings back'))
  await soon(getClock).toBeGreaterThan(34)
  // Nothing is tapped between these waits, so the mark gets to this later line by playing on.
  await soon(getSpokenStart).toBeGreaterThanOrEqual(39.6)
  // The menu stays closed, and the transcript has moved to the line.
  expect((await phone.page.getByLabel('Document info').boundingBox())!.y).toBeLessThan(0)
  const page = (await phone.page.getByTestId('readingPage').boundingBox())!
  // The line's top has to be in the upper 40% of the page: on a page 500 high, less than 200 below
  // its top.
  const seesSpokenLine = () =>
    soon(async () => (await getSpokenLine().boundingBox())!.y - page.y).toSatisfy(
      (below: number) => below > 0 && below < page.height * 0.4,
    )
  await seesSpokenLine()
  // Moves the transcript away from the spoken line by hand, after which the app offers to follow
  // it again.
  await phone.finger.scroll({ x: 200, y: 450 }, { x: 200, y: 750 })
  await phone.tap('Resume auto-scroll')
  await seesSpokenLine()

  await getSound().evaluate((sound: HTMLAudioElement) => {
    sound.playbackRate = 1.5
  })
  await phone.glimpses('Playback rate: 1.5x')
  await tapPlayOrPause()
  await soon(() => getSound().evaluate((sound: HTMLAudioElement) => sound.paused)).toBe(true)
  const stoppedAt = await getClock()
  // Two digits allow a difference of 0.005, which is about half a second of 94.
  await soon(
    () => server.controls.readDocument(server.account.email, ID)?.readingPosition?.scrollDepth,
  ).toBeCloseTo(stoppedAt / SECONDS, 2)

  await closeVideo()
  await phone.tap(TITLE)
  await tapPlayOrPause()
  await getSpokenLine().waitFor()
  expect(await getSpokenStart()).toBeGreaterThanOrEqual(39.6)
  expect(await getSound().evaluate((sound: HTMLAudioElement) => sound.playbackRate)).toBe(1.5)
})

test('a tapped line holds over the saved place, and the transcript takes highlights', async () => {
  // 0.9 is about second 85, so a clock below 30 further down shows that the tapped line won over
  // the saved place.
  server.controls.changeDocument(server.account.email, ID, {
    readingPosition: { scrollDepth: 0.9 },
  })
  await phone.tap(TITLE)
  // Only the player's own frame is listened to.
  await getSound().waitFor()
  // Sent from the transcript's frame, this looks like the player's error 100 but has another
  // source. Playing has to go on regardless.
  await getLine('There is a weight').evaluate(() =>
    parent.postMessage(JSON.stringify({ event: 'onError', info: 100 }), '*'),
  )
  await phone.tap(getLine('There is a weight'))
  await soon(getClock).toBeGreaterThan(5)
  await tapPlayOrPause()
  expect(await getClock()).toBeLessThan(30)

  await phone.sees(getLine('So we add'))
  // Begins one letter into the word, and the long press still has to select all of "escapement".
  const { start } = await findWords(phone.page, 'scapement')
  await phone.finger.longPress(start, () =>
    soon(() => getLine('So we add').evaluate(() => String(getSelection()))).toBe('escapement'),
  )
  await phone.tap('Highlight')
  await soon(() => getHighlights(phone.page)).toEqual(['escapement'])
  await phone.finger.tap({ x: 6, y: 600 })
})

test('who watches a video once more goes on where they stopped', async () => {
  // The furthest place is the end, while the current one is the middle. Playing has to go on from
  // the middle, second 47, and not from the end.
  server.controls.changeDocument(server.account.email, ID, {
    readingPosition: { scrollDepth: 1 },
    currentScrollPosition: { scrollDepth: 0.5 },
  })
  await phone.tap(TITLE)
  await tapPlayOrPause()
  await soon(getClock).toBeGreaterThan(SECONDS / 2)

  // Also after having looked something up in the transcript.
  await tapPlayOrPause()
  // Scrolls the paused transcript. The place to resume from must stay that of the video.
  await phone.finger.scroll({ x: 200, y: 450 }, { x: 200, y: 750 })
  await phone.page.waitForTimeout(500)
  await closeVideo()
  await phone.tap(TITLE)
  await tapPlayOrPause()
  await soon(getClock).toBeGreaterThan(SECONDS / 2)
})

test('the handle resizes the player within its limits', async () => {
  await phone.tap(TITLE)
  const getTop = async () => (await phone.page.getByTestId('readingPage').boundingBox())!.y
  // The first drag asks for 300 but ends at the limit, 860 * 0.7 + 15 = 617. The second starts
  // there and moves the full 100 up, to 517. A precision of -1 allows 5 pixels either way.
  for (const [by, top] of [
    [300, 860 * 0.7 + 15],
    [-100, 860 * 0.7 - 85],
  ] as const) {
    const from = await phone.reach('Resize the video')
    await phone.finger.drag(from, { x: from.x, y: from.y + by })
    await soon(getTop).toBeCloseTo(top, -1)
  }
})

test('on a turned phone the video is larger than on an upright one', async () => {
  const { page } = phone
  const { width, height } = page.viewportSize()!
  const getHeight = async () => (await page.getByTestId('videoPlayer').boundingBox())!.height
  await phone.tap(TITLE)
  await page.getByTestId('videoPlayer').waitFor()
  await page.setViewportSize({ width: height, height: width })
  // The right side is the height of a 16:9 video across the upright phone: 225 for a width of 400.
  await soon(getHeight).toBeGreaterThan((width * 9) / 16)
  // The phone is shared, so the next test needs it upright again.
  await page.setViewportSize({ width, height })
})

test.each([
  [2, 'Invalid parameter'],
  [100, 'Video not found'],
  [150, 'Watch on YouTube'],
  [153, 'Error loading YouTube video'],
])('the error %i shows "%s" above the transcript', async (code, text) => {
  server.controls.videoErrorCode = code
  await phone.tap(TITLE)
  await phone.sees(text)
  await getLine('There is a weight').waitFor()
})

test("a player that doesn't get ready is called offline, and comes back with the connection", async () => {
  await phone.page.context().setOffline(true)
  await phone.tap(TITLE)
  await phone.sees('No internet connection')
  // The connection was lost between its first word and its being ready.
  await phone.page
    .locator('[data-testid=videoPlayer] iframe')
    .evaluate((frame: HTMLIFrameElement) => {
      // Dispatched with the frame's window as its source, so it passes for the player's own
      // message. It says that the player has begun, but not that it is ready.
      const data = JSON.stringify({ event: 'initialDelivery', info: {} })
      dispatchEvent(new MessageEvent('message', { source: frame.contentWindow, data }))
    })
  // A tap on a line is forgotten until there is a player: it would begin to sound by itself.
  await phone.tap(getLine('There is a weight'))
  await phone.page.context().setOffline(false)
  await phone.sees('Resize the video')
  await soon(() => getSound().evaluate((sound: HTMLAudioElement) => sound.readyState)).toBe(4)
  // Gives a remembered tap the time to start the sound. The clock still at 0 shows that none did.
  await phone.page.waitForTimeout(1000)
  expect(await getClock()).toBe(0)
})
