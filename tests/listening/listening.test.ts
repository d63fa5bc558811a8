/*
 * Plays texts aloud on a single phone page against a single server, and checks the sound, the
 * marked word, the stored place and the behaviour on faults. Helpers start the voice through the
 * interface, read the player through the meter laid into the page, and fetch from the server the
 * table of spoken words that belongs to the sound now playing. Sound, mark and screen are then
 * compared with that table. Server, documents and phone are shared by the tests, so a rename, a
 * chosen voice or a highlight can be met again further down, and the first test has to stay first.
 */
import { setTimeout } from 'node:timers/promises'
import { mean } from 'lodash-es'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Document } from '../../server/library/documentTypes'
import type { SpokenWord } from '../../server/listening/planSpeech'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { getShownPage, getWords } from '../pdf/pages'
import { writeLines, writePdf } from '../pdf/writePdf'
import { Book, getShownChapter } from '../reading/book'
import { openMenu } from '../reading/byFinger'
import { getHighlights, getText } from '../reading/reader'
import { readScreen } from '../topLine'
import { getMarkedWord, getPlayer, lendAnEar, listen, pressMediaKey } from './ear'

const ARTICLE = 'A Queue Is a Promise'
const GERMAN = 'Das Archiv der verschwundenen Geräusche'
const PDF = 'How Quiet Is a Library? A Year of Measurements'
const UNEVEN_PDF = 'Tides by the leaf'
const BOOK = 'A Walk to Hear'
const LIGHTHOUSE = 'The Lighthouse Keepers Who Counted Birds'
const MAIL = 'The Tuesday Ladle: soup is a verb'
const FILM = 'How a Mechanical Clock Keeps Time'
/**
 * Seconds by which the mark may run ahead of the sound. Paused at 10.0, the word expected under
 * the mark is the last one that starts at or before 10.4.
 */
const MARK_LEAD = 0.4
/**
 * Screen text and the table's words differ in spaces and punctuation, so only letters are
 * compared. Digits go as well.
 */
const getLetters = (text: string) => text.replace(/[^\p{L}]/gu, '')

let server: RunningServer
let client: TestClient
let phone: Phone
/**
 * Gathers the page's console messages over the whole run; the test about the session searches them
 * near the end.
 */
const logged: string[] = []

// The book goes up before the phone opens, so that it is there from the first load. The meter has
// to be in place before the app's own scripts run, which is why it goes into the preparation;
// page.on returns the page itself and can be passed straight on.
beforeAll(async () => {
  server = await serveApp()
  client = new TestClient(server)
  await Book.upload(server, BOOK)
  phone = await openAsPhone(server, {
    prepare: (page) => lendAnEar(page.on('console', (message) => logged.push(message.text()))),
  })
  await phone.sees('Library actions')
})

// The function that is returned runs after each test. Faults are cleared before the page loads
// again, or that load would meet them. The load also makes a new ear, so no sound or media key of
// one test is left to the next, and the Library tab is where the next one begins.
beforeEach(() => async () => {
  server.controls.clearFaults()
  expect(phone.errors).toEqual([])
  await phone.page.goto(server.address)
  await phone.tap(tab('Library'))
})

const tab = (name: string) => phone.page.getByRole('tab', { name })
/**
 * Tries again every 100 ms for up to 30 seconds, for as long as the check throws. A check that
 * merely returns false would count as passed, so callers put an expect or a wait inside.
 */
const until = (check: () => Promise<unknown>) =>
  vi.waitFor(check, { timeout: 30_000, interval: 100 })
/**
 * Reads the player anew at each try and compares only the fields that are named, so a caller can
 * wait for the voice and leave the position open.
 */
const playerBecomes = (expected: Partial<Awaited<ReturnType<typeof getPlayer>>>) =>
  until(async () => expect(await getPlayer(phone.page)).toMatchObject(expected))

/**
 * Pulls from the server at each call, so that inside a repeated check it sees what has just been
 * stored. The title has to match exactly; for one that does not exist the result is undefined,
 * despite the type.
 */
const getStored = async (title: string): Promise<Document> =>
  Object.values((await client.pull()).documents).find((document) => document.title === title)!

/** Of what is playing. */
async function getTable(title: string): Promise<SpokenWord[]> {
  // Voice and chunk are read from the address of the sound, so something has to be loaded in the
  // player before this is called. After a change of voice or chapter the table has to be fetched
  // again.
  const { voice, chunkId } = await getPlayer(phone.page)
  const { data } = await client.get<{
    data: { tts: Record<string, Record<string, Record<string, SpokenWord[]>>> }[]
  }>(`/ombrel/api/documents/content?filter%5Bid%5D=${(await getStored(title)).parsed_doc_id}`)
  // The levels are voice, then one whose first entry is taken whatever its key, then chunk. A row
  // holds the start in seconds, the position in the text, the word, the position in the paragraph
  // and the index of the paragraph.
  return Object.values(data[0]!.tts[voice!]!)[0]![chunkId!]!
}

async function open(title: string): Promise<void> {
  await phone.tap(title)
  // The text is in the page before it is shown; the menu is opened only once the root has lost its
  // transparent class.
  await getText(phone.page).locator('.document-root:not(.transparent)').waitFor()
  await openMenu(phone)
}

/** They follow the library, and are searched. */
async function waitForAllContents(): Promise<void> {
  await phone.tap(tab('Search'))
  const field = phone.page.getByPlaceholder('Search your Library')
  // The field is emptied before each try, because filling in the same words again would change
  // nothing and might start no new search. A try gives up after two seconds, which leaves room for
  // many within the limit of until.
  await until(async () => {
    await field.fill('')
    await field.fill('fjord microphone')
    await phone.page.getByText('Results for "fjord').waitFor({ timeout: 2000 })
  })
}

/**
 * Returns only when sound is really running, with enough data loaded, so that callers can read the
 * player and its table at once.
 */
async function startListening(title: string): Promise<void> {
  await open(title)
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
}

/**
 * Afterwards the key for the next track makes a highlight. It has to run before a text is opened,
 * since it walks through the Account tab and ends in the Library.
 */
async function highlightByHeadphones(): Promise<void> {
  await phone.tap(tab('Account'))
  await phone.tap('Headphone gestures')
  await phone.tap(phone.page.getByRole('radiogroup', { name: /next/i }).getByText('Highlight'))
  await phone.tap(tab('Library'))
}

/** Loud where the table has words, and silent where it has the pause between two sentences. */
async function expectSoundToObey(table: SpokenWord[]): Promise<void> {
  // Takes the first sentence break at least two seconds ahead, which leaves room for the window
  // that begins 1.5 seconds before it. The word before the break must end in two word characters
  // and a full stop, so that an initial such as "J." does not count.
  const { position } = await getPlayer(phone.page)
  const isAfterStop = (index: number) => /\w\w\.$/.test(table[index - 1]?.[2] ?? '')
  const [pauseEnd] = table.find(([start], index) => start > position + 2 && isAfterStop(index))!
  // Listens until one second past the break. From position 8 with the break ending at 12, that is
  // 5 seconds of the track, up to 13.
  const heard = await listen(phone.page, pauseEnd - position + 1)
  // With no sample in the window the mean is NaN, which fails either comparison below, so a gap in
  // the measurements cannot pass for silence.
  const loudness = (from: number, to: number) =>
    mean(
      heard.filter(([at]) => at > pauseEnd + from && at < pauseEnd + to).map(([, level]) => level),
    )
  // With the next sentence starting at 12.0, sound is expected from 10.5 to 11.5, silence from
  // 11.72 to 11.88, and sound again from 12.05 to 12.5. The gaps between the windows leave room
  // for the ends of words and for small errors in time.
  expect(loudness(-1.5, -0.5)).toBeGreaterThan(0.02)
  expect(loudness(-0.28, -0.12)).toBeLessThan(0.003)
  expect(loudness(0.05, 0.5)).toBeGreaterThan(0.02)
}

/**
 * Pauses first, since position and mark are read one after the other and would drift apart while
 * the voice runs. It leaves the player paused: whoever wants to listen on has to start it again.
 */
async function expectMarkOnSpokenWord(table: SpokenWord[], lead = MARK_LEAD): Promise<void> {
  await pressMediaKey(phone.page, 'pause')
  await playerBecomes({ isPlaying: false })
  await until(async () => {
    const { position } = await getPlayer(phone.page)
    // With words starting at 9.8, 10.3 and 10.5, position 10.0 and a lead of 0.4, this picks the
    // one at 10.3. Before the first word there is no row; the line then throws and until tries
    // again.
    const [, , word] = table.findLast(([start]) => start <= position + lead)!
    // Of a word that is broken over two lines, the beginning.
    const marked = (await getMarkedWord(getText(phone.page))) || 'nothing'
    expect(word.slice(0, marked.length)).toBe(marked)
  })
}

/**
 * The screen is read before the button is tapped, because the text may move once the voice starts
 * and the mark is followed.
 */
async function expectVoiceToBeginWithScreen(title: string, button: string): Promise<void> {
  const frame = await phone.page.locator('[data-testid=readingPage] iframe').elementHandle()
  const shown = getLetters(await readScreen((await frame!.contentFrame())!, 0))
  await phone.tap(button)
  await playerBecomes({ isPlaying: true })
  // This is the start of the latest stretch that was played, so it tells where the voice set in,
  // even though the position has moved on since.
  const { playedFrom } = await getPlayer(phone.page)
  // The 0.05 seconds keep a word that starts a hair before the place where the sound set in.
  const heard = (await getTable(title)).filter(([start]) => start > playedFrom! - 0.05)
  const words = getLetters(heard.map(([, , word]) => word).join(''))
  // A line that is cut by a hair at the top may count as read.
  expect(shown.slice(0, 75)).toContain(words.slice(0, 30))
}

// The first in this file: the contents came all at once, and nobody has chosen a voice.
test.each([
  ['Inbox', GERMAN],
  ['Later', LIGHTHOUSE],
])('in %s, "%s" is heard from the first word shown, also the first time', async (list, title) => {
  // The test is about a text whose contents the phone already has but which was never opened, so
  // it waits for the contents and then loads the page anew.
  await waitForAllContents()
  await phone.page.goto(server.address)
  await phone.tap(tab('Library'))
  await phone.tap(list)
  await open(title)
  // Moves the text up, so that the first word shown is no longer the first of the document.
  // Otherwise a voice that simply starts at the beginning would pass.
  await phone.finger.scroll({ x: 200, y: 700 }, { x: 200, y: 200 })
  await openMenu(phone)
  await phone.sees('Listen')
  await expectVoiceToBeginWithScreen(title, 'Listen')
  // The list chosen here is set back to Inbox, because later tests tap their titles in the Library
  // without choosing a list.
  await phone.page.goto(server.address)
  await phone.tap(tab('Library'))
  await phone.tap('Inbox')
})

test('who comes past the links of a text on the way to "Listen" by key hears it from its start', async () => {
  await open('How Maps Learned to Admit What They Don’t Know')
  const frame = getText(phone.page)
  // Focus starts inside the frame, so that Tab walks through the links of the text first. The walk
  // down to the last one moves the view far from the start, yet must not count as reading on.
  await frame.locator('body').focus()
  const link = frame.getByRole('link').last()
  while (!(await link.evaluate((it) => it === document.activeElement))) {
    await phone.page.keyboard.press('Tab')
  }
  await phone.sees(/^Return to/)
  for (const label of ['Open the menu', 'Listen']) {
    const button = phone.page.getByLabel(label, { exact: true })
    await phone.sees(button)
    while (!(await button.evaluate((it) => it === document.activeElement))) {
      await phone.page.keyboard.press('Tab')
    }
    await phone.page.keyboard.press('Enter')
  }
  await playerBecomes({ isPlaying: true })
  // The start is allowed 30 seconds of play; a voice that began near the last link would be well
  // beyond that.
  expect((await getPlayer(phone.page)).position).toBeLessThan(30)
})

test('an article is heard, and the mark follows the sound, also after a jump and at another rate', async () => {
  await startListening(ARTICLE)
  const table = await getTable(ARTICLE)
  await expectSoundToObey(table)
  await expectMarkOnSpokenWord(table)

  const { position } = await getPlayer(phone.page)
  await phone.tap('Forward 15 seconds')
  await playerBecomes({ isPlaying: true })
  // A tenth of a second is allowed for rounding: from 20.0 the jump has to lead to 34.9 or later.
  // The tap also starts the player, which the check of the mark had paused.
  expect((await getPlayer(phone.page)).position).toBeGreaterThanOrEqual(position + 14.9)
  await expectSoundToObey(table)
  await expectMarkOnSpokenWord(table)

  await phone.tap('Playback rate')
  await phone.sees('0.5')
  await phone.tap('3')
  await phone.tap('Mark earlier words')
  await phone.sees('-100ms')
  await phone.tap('Done')
  await phone.tap('Play')
  await playerBecomes({ isPlaying: true, rate: 3 })
  // Six seconds of the track pass in about two at this rate. Single pauses matter little in the
  // mean, while a player that falls silent at high speed fails.
  expect(mean((await listen(phone.page, 6)).map(([, level]) => level))).toBeGreaterThan(0.02)
  // One step of 100 ms was taken off, so the lead expected from here on is 0.3 seconds instead of
  // 0.4.
  await expectMarkOnSpokenWord(table, MARK_LEAD - 0.1)

  await phone.tap('Playback rate')
  await phone.tap('1')
  await phone.tap('Done')
  // A closing sheet passes over touches for a moment.
  await phone.sees('Play')
  // Scrolling by hand takes the view away from the voice, which is what brings up the button to
  // follow it again.
  await phone.finger.scroll({ x: 200, y: 600 }, { x: 200, y: 100 })
  await phone.tap('Follow the voice')
  await playerBecomes({ isPlaying: true })
  await expectMarkOnSpokenWord(table, MARK_LEAD - 0.1)

  // So does "Follow the voice", which has given way to another button.
  await phone.sees('Play')
  await phone.finger.scroll({ x: 200, y: 600 }, { x: 200, y: 100 })
  await phone.sees('Listen from here')
  await expectVoiceToBeginWithScreen(ARTICLE, 'Listen from here')
  await phone.sees('Back 15 seconds')
})

test('listening goes on without the document, and the place heard becomes the place read', async () => {
  await startListening(GERMAN)
  await playerBecomes({ voice: 'de-DE-KatjaNeural' })
  const table = await getTable(GERMAN)
  await expectSoundToObey(table)

  await phone.tap('Voice')
  await phone.sees('Killian')
  await phone.tap('Killian')
  await playerBecomes({ voice: 'de-DE-KillianNeural', isPlaying: true })
  // The new voice has to go on near the place reached, not start over: the sound check above has
  // already passed more than two seconds.
  expect((await getPlayer(phone.page)).position).toBeGreaterThan(2)

  await phone.back()
  await phone.tap(tab('Home'))
  await phone.sees(`Continue: ${GERMAN}`)
  // No document is open now, so only the player can move the stored place. In a track of 300
  // seconds this leads to 210, and a depth above 0.69 has to reach the server.
  await pressMediaKey(phone.page, 'seekto', (await getPlayer(phone.page)).duration * 0.7)
  await until(async () =>
    expect((await getStored(GERMAN)).readingPosition?.scrollDepth).toBeGreaterThan(0.69),
  )
  await phone.tap('Pause')
  await playerBecomes({ isPlaying: false })

  await phone.tap(tab('Library'))
  // The list stands where it was left; a second touch leads to its top.
  await phone.tap(tab('Library'))
  await phone.tap(ARTICLE)
  await phone.sees(`Listening to ${GERMAN}`)
  // No line of a page lies under it, unless the menu lifts it for a while.
  const LIFT = 26
  // The lowest height at which the page still puts text: the frame's height less the bottom margin
  // it was told to keep. It has to lie no deeper than the player's upper edge, give or take the
  // lift.
  const getFoot = () =>
    getText(phone.page)
      .locator('html')
      .evaluate(
        () =>
          innerHeight -
          (window as { safeAreaMargins?: { bottom: number } }).safeAreaMargins!.bottom,
      )
  const { y } = (await phone.page.getByRole('group', { name: 'Player' }).boundingBox())!
  await until(async () => expect(await getFoot()).toBeLessThanOrEqual(y + LIFT))
  await phone.tap(`Listening to ${GERMAN}`)
  await playerBecomes({ isPlaying: true })
  await expectMarkOnSpokenWord(table)

  // A tap on the bar, beside its buttons, brings the top bar back.
  await phone.finger.tap({ ...(await phone.reach('Play')), x: 80 })
  await phone.tap('Stop listening')
  await phone.seesNo('Player')
  // The path with a dot looks inside the position, so the check passes when the position is gone
  // or null as well as when it merely has no word.
  await until(async () => expect(await getStored(GERMAN)).not.toHaveProperty('ttsPosition.word'))
})

test('a film and the voice of another text silence each other', async () => {
  await startListening(ARTICLE)
  await phone.back()
  await phone.tap(FILM)
  const frame = phone.page.locator('[data-testid=videoPlayer] iframe')
  // The film's sound lives in its own frame, where the ear is not installed, so it is asked
  // directly whether it is paused; getPlayer speaks only of the voice.
  const film = frame.contentFrame().locator('audio')
  const isFilmPaused = () => film.evaluate((sound: HTMLAudioElement) => sound.paused)
  await until(async () =>
    expect(await film.evaluate((it: HTMLAudioElement) => it.readyState)).toBe(4),
  )
  await phone.sees(frame)
  // Showing the film is not enough to silence the voice; only playing it is, as the next steps
  // check.
  await playerBecomes({ isPlaying: true })

  const { x, y, height } = (await film.boundingBox())!
  // Touches the play button of the browser's own controls, which sits at their left end. It cannot
  // be found by name from outside.
  await phone.finger.tap({ x: x + 26, y: y + height / 2 })
  await playerBecomes({ isPlaying: false })
  expect(await isFilmPaused()).toBe(false)

  await phone.tap('Play')
  await until(async () => expect(await isFilmPaused()).toBe(true))
  await playerBecomes({ isPlaying: true })
})

test('a paused text that another device reads on goes on from there', async () => {
  await startListening(ARTICLE)
  await phone.tap('Pause')
  await playerBecomes({ isPlaying: false })
  const getPlace = async () => (await getStored(ARTICLE)).currentScrollPosition
  // Kept for comparison, so that the phone's own place on leaving is known to be stored before the
  // other device writes. The other way round, the phone would overwrite 0.6.
  const placeBefore = await getPlace()
  await phone.finger.scroll({ x: 200, y: 500 }, { x: 200, y: 400 })
  await phone.back()
  await phone.sees(`Continue: ${ARTICLE}`)
  await phone.sees('Play')
  // The place on leaving has reached the server: the other device reads on after that.
  await until(async () => expect(await getPlace()).not.toEqual(placeBefore))
  const place = { scrollDepth: 0.6, serializedPosition: null }
  const { id } = await getStored(ARTICLE)
  server.controls.changeDocument(server.account.email, id, {
    readingPosition: place,
    currentScrollPosition: place,
  })
  await phone.leaveAndReturn()
  await phone.seesNo('Play')
  await phone.tap(`Continue: ${ARTICLE}`)
  await openMenu(phone)
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  const { playedFrom, duration } = await getPlayer(phone.page)
  // Depth in the text and share of the time do not match exactly, so a depth of 0.6 only has to
  // give a start beyond 0.4: in 300 seconds, after 120.
  expect(playedFrom! / duration).toBeGreaterThan(0.4)
})

test.each([
  ['before it was left', ARTICLE, false],
  ['while it was away', GERMAN, true],
])(
  'where another device has listened on stays, though the voice here fell silent %s',
  async (_when, title, isAway) => {
    await startListening(title)
    // The 61st word of the table serves as the place reached elsewhere; its start is dropped,
    // since the stored position has none.
    const [, textPos, word, paraTextPos, paraIndex] = (await getTable(title))[60]!
    const ttsPosition = { textPos, word, paraTextPos, paraIndex }
    const { chunkId } = await getPlayer(phone.page)
    if (!isAway) {
      await phone.tap('Pause')
      await playerBecomes({ isPlaying: false })
      // Leaves time for what the phone itself stores after a pause, so that the other device's
      // place is the later one.
      await setTimeout(6000)
    }
    const { id, source_specific_data } = await getStored(title)
    await phone.leaveAndReturn(async () => {
      if (isAway) {
        await pressMediaKey(phone.page, 'pause')
        await setTimeout(6000)
      }
      const heardOn = {
        ttsPosition,
        source_specific_data: { ...source_specific_data, current_chunk_id: chunkId },
        lastOpenedAt: Date.now(),
      }
      // Done within the callback, while the phone is away. The chunk is written along with the
      // place, and the other source data are spread in so that they are not lost.
      server.controls.changeDocument(server.account.email, id, heardOn)
    })
    // In these six seconds after the return the phone could still write its own, older place. Only
    // after them does the comparison mean anything.
    await setTimeout(6000)
    expect(await getStored(title)).toMatchObject({ ttsPosition })
    await phone.back()
  },
)

test('a book is read from the page shown, across pages and chapters', async () => {
  await open(BOOK)
  await phone.tap('Table of contents')
  await phone.tap('The Damson Wood')
  await until(async () => expect(await getShownChapter(phone.page).innerText()).toContain('Damson'))
  await phone.seesNo('The Alder Wood')
  await phone.canMove()
  // A tap near the right edge turns the page. The heading then lies left of the screen, which
  // proves that the page shown is no longer the first of the chapter.
  await phone.finger.tap({ x: 370, y: 400 })
  await until(async () => {
    const heading = await getShownChapter(phone.page).boundingBox()
    expect(heading!.x).toBeLessThan(0)
  })
  await openMenu(phone)
  await phone.tap('Document actions')
  await phone.sees('Listen')
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  const { position, duration, chunkId } = await getPlayer(phone.page)
  // A voice that began with the chapter would hardly be here yet; this one has skipped the first
  // page.
  expect(position).toBeGreaterThan(20)
  const table = await getTable(BOOK)
  await expectMarkOnSpokenWord(table)

  // Three seconds before the end, the check of the mark pauses; Play then runs over the end into
  // the next chapter, whose sound has a table of its own.
  await pressMediaKey(phone.page, 'seekto', duration - 3)
  await expectMarkOnSpokenWord(table)
  await phone.tap('Play')
  await until(async () => expect(await getShownChapter(phone.page).innerText()).toContain('Elm'))
  await expectMarkOnSpokenWord(await getTable(BOOK))

  await phone.tap('Back 15 seconds')
  // Fifteen seconds back from the start of a chapter leads into the one before, so the earlier
  // chunk has to return.
  await playerBecomes({ chunkId, isPlaying: true })
  await pressMediaKey(phone.page, 'pause')
  await openMenu(phone)
  await phone.tap('Document actions')
  await phone.tap('Stop')
  await phone.seesNo('Player')
})

test('a touch beside the buttons of a player without its menu only opens that', async () => {
  await open(BOOK)
  await phone.tap('Document actions')
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  const covers = phone.page.getByRole('group', { name: 'Player' }).getByLabel('Open the menu')
  await phone.canMove()
  await phone.finger.tap({ x: 200, y: 600 })
  // Two parts of the player answer to this label while the menu is closed, and none once it is
  // open, so the count tells the state.
  await until(async () => expect(await covers.count()).toBe(2))
  await phone.finger.tap({ ...(await phone.reach('Pause')), x: 380 })
  await until(async () => expect(await covers.count()).toBe(0))
  // It would lie under the sheet that it opens.
  await phone.tap('Playback rate')
  await phone.tap('Done')
})

test('a PDF is heard as its text, and the headphones highlight the paragraph being spoken', async () => {
  await highlightByHeadphones()
  await phone.tap(/^How Quiet Is a Library/)
  await phone.sees(getWords(phone, 'Nandakumar'))
  await openMenu(phone)
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  const table = await getTable(PDF)
  await pressMediaKey(phone.page, 'seekto', 30)
  await expectMarkOnSpokenWord(table)

  const { position } = await getPlayer(phone.page)
  // No lead is added here: the highlight belongs to the paragraph being heard, not to the word
  // under the mark, which may already be in the next one.
  const [, , , , paragraph] = table.findLast(([start]) => start <= position)!
  const words = table.filter(([, , , , index]) => index === paragraph).map(([, , word]) => word)
  await pressMediaKey(phone.page, 'nexttrack')
  await until(async () => expect(await getHighlights(phone.page)).toContain(words.join(' ')))
})

test('a PDF is heard from the page shown, and shows the page heard, however much text the others have', async () => {
  const full = Array(25).fill('The tide comes in, and the tide goes out.')
  const pages = [full, full, ...Array(9).fill([]), full]
  const bytes = writePdf(
    pages.map((lines, index) => ({
      content: writeLines([`Leaf${index + 1} is here. The lamps are lit.`, ...lines]),
    })),
  )
  await client.upload(`${UNEVEN_PDF}.pdf`, bytes)
  const { id } = await getStored(UNEVEN_PDF)
  const place = { scrollDepth: 5 / 12, pageNumber: 5, serializedPosition: null }
  server.controls.changeDocument(server.account.email, id, {
    currentScrollPosition: place,
    readingPosition: place,
  })
  await phone.leaveAndReturn()
  await phone.tap(UNEVEN_PDF)
  await phone.sees(getWords(phone, 'Leaf5'))
  await openMenu(phone)
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  // Paused at once, because the short page takes only a few seconds to say and the position must
  // still lie between its first word and that of the next.
  await pressMediaKey(phone.page, 'pause')
  const table = await getTable(UNEVEN_PDF)
  const { position } = await getPlayer(phone.page)
  const findLeaf = (leaf: number) => table.find(([, , word]) => word === `Leaf${leaf}`)![0]
  expect(position).toBeGreaterThanOrEqual(findLeaf(5) - 0.1)
  expect(position).toBeLessThan(findLeaf(6))
  await phone.seesNo(/Return to/)

  await pressMediaKey(phone.page, 'play')
  await pressMediaKey(phone.page, 'seekto', findLeaf(2) + 1)
  await expectMarkOnSpokenWord(table)
  await phone.tap('Document actions')
  await phone.tap('View as PDF')
  await until(async () => expect(await getShownPage(phone)).toBe(2))
})

test('what the headphones mark while the text is closed is highlighted as it opens', async () => {
  await highlightByHeadphones()
  await startListening(GERMAN)
  const before = (await getHighlights(phone.page)).length
  await phone.back()
  await phone.tap(tab('Home'))
  await phone.sees(`Continue: ${GERMAN}`)
  const { duration } = await getPlayer(phone.page)
  for (const time of [duration * 0.3, duration * 0.8]) {
    await pressMediaKey(phone.page, 'seekto', time)
    // A jump takes effect a little later; the key pressed too early would mark the paragraph at
    // the old place.
    await until(async () => expect((await getPlayer(phone.page)).position).toBeGreaterThan(time))
    await pressMediaKey(phone.page, 'nexttrack')
  }
  await phone.tap(`Continue: ${GERMAN}`)
  // Counted against the number before, since the text may already carry highlights. The two places
  // lie far apart, so each gives one of its own.
  await until(async () => expect(await getHighlights(phone.page)).toHaveLength(before + 2))
})

test('a mail in its own styling is heard as its text, from the paragraph shown', async () => {
  await open(MAIL)
  await phone.tap('Document actions')
  await phone.tap('View original')
  const text = getText(phone.page)
  await text
    .locator('.document-content--original-email td p', { hasText: 'It rained' })
    .evaluate((paragraph) => scrollBy(0, paragraph.getBoundingClientRect().top - 10))
  await openMenu(phone)
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  await text.locator('.document-content', { hasText: 'The method' }).waitFor()
  const table = await getTable(MAIL)
  const { playedFrom } = await getPlayer(phone.page)
  const [, , , , heard] = table.find(([start]) => start > playedFrom! - 0.05)!
  // Compares paragraphs, not words: the voice has to begin in the paragraph that was brought to
  // the top, wherever in it.
  expect(heard).toBe(table.find(([, , word]) => word === 'rained')![4])
  await expectMarkOnSpokenWord(table)
})

const FAILED = /Text-to-speech failed/
/** Within a paragraph the page may know the time by itself, and looks nothing up. */
const UNREAD = 'How Maps Learned to Admit What They Don’t Know'

test.each([
  ['the lookup fails', { containing: 'element_to_timestamp', status: 500 }],
  ['the stream is refused', { containing: '.mp3', status: 403 }],
  ['the connection breaks', { containing: '.mp3', dropConnection: 'before' }],
] as const)('when %s, an alert says so and the player is off', async (_, fault) => {
  // The fault is ordered before the text is opened and stays, so that a second try by the app
  // meets it too. Only addresses containing the given piece are hit, so the text itself still
  // loads.
  server.controls.orderFault({ path: '/ombrel/api/documents/', times: 'always', ...fault })
  await open(UNREAD)
  await phone.tap('Listen')
  await phone.sees(FAILED)
  await phone.tap('OK')
  await phone.seesNo('Player')
  await phone.seesNo('Stop listening')
})

test('when the speech service is missing, another voice takes over; no log has the session', async () => {
  server.controls.orderFault({
    path: '/ombrel/api/documents/',
    containing: 'v3.mp3',
    times: 'always',
    status: 404,
    body: 'The requested URL was not found on this server.',
  })
  // The wait is set up before the text is opened and awaited only at the end, so that the request
  // cannot slip by.
  const request = phone.page.waitForRequest((it) => 'mobilesession' in it.headers())
  await open(ARTICLE)
  await phone.tap('Listen')
  await phone.tap('Switch voice')
  await playerBecomes({ voice: 'en-US-AriaNeural', isPlaying: true })

  await phone.tap('Voice')
  await phone.sees('Michael')
  await phone.tap('View all languages')
  await phone.sees('Willem')

  const session = (await request).headers()['mobilesession']!
  const addresses = server.controls.requests().map(({ path }) => path)
  // Neither the console nor the paths of the requests may contain the session; comparing with an
  // empty list shows the offending lines when it fails.
  expect([...logged, ...addresses].filter((line) => line.includes(session))).toEqual([])
})

test('who reads on in the pages of a PDF after listening finds that page again', async () => {
  const title = 'Tides for the eye'
  const lines = Array(25).fill('The tide comes in, and the tide goes out.')
  await client.upload(`${title}.pdf`, writePdf(Array(3).fill({ content: writeLines(lines) })))
  await phone.leaveAndReturn()
  await phone.tap(title)
  await phone.sees(getWords(phone, 'The tide'))
  await openMenu(phone)
  await phone.tap('Listen')
  await playerBecomes({ isPlaying: true })
  await phone.tap('Document actions')
  await phone.tap('View as PDF')
  await until(async () => expect(await getShownPage(phone)).toBe(1))
  await phone.reach(getWords(phone, 'The tide'))
  await phone.canMove()
  await phone.finger.scroll({ x: 200, y: 650 }, { x: 200, y: 150 })
  await until(async () => expect(await getShownPage(phone)).toBe(2))
  // Noted while the voice is elsewhere, and so of no weight yet.
  await until(async () =>
    expect((await getStored(title)).currentScrollPosition?.pageNumber).toBe(2),
  )
  await pressMediaKey(phone.page, 'pause')
  await playerBecomes({ isPlaying: false })
  // A small movement after the pause, within the same page, gives the phone a place to note that
  // does count. Reopening then has to lead to page 2, not to where the voice was.
  await phone.finger.scroll({ x: 200, y: 450 }, { x: 200, y: 400 })
  expect(await getShownPage(phone)).toBe(2)
  await phone.back()
  await phone.tap(title)
  await until(async () => expect(await getShownPage(phone)).toBe(2))
})
