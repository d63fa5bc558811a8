/*
 * Checks that the place in a text, PDF, video or sound outlasts a restart and is not overwritten
 * by merely opening it. A Reading bundles the steps for one way of reading, so that the same test
 * can open, move, look and close without knowing the kind of document. The first test goes through
 * CASES twice on one server: it leaves each document somewhere, then reloads before opening each
 * again, and compares both the stored depths and what is on the screen. The other tests let a
 * second device move the place, and play a sound from a small site of their own.
 */
import { get } from 'lodash-es'
import type { Frame } from 'playwright-core'
import { expect, test } from 'vitest'
import { makeSilence } from '../../server/listening/mp3Frames'
import { TestClient } from '../../server/testClient'
import { serveSite } from '../../server/testSite'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { closePdf, getSheet, getShownPage, openPdf } from '../pdf/pages'
import { readScreen } from '../topLine'
import { closeText, openText } from './byFinger'
import { getText } from './reader'

interface Reading {
  open: (phone: Phone, title: string) => Promise<void>
  /** A share of the text, or of a book's last chapter. */
  goTo: (phone: Phone, share: number) => Promise<unknown>
  /**
   * To be called between open and close. Where it is missing, as for the video, undefined stands
   * on both sides of the comparison and only the stored depths count.
   */
  look?: (phone: Phone) => Promise<unknown>
  close: (phone: Phone) => Promise<void>
}

/**
 * Code that uses the text's own globals, such as "s" and its scroll position, has to run inside
 * the frame, so this goes from the body to the Frame that owns it. It is looked up at each use,
 * since texts are opened and closed in between.
 */
async function getFrame({ page }: Phone): Promise<Frame> {
  const body = await getText(page).locator('body').elementHandle()
  return (await body!.ownerFrame())!
}

const IN_ONE_SCROLL: Reading = {
  open: openText,
  async goTo(phone, share) {
    const frame = await getFrame(phone)
    // Comes before the scroll because the share is taken of the full height at that moment.
    // Anything added afterwards would make the same pixel a different share.
    await frame.evaluate('s.setNewChunkIndex(Infinity)')
    // The furthest scroll position is the height less one screen. With a height of 8800 and a
    // screen of 800, a share of 0.5 scrolls to 4000 and a share of 1 to 8000, the very end.
    await frame.evaluate(
      (share) => scrollTo(0, share * (document.documentElement.scrollHeight - innerHeight)),
      share,
    )
  },
  // Pictures are numbered in the order in which they came.
  look: async (phone) => (await readScreen(await getFrame(phone))).replace(/img-index-\d+/g, ''),
  close: closeText,
}
const IN_PAGES: Reading = {
  ...IN_ONE_SCROLL,
  // The share is written into the code itself: 0.5 runs s.goToDepth(0.5) in the frame.
  goTo: async (phone, share) => (await getFrame(phone)).evaluate(`s.goToDepth(${share})`),
}
/** Too far for having read what lies between. */
const BY_A_JUMP: Reading = {
  ...IN_ONE_SCROLL,
  async goTo(phone, share) {
    await IN_ONE_SCROLL.goTo(phone, share)
    // The scroll alone leaves a jump open; this tap makes the new place the one to read on from.
    await phone.tap('Read on from here')
  },
}
const AS_PDF: Reading = {
  open: openPdf,
  // Takes no share: whatever CASES says, this goes to sheet 2.
  goTo: (phone) => getSheet(phone, 2).evaluate((sheet) => sheet.scrollIntoView()),
  look: getShownPage,
  close: closePdf,
}
const AS_VIDEO: Reading = {
  open: openText,
  // The place is set by tapping a line of the transcript, so the share goes unused here as well.
  // The wait ends once a line is marked as the current one.
  async goTo(phone) {
    await phone.tap(getText(phone.page).getByText('The pendulum swings back'))
    await getText(phone.page).locator('.youtube-current-teleprompter').waitFor()
  },
  async close(phone) {
    await phone.back()
    await phone.page.getByTestId('videoPlayer').waitFor({ state: 'detached' })
  },
}

/**
 * Both passes follow this order, as their results are compared as lists. The first entry is opened
 * once more at the end of the restart test.
 */
const CASES: [title: string, reading: Reading, share: number][] = [
  ['How a Mechanical Clock Keeps Time', AS_VIDEO, 0.4],
  ['How Quiet Is a Library? A Year of Measurements', AS_PDF, 1],
  ['The Long River: Down the Aune in Forty Days', BY_A_JUMP, 0.05],
  ['How Maps Learned to Admit What They Don’t Know', IN_PAGES, 0.5],
  ['The Surveyor’s Apprentice', IN_ONE_SCROLL, 0.5],
  ['Notes on Walking Without Headphones', IN_ONE_SCROLL, 0.67],
  ['Tide Table 48: the week that the harbour froze', IN_ONE_SCROLL, 0.95],
  ['What a Glacier Sounds Like', IN_ONE_SCROLL, 1],
  ['The Tuesday Ladle: soup is a verb', IN_PAGES, 1],
]

test('what is opened first after a restart stands where it was left, and counts as read to there', async () => {
  const server = await serveApp()
  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  // Needs titles that occur once: of two documents with the same title, only the last would be
  // kept.
  const idsByTitle = new Map(Object.values(documents).map(({ title, id }) => [title, id]))
  const getDocument = (title: string) =>
    server.controls.readDocument(email, idsByTitle.get(title)!)!
  const getProgress = () =>
    CASES.map(([title]) => {
      const { readingPosition, currentScrollPosition } = getDocument(title)
      return [title, readingPosition?.scrollDepth, currentScrollPosition?.scrollDepth]
    })
  // Empties "new", after which the next loop puts back just the cases, without any position. An
  // undefined depth then means that nothing has been saved yet.
  for (const { id, triage_status } of Object.values(documents)) {
    if (triage_status === 'new') {
      server.controls.changeDocument(email, id, { triage_status: 'later' })
    }
  }
  for (const [title, reading] of CASES) {
    // Paged mode is set by comparing with the IN_PAGES object itself, so a Reading spread from it
    // would not count as paged.
    const unread = {
      triage_status: 'new' as const,
      isPaginatedMode: reading === IN_PAGES,
      readingPosition: undefined,
      currentScrollPosition: undefined,
    }
    server.controls.changeDocument(email, idsByTitle.get(title)!, unread)
  }
  const phone = await openAsPhone(server)
  await phone.tap('Library')

  const left = []
  for (const [title, reading, share] of CASES) {
    await reading.open(phone, title)
    await reading.goTo(phone, share)
    left.push([title, await reading.look?.(phone)])
    await reading.close(phone)
  }
  // Flattened to titles and depths in one list, which is free of undefined only when both depths
  // of each case have arrived. The snapshot after it would otherwise hold gaps.
  await expect.poll(() => getProgress().flat()).not.toContain(undefined)
  const progress = getProgress()

  const found = []
  for (const [title, reading] of CASES) {
    // Reloading before each case makes each one the first document to be opened after a restart.
    await phone.page.reload()
    await phone.tap('Library')
    await reading.open(phone, title)
    found.push([title, await reading.look?.(phone)])
    await reading.close(phone)
  }
  // Changes reach the server one after the other.
  const end = Date.now()
  const [[title, reading]] = CASES as [(typeof CASES)[number]]
  await reading.open(phone, title)
  // No opening of the second pass can have a time later than "end". Once this one has arrived, the
  // changes sent before it have arrived too, and the depths can be compared.
  await expect.poll(() => getDocument(title).lastOpenedAt).toBeGreaterThan(end)
  // People see whole percents. A line more or less is none.
  expect(getProgress()).toEqual(
    progress.map(([title, ...depths]) => [
      title,
      ...depths.map((depth) => expect.closeTo(depth as number, 2)),
    ]),
  )
  expect(found).toEqual(left)
})

test.each<[string, Pick<Reading, 'open' | 'close'>]>([
  ['How Maps Learned to Admit What They Don’t Know', IN_ONE_SCROLL],
  ['How Maps Learned to Admit What They Don’t Know', IN_PAGES],
  ['How Quiet Is a Library? A Year of Measurements', AS_PDF],
  ['How a Mechanical Clock Keeps Time', AS_VIDEO],
])(
  '“%s”, only opened, stays where another device has left it meanwhile',
  async (title, reading) => {
    const server = await serveApp()
    const { email } = server.account
    const { documents } = await new TestClient(server).pull()
    const { id } = Object.values(documents).find((doc) => doc.title === title)!
    // Plays the other device. Both positions get the same depth and no serialized place, and a PDF
    // gets its page as well. What was written is returned, for comparison at the end.
    const leaveAt = (scrollDepth: number, pageNumber: number) => {
      const page = reading === AS_PDF ? { pageNumber } : {}
      const position = { scrollDepth, serializedPosition: null, ...page }
      const places = { readingPosition: position, currentScrollPosition: position }
      const isPaginatedMode = reading === IN_PAGES
      const changes = { triage_status: 'new' as const, isPaginatedMode, ...places }
      server.controls.changeDocument(email, id, changes)
      return places
    }
    leaveAt(0.3, 1)
    const phone = await openAsPhone(server)
    await phone.tap('Library')
    await phone.sees(title)
    // From here on the phone cannot fetch the state. It goes on believing in 0.3 while the server
    // holds 0.6, so opening the text must not send the old place.
    server.controls.orderFault({
      method: 'GET',
      path: '/ombrel/api/state/',
      status: 500,
      times: 'always',
    })
    const places = leaveAt(0.6, 2)
    const opening = Date.now()
    await reading.open(phone, title)
    // Whoever rests for as long has read what is on the screen.
    await phone.page.waitForTimeout(3000)
    await reading.close(phone)
    const getDocument = () => server.controls.readDocument(email, id)!
    // The time of opening shows that the phone's own changes do get through. Without this wait,
    // the places might look untouched only because nothing had been sent yet.
    await expect.poll(() => getDocument().lastOpenedAt).toBeGreaterThan(opening)
    expect(getDocument()).toMatchObject(places)
  },
)

test('an episode in a text goes on where it was left', async () => {
  const sound = makeSilence(2000)
  const site = await serveSite(({ url, headers }, response) => {
    if (url !== '/1.mp3') {
      const words = '<p>We talk about the tide, and about all who live by it.</p>'.repeat(9)
      response.setHeader('Content-Type', 'text/html')
      response.end(
        `<article><audio controls><source type="audio/mpeg" src="/1.mp3"></audio>${words}</article>`,
      )
      return
    }
    // "bytes=500-" gives 500, and a request without a range starts at 0.
    const start = Number(/\d+/.exec(headers.range ?? '')?.[0] ?? 0)
    // The end of a range is inclusive: of 1000 bytes, a start at 500 gives "bytes 500-999/1000".
    // Answering by range is what lets the player jump to a place.
    response.writeHead(206, {
      'Content-Type': 'audio/mpeg',
      'Content-Range': `bytes ${start}-${sound.length - 1}/${sound.length}`,
    })
    response.end(sound.subarray(start))
  })
  const server = await serveApp()
  const list = `URL,Title,Selection,Folder,Timestamp,Tags\n${site.address},Episode,,Unread,1,[]`
  const body = new FormData()
  body.append('instapaper_csv_file', new File([list], 'a.csv'))
  await new TestClient(server).fetch('/ombrel/instapaper_csv/', { method: 'POST', body })
  const phone = await openAsPhone(server)
  await phone.tap('Later')
  await openText(phone, 'Episode')
  // The site serves an audio element, but in the reader a video element plays it.
  const player = getText(phone.page).locator('#document-text-content video')
  const getSeconds = () => player.evaluate((it: HTMLVideoElement) => it.currentTime)
  // Muted, because browsers may refuse to play sound that no touch has started.
  await player.evaluate(async (it: HTMLVideoElement) => {
    it.muted = true
    await it.play()
    it.currentTime = 30
  })
  // A busy browser tells the place of a sound only now and then.
  await expect.poll(getSeconds).toBeGreaterThan(33)
  await closeText(phone)
  await openText(phone, 'Episode')
  // The limit allows for a saved place that lags a little behind 33, yet lies above the 30 that
  // was set by hand, so some of the time played since must have been kept.
  await expect.poll(getSeconds).toBeGreaterThan(31)

  const { email } = server.account
  const find = async () =>
    Object.values((await new TestClient(server).pull()).documents).find(
      ({ title }) => title === 'Episode',
    )!
  // Gives 0 until a place is saved, so that the comparison has a number from the start.
  const getSaved = async () => get((await find()).source_specific_data, 'played_file.seconds', 0)
  await expect.poll(getSaved).toBeGreaterThan(31)
  const { id, source_specific_data: data } = await find()
  const played = { played_file: { url: `${site.address}/1.mp3`, seconds: 20 } }
  // Spreads the old data first, so that only the played file is replaced, as if another device had
  // gone back to 20.
  server.controls.changeDocument(email, id, { source_specific_data: { ...data, ...played } })
  await phone.leaveAndReturn()
  // Exactly 20, which holds only while the sound is at rest.
  await expect.poll(getSeconds).toBe(20)

  // After a gap in the connection, "play" loads the sound anew.
  await player.evaluate((it: HTMLVideoElement) => {
    it.load()
    return it.play()
  })
  // Loading puts the player back to 0, so this waits until it has moved on. The single look after
  // it would find a value just above 0 if the sound had begun from its start.
  await expect.poll(getSeconds).toBeGreaterThan(0)
  expect(await getSeconds()).toBeGreaterThanOrEqual(20)
  site.close()
})
