/*
 * Takes one phone through many reading scenes against one server: books, highlights, notebook,
 * links, pages and the voice. Both are set up once, so what a test leaves behind, such as the
 * chosen tab or a changed document, is there for the next, and the order of the tests matters.
 * Most scenes open a text from its row, act by finger, and then compare either the line on the
 * screen or the document as the server has it. After each test an open text is closed and the
 * errors gathered by the phone must be none.
 */
import type { Frame } from 'playwright-core'
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { Document } from '../../server/library/documentTypes'
import { idOf } from '../../server/sample-library/sampleShelf'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { findTopLine, isOnScreen, readScreen } from '../topLine'
import { lookUp, openMenu, pressInBars } from './byFinger'
import { getText } from './reader'

const CHAPTERS = '/ombrel/api/documents/chunks'
const RIVER = /^The Long River/
const BOOK = /^The Surveyor/
const LIGHTHOUSE = /^The Lighthouse Keepers/
const SHORT = /^Eleven Hours/
const MAPS = /^How Maps Learned/
const LETTERS = /^Slow Water/

let server: RunningServer
let phone: Phone
beforeAll(async () => {
  server = await serveApp()
  const { documents } = await new TestClient(server).pull()
  for (const { id, title = '', triage_status } of Object.values(documents)) {
    const isUsed = [RIVER, BOOK, MAPS, LIGHTHOUSE, SHORT, LETTERS].some((used) => used.test(title))
    if (isUsed || triage_status === 'new') {
      // The six texts used below become new whatever they were, and other new ones move to later,
      // so that the six are left alone with that status.
      server.controls.changeDocument(server.account.email, id, {
        triage_status: isUsed ? 'new' : 'later',
      })
    }
  }
  // Else the book is on the device before it is opened.
  server.controls.orderFault({ path: CHAPTERS, times: 'always', status: 500 })
  // The clipboard is read back in the test that shares a mail address, which needs the permission.
  phone = await openAsPhone(server, { permissions: ['clipboard-read', 'clipboard-write'] })
})
afterEach(async () => {
  // A test that stopped halfway must not hand its open text to the next one.
  if (await isDocumentOpen()) await leave()
  // Taking the errors out while checking them keeps one test's errors from being reported again
  // after the next.
  expect(phone.errors.splice(0)).toEqual([])
})

const inText = (selector: string) => getText(phone.page).locator(selector)
/**
 * Asked for anew at each use, because a reload or a crash replaces the frame and a kept one would
 * be detached.
 */
const getFrame = async (): Promise<Frame> =>
  (await (await inText('body').elementHandle())!.ownerFrame())!
/**
 * Counting doesn't wait, so this answers at once, also with 0 when there is no frame.
 */
const isDocumentOpen = async () => (await inText('.qv-chunk-container').count()) > 0

/**
 * Asks the server and not the phone, so a change made on the phone shows here only after it was
 * sent. Whoever expects such a change has to poll.
 */
async function getStored(title: RegExp): Promise<Document> {
  const { documents } = await new TestClient(server).pull()
  return Object.values(documents).find((one) => title.test(one.title ?? ''))!
}

const tapRow = (title: RegExp) =>
  phone.tap(phone.page.getByRole('article', { name: title }).getByText(title))

/** No text of the sample library has such links. */
async function tapNewLink(href: string): Promise<void> {
  // The link is put into the drawn page alone. The stored document stays as it is, and opening it
  // again shows no link.
  await inText('#document-text-content p')
    .first()
    .evaluate(
      (p, link) => p.insertAdjacentHTML('afterbegin', link),
      `<a id="new" href="${href}">Link</a> `,
    )
  await phone.tap(inText('#new'))
}

async function waitForText(): Promise<void> {
  await inText('.document-root:not(.transparent)').waitFor()
  await phone.sees('Open the menu')
}

async function open(title: RegExp): Promise<void> {
  // Lifts the failing chapters ordered in beforeAll, so that a test also gets its text when it is
  // run by itself.
  server.controls.clearFaults()
  await tapRow(title)
  await waitForText()
}

async function leave(): Promise<void> {
  await phone.back()
  // Waits until the old text is gone, or the wait for the next text could be met by the one being
  // left.
  await expect.poll(isDocumentOpen).toBe(false)
}

const scrollOn = () => phone.finger.scroll({ x: 200, y: 650 }, { x: 200, y: 250 })

async function turnPage(): Promise<void> {
  await phone.finger.tap({ x: 400, y: 400 })
  await findTopLine(await getFrame())
  // While the page still slides, positions measured in it are those of neither page.
  await inText('.document-root').evaluate((root) =>
    Promise.all(root.getAnimations().map(({ finished }) => finished)),
  )
}

/** As one does who drags the scroll bar. */
const jumpTo = (share: number) =>
  inText('body').evaluate((body, to) => scrollTo(0, body.scrollHeight * to), share)

// Has to come before anything opens the book successfully, since chapters already on the device
// would leave nothing to wait for.
test('a book shows its cover while its chapters are slow, and says so when they fail', async () => {
  const { controls } = server
  controls.clearFaults()
  // The four seconds before each failure leave time to see the cover alone, before the notice
  // comes.
  controls.orderFault({ path: CHAPTERS, times: 'always', status: 500, delayMs: 4000 })
  await tapRow(BOOK)
  await phone.sees(phone.page.getByTestId('bookCover'))
  await phone.sees('Back')
  expect(await phone.find('Table of contents').count()).toBe(0)
  const notice = phone.page.getByText(/^(Uh oh! )?We failed to/)
  expect(await notice.innerText()).toMatch(/Hold on, we're trying again/)
  await phone.sees(notice)

  controls.clearFaults()
  await waitForText()
  await phone.seesNo(phone.page.getByTestId('bookCover'))
  await openMenu(phone)
  await phone.sees(await inText('.qv-chunk-container:visible h1').innerText())
})

test('a picture that is highlighted in a book is stored by its address, and outlives the viewer', async () => {
  await open(BOOK)
  await pressInBars(phone, 'Table of contents')
  await phone.tap('The Chain')
  await inText('h1:visible').filter({ hasText: 'The Chain' }).waitFor()
  const picture = inText('.qv-chunk-container:visible img')
  // Pages lie side by side, so a picture on a later page starts to the right of the screen, and
  // each turn brings it closer by a page.
  while ((await picture.boundingBox())!.x > 412) {
    await turnPage()
  }
  const middle = await phone.reach(picture)
  await phone.finger.tap(middle, 2)
  await inText('img.qv-image-highlight--active').waitFor()
  await phone.finger.longPress(middle, () => phone.glimpses('Image actions'))
  await phone.tap(phone.page.getByRole('dialog', { name: 'Image' }).getByLabel('Note'))
  await phone.tap('Done')
  await phone.seesNo('Add a highlight note...')
  await phone.tap('Close')
  // Leaving and opening again makes the viewer draw the highlight from what was kept, not from
  // what it still had on the screen.
  await leave()

  await open(BOOK)
  await inText('img.qv-image-highlight').waitFor()
  const client = new TestClient(server)
  // A highlight is a document of its own, so the picture is looked for in the html of all
  // documents.
  const getPictureHighlight = async () =>
    Object.values((await client.pull()).documents).find(({ html }) => html?.includes('<img'))
  await expect.poll(getPictureHighlight).toBeDefined()
  const { html, markdown } = (await getPictureHighlight())!
  expect(`${html} ${markdown}`).not.toContain('data:')
  const address = / src="([^"]+)"/.exec(html!)![1]!
  expect(new URL(address).origin).toBe(server.address)
  // A blob address can carry the same origin as the page, and would pass the check above. It can't
  // be fetched from outside that page, though, so the request settles it.
  expect((await fetch(address)).status).toBe(200)
})

// The first value completes the name of the test, the second leaves the text and opens it again.
test.each<[string, () => Promise<unknown>]>([
  ['goes back', () => leave().then(() => open(RIVER))],
  [
    'reloads',
    async () => {
      await phone.page.reload()
      await phone.tap(phone.page.getByRole('tab', { name: 'Library' }))
      await open(RIVER)
    },
  ],
])('who scrolls and %s at once finds the same line', async (_leaving, leaveAndReturn) => {
  await open(RIVER)
  // The text opens far down at its stored place. At the very top, a lost place would look the same
  // as a kept one.
  expect(await inText('body').evaluate(() => scrollY)).toBeGreaterThan(10_000)
  await scrollOn()
  // There is no rest between the scroll and leaving, so the place can't depend on the reader
  // having paused there.
  const screen = await readScreen(await getFrame())
  await leaveAndReturn()
  expect(await readScreen(await getFrame())).toBe(screen)
})

test('a page that crashes comes back where the reader is, not at the highlight they went to', async () => {
  await open(LIGHTHOUSE)
  await pressInBars(phone, 'Document info')
  await phone.tap('Notebook')
  await phone.tap('We did not think of it as science. It was manners.')
  await expect.poll(async () => isOnScreen(await getFrame(), 'manners.')).toBe(true)
  await phone.seesNo('Highlight actions')
  // Moves away from the highlight, so that the line being read and the place last jumped to are
  // different and can be told apart.
  await scrollOn()
  const crashing = await getFrame()
  const screen = await readScreen(crashing)
  // Passed as a string because the name exists only inside the page. With void, the result of the
  // call is neither awaited nor handed back.
  await crashing.evaluate("void portalGateToForeground.emit('_debug_crash_webview')")
  // Until the old frame is gone, the waits below would be satisfied by the text that is about to
  // crash.
  await expect.poll(() => crashing.isDetached()).toBe(true)
  await inText('qv-highlight').first().waitFor({ state: 'attached' })
  await waitForText()
  expect(await readScreen(await getFrame())).toBe(screen)
})

test('the notebook fits a phone that is turned, and comes to rest when the system takes the touch away', async () => {
  const { page, finger } = phone
  const size = page.viewportSize()!
  await page.setViewportSize({ width: 360, height: 640 })
  await open(LIGHTHOUSE)
  await pressInBars(phone, 'Document info')
  await phone.tap('Notebook')
  await phone.sees('Export')

  await page.setViewportSize({ width: 640, height: 360 })
  const footer = page.getByRole('button', { name: 'Export' })
  // The button reaches to the right edge of the notebook, so its edge tells both whether the panel
  // fills the width and whether it was pushed aside.
  const getRightEdge = async () => {
    const { x, width } = (await footer.boundingBox())!
    return Math.round(x + width)
  }
  await expect.poll(getRightEdge).toBe(640)
  // Gives the shared phone its size back, for the rest of this test and for those that follow.
  await page.setViewportSize(size)
  await expect.poll(getRightEdge).toBe(size.width)

  // The system takes the touch away, as it does for a call.
  await finger.down({ x: 200, y: 400 })
  await finger.moveTo({ x: 300, y: 400 })
  // A cancelled touch has no lifting of the finger. The panel, dragged 100 pixels to the right,
  // has to return without one.
  await finger.cancel()
  await expect.poll(getRightEdge).toBe(size.width)
  await finger.tap({ x: 20, y: 400 })
  await footer.waitFor({ state: 'hidden' })
})

test('a notebook of many highlights draws those near the screen, and keeps its place while it is hidden', async () => {
  const { id: parent } = await getStored(SHORT)
  // The ids are made from the text of each highlight. They go into the highlights themselves and
  // also into the children of the parent, so both sides of the link agree.
  const children = Array.from({ length: 300 }, (_, number) => idOf(`Thought ${number}`))
  for (const [number, id] of children.entries()) {
    const content = `Thought ${number}`
    const highlight = { category: 'highlight', parent, content, html: content, offset: number }
    server.controls.changeDocument(server.account.email, id, highlight as Partial<Document>)
  }
  server.controls.changeDocument(server.account.email, parent, { children })
  await phone.leaveAndReturn()
  await open(SHORT)
  await pressInBars(phone, 'Document info')
  const getShown = () => phone.page.getByText(/^Thought \d+$/)
  const goTo = (panel: string) => phone.tap(phone.page.getByRole('tab', { name: panel }))
  await goTo('Notebook')
  await phone.sees('Thought 0')
  // Counts the rows that exist in the page, seen or not. Of 300, fewer than 60 may be drawn.
  expect(await getShown().count()).toBeLessThan(60)

  for (let times = 0; times < 3; times++) {
    await phone.finger.scroll({ x: 200, y: 700 }, { x: 200, y: 100 })
  }
  // Takes the row in the middle of the screen and its exact height there, so even a shift of a few
  // pixels counts as a lost place.
  const read = () =>
    phone.page.evaluate(async () => {
      // The page hears of the last touch with its next frame.
      await new Promise(requestAnimationFrame)
      const row = document.elementFromPoint(200, 400)
      return [row?.textContent, row?.getBoundingClientRect().top]
    })
  const place = await read()
  // Asks for two digits: with "Thought 7" in the middle the list would hardly have moved, and
  // keeping its place would prove nothing.
  expect(place[0]).toMatch(/Thought \d\d/)
  // The notebook is hidden in two ways before it is read again: behind another tab, and by closing
  // the whole panel.
  await goTo('Info')
  await phone.seesNo(/^Thought/)
  await phone.finger.tap({ x: 20, y: 400 })
  await pressInBars(phone, 'Document info')
  await goTo('Notebook')
  expect(await read()).toEqual(place)
  expect(await getShown().count()).toBeLessThan(60)
  // Closes the panel, so that Back in afterEach meets the text with nothing above it.
  await phone.finger.tap({ x: 20, y: 400 })
})

test('fonts that were first needed without a connection come once it is back', async () => {
  // A phone of its own, so that the blocked fonts and the lost connection don't touch the shared
  // one. Its errors are not among those afterEach looks at.
  const device = await openAsPhone(server)
  await device.sees('Inbox')
  const context = device.page.context()
  await context.route('**/fonts/**', (route) => route.abort())
  await device.tap(device.page.getByRole('article', { name: MAPS }).getByText(MAPS))
  const frame = (await (await getText(device.page).locator('body').elementHandle())!.ownerFrame())!
  // The app and the text in its frame are two documents with separate sets of fonts, so each is
  // counted for itself.
  const countFailed = () =>
    Promise.all(
      [device.page.mainFrame(), frame].map((it) =>
        it.evaluate(() => [...document.fonts].filter(({ status }) => status === 'error').length),
      ),
    )
  // The smaller count must exceed 0, so both documents need a failure: [2, 0] gives 0 and the poll
  // goes on.
  await expect.poll(async () => Math.min(...(await countFailed()))).toBeGreaterThan(0)
  await context.unroute('**/fonts/**')
  // Until now only the route refused the fonts. Going offline and back makes the browser announce
  // a returned connection.
  await context.setOffline(true)
  await context.setOffline(false)
  await expect.poll(countFailed).toEqual([0, 0])
  const isLoading = () => document.fonts.status === 'loading'
  await expect.poll(async () => frame.evaluate(isLoading)).toBe(false)
  // A font that is being tried again isn't counted as failed, so the zeros above may come too
  // early. They are counted once more after loading has ended.
  expect(await countFailed()).toEqual([0, 0])
})

test('who was led away by a search can return, or read on from there and undo that', async () => {
  // One decimal is enough to tell the two places apart and leaves room for small shifts: a depth
  // of 0.12 becomes '0.1'.
  const getDepths = async () => {
    const { readingPosition, currentScrollPosition } = await getStored(RIVER)
    return [readingPosition, currentScrollPosition].map((it) => it!.scrollDepth!.toFixed(1))
  }
  await open(RIVER)
  await lookUp(phone, '37.')
  await phone.sees(/^Return to 1\d%/)
  // The contents open at the heading being read.
  await pressInBars(phone, 'Table of contents')
  const active = phone.page.getByTestId(/^tocItem-active/)
  // The active entry could exist far below the screen, so its height shows that the list was
  // scrolled to it.
  await expect.poll(async () => (await active.boundingBox())!.y).toBeLessThan(800)
  expect(await active.innerText()).toMatch(/^3\d\./)
  await phone.finger.tap({ x: 400, y: 400 })

  await phone.tap('Read on from here')
  await phone.tap('Undo')
  await phone.sees(/^Return to 1\d%/)
  // After the undo, scrolling must no longer take the reading position along. It stays at 0.1
  // below, while the scroll position ends at 0.9.
  await scrollOn()
  await leave()
  await expect.poll(getDepths).toEqual(['0.1', '0.9'])
})

test('a text that is begun anew in its metadata goes to its start, and counts from there', async () => {
  await open(LIGHTHOUSE)
  // Half way down is well beyond the 0.3 allowed at the end, so a depth that survived the reset
  // would be noticed.
  await jumpTo(0.5)
  await pressInBars(phone, 'Document actions')
  for (const step of ['Edit metadata', 'Reset', 'Save']) {
    await phone.tap(step)
  }
  await expect.poll(() => inText('body').evaluate(() => scrollY)).toBe(0)
  await phone.sees('Document info')
  // Past the head picture, which has no words.
  await scrollOn()
  await scrollOn()
  // Whoever leaves at once has not read it.
  await expect
    .poll(async () => (await getStored(LIGHTHOUSE)).readingPosition!.scrollDepth)
    .toSatisfy((depth) => depth > 0 && depth < 0.3)
  await leave()
})

test('the button below a text archives it as read to its end, and not the next one that is still on its way', async () => {
  await open(SHORT)
  await jumpTo(1)
  await phone.sees(inText('#end-of-reading'))
  // Presses the button every 20 milliseconds inside the page until another text is visible, so
  // that some presses fall into the change from one text to the next.
  await inText('#end-of-reading').evaluate(async (button) => {
    const root = document.querySelector('.document-root')!
    const text = root.textContent
    // The words alone may change while the root is still transparent, so both conditions are
    // needed.
    const isNextShown = () => root.textContent !== text && !root.matches('.transparent')
    while (!isNextShown()) {
      button.dispatchEvent(new MouseEvent('click'))
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
  })
  await expect
    .poll(() => getStored(SHORT))
    .toMatchObject({ triage_status: 'archive', readingPosition: { scrollDepth: 1 } })
  if (await isDocumentOpen()) await leave()
  // Had one of the presses reached the next text, it would have been archived too and its row
  // would be missing.
  for (const title of [RIVER, BOOK, MAPS, LIGHTHOUSE]) {
    await phone.sees(phone.page.getByRole('article', { name: title }))
  }
})

test('the button below a text that is continued from another tab does what suits the text', async () => {
  // Polled, as the label may still be that of the previous text just after opening.
  const buttonSays = (text: RegExp) =>
    expect.poll(() => inText('#end-of-reading-text').textContent()).toMatch(text)
  const goTo = (name: string) => phone.tap(phone.page.getByRole('tab', { name }))
  await open(MAPS)
  await buttonSays(/^Archive/)
  await leave()
  await goTo('Feed')
  // Continuing from the Feed tab a text that belongs to the library must still offer to archive
  // it. Further down, the reverse is tried with a text from the feed.
  await phone.tap(phone.page.getByLabel(/^Continue: How Maps/))
  await waitForText()
  await buttonSays(/^Archive/)
  await leave()

  await phone.tap(phone.page.getByRole('article').first())
  await waitForText()
  await buttonSays(/^Mark seen/)
  await leave()
  await goTo('Library')
  await phone.tap(phone.page.getByLabel(/^Continue: /))
  await waitForText()
  await buttonSays(/^Mark seen/)
  await leave()

  // The view is split by what was seen.
  await goTo('Home')
  await phone.tap(phone.page.getByRole('heading', { name: 'Newsletters' }))
  await open(/^The Tuesday Ladle: soup/)
  await buttonSays(/^Mark seen/)
  await leave()
  await phone.tap(phone.page.getByLabel(/^Continue: The Tuesday/))
  await waitForText()
  await buttonSays(/^Mark seen/)
  await leave()
  // The next tests begin there.
  await goTo('Library')
})

test('a mail address is not offered for saving, and is copied where nothing can share it', async () => {
  await open(MAPS)
  await tapNewLink('mailto:a@b.example')
  await phone.sees('Open')
  // Checked after Open has appeared, so that Save is absent from a menu already drawn and not
  // merely late.
  expect(await phone.find('Save').count()).toBe(0)
  await phone.tap('Share')
  await phone.glimpses('Copied')
  expect(await phone.page.evaluate(() => navigator.clipboard.readText())).toBe('mailto:a@b.example')
  await phone.seesNo('Share')
})

test.each([
  ['the text', 400],
  ['the strip below it', 845],
])(
  'a swipe from the edge of %s closes the document, as Back does while it springs back',
  async (_part, y) => {
    await open(MAPS)
    // These 320 pixels are far enough to close the text. The 160 below are not, and Back comes
    // while the page is on its way back.
    await phone.finger.scroll({ x: 10, y }, { x: 330, y })
    await expect.poll(isDocumentOpen).toBe(false)

    await open(MAPS)
    await phone.finger.scroll({ x: 10, y }, { x: 170, y })
    await leave()
  },
)

test('a document that is swiped aside as the screen goes off is back in its place', async () => {
  await open(MAPS)
  const getLeft = async () => (await inText('body').boundingBox())!.x
  await phone.finger.down({ x: 10, y: 400 })
  await phone.finger.moveTo({ x: 300, y: 400 })
  await expect.poll(getLeft).toBeGreaterThan(100)
  // The text's messages come a moment later.
  const settle = () => phone.page.waitForTimeout(500)
  // The touch is cancelled while the app is in the background, with half a second on either side
  // for messages to arrive.
  await phone.leaveAndReturn(async () => {
    await settle()
    await phone.finger.cancel()
    await settle()
  })
  await expect.poll(getLeft).toBe(0)
  await leave()
})

test('a document that is nowhere is said to be missing, and Back leaves it', async () => {
  await open(MAPS)
  await tapNewLink('tallvane://read/01nowhere')
  await phone.tap('Open')
  // The open text goes even though there is nothing to put in its place.
  await expect.poll(isDocumentOpen).toBe(false)
  await phone.sees('Document not found')
  await phone.sees('Support and feedback')
  await phone.tap('Back')
  await phone.sees('Open menu')
})

test('a document that comes late opens once it is there', async () => {
  // The copy leaves out the id, since it is to be stored under one of its own.
  const { id: _, ...document } = await getStored(SHORT)
  await open(MAPS)
  // With three slashes "read" belongs to the path, while with two, as in the test above, it stands
  // where a host would. Both forms have to lead to a document.
  await tapNewLink('tallvane:///read/01late')
  await phone.tap('Open')
  await phone.sees('Document not found')
  // The text copied here may have been read to its end by an earlier test, and the copy must not
  // begin there.
  const unread = { readingPosition: null, currentScrollPosition: null }
  const value = { ...document, ...unread, id: '01late', title: 'A late one' }
  await new TestClient(server).push([{ op: 'add', path: '/documents/01late', value }])
  // Nothing is tapped after the document was pushed, so the phone has to open it by itself.
  await waitForText()
})

test('larger letters, pages and a turned phone keep the line, also for the next time', async () => {
  await open(LIGHTHOUSE)
  // In its table, further down, a line is one of several cells, which wrap each for itself.
  await jumpTo(0)
  await scrollOn()
  // Larger letters break the lines elsewhere, so just the first four words can be expected to stay
  // together.
  const line = (await readScreen(await getFrame())).split(' ').slice(0, 4).join(' ')
  await pressInBars(phone, 'Document actions')
  for (const step of ['Appearance', 'Increase font size', 'Increase font size', 'Paged scroll']) {
    await phone.tap(step)
  }
  await phone.back()
  await phone.seesNo('Customize appearance')
  await leave()
  const { width, height } = phone.page.viewportSize()!
  // The text is opened on its side and turned upright afterwards, so the line has to survive both
  // a new layout at opening and one while open.
  await phone.page.setViewportSize({ width: height, height: width })
  await open(LIGHTHOUSE)
  await phone.page.setViewportSize({ width, height })
  await expect.poll(async () => readScreen(await getFrame())).toContain(line)
})

test('who touches the title twice has the menu, and moves nothing', async () => {
  await open(LIGHTHOUSE)
  await phone.tapTwice('Open the menu')
  // Leaves time for anything the second touch may have set off, such as an action of the menu that
  // appeared under the finger.
  await phone.page.waitForTimeout(700)
  expect(await isDocumentOpen()).toBe(true)
  await phone.sees('Move to archive')
  await leave()
})

test('a menu that was called in the middle of the text answers at once', async () => {
  await open(RIVER)
  // The place is worked out from the corner and tapped as a bare point, so nothing waits for the
  // button to be ready.
  const button = await phone.page.evaluate(() => ({ x: innerWidth - 24, y: innerHeight - 25 }))
  await phone.finger.tap({ x: 206, y: 560 })
  await phone.page.waitForTimeout(350)
  await phone.finger.tap(button)
  await phone.sees('Appearance')
  await phone.back()
  await leave()
})

test('in pages the way back hides no line', async () => {
  await open(LETTERS)
  await pressInBars(phone, 'Table of contents')
  const chapters = phone.page.getByTestId(/^tocItem/)
  await phone.tap(chapters.nth(4))
  await phone.seesNo(chapters)
  await phone.canMove()
  for (let page = 0; page < 2; page++) {
    await turnPage()
    await phone.sees(/^Return to/)
    // The bars have to be away first, since the button for returning stands elsewhere while they
    // are shown.
    await expect.poll(() => phone.canReach('Document actions')).toBe(false)
    const pill = (await phone.page.getByRole('button', { name: /^Return to/ }).boundingBox())!
    const hidden = await inText('#document-text-content').evaluate((content, { x, y, ...size }) => {
      const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT)
      const texts: string[] = []
      while (walker.nextNode()) {
        const range = new Range()
        range.selectNode(walker.currentNode)
        // Two rectangles overlap only if they do so in both directions, and touching edges don't
        // count: a line ending at 780 is free of a button starting at 780. The button is measured
        // in the page and the lines in the frame, so this needs both to start at the same corner.
        const isHidden = [...range.getClientRects()].some(
          ({ left, right, top, bottom }) =>
            right > x && left < x + size.width && bottom > y && top < y + size.height,
        )
        if (isHidden) texts.push(range.toString())
      }
      return texts
    }, pill)
    expect(hidden).toEqual([])
  }
  // With the menu open it stands below, and goes from there.
  await openMenu(phone)
  await phone.tap(/^Return to/)
  const isGone = () =>
    phone.page.getByText(/^Return to/).evaluate(async (it) => {
      // Thirty frames, about half a second at 60 a second, give the button time to finish leaving
      // or to come back.
      for (let frame = 0; frame < 30; frame++) await new Promise(requestAnimationFrame)
      // The button is expected to stay in the page with no width. One that was taken out of it
      // would not count as gone here.
      return it.isConnected && it.getBoundingClientRect().width === 0
    })
  await expect.poll(isGone).toBe(true)
  await leave()
})

test('in pages the player stays under the finger that pauses it', async () => {
  await open(MAPS)
  await pressInBars(phone, 'Document actions')
  await phone.tap('Appearance')
  await phone.tap('Paged scroll')
  await phone.back()
  await phone.seesNo('Customize appearance')
  await pressInBars(phone, 'Listen')
  await phone.sees('Pause')
  // Beside the picture; the next page puts the menu away.
  await phone.finger.tap({ x: 406, y: 650 })
  // Waits for the menu to be away, or Pause could be tapped while the player is still moving to
  // its lower place.
  await expect.poll(() => phone.canReach('Move to archive')).toBe(false)
  await phone.tap('Pause')
  await phone.tap('Play')
  await phone.sees('Pause')
  // Pausing and playing must not bring the menu back, as that would move the player from under the
  // finger.
  expect(await phone.canReach('Move to archive')).toBe(false)
  await pressInBars(phone, 'Stop listening')
  await leave()
})

test('who pauses the voice and reads on is not taken back to it', async () => {
  await open(BOOK)
  await pressInBars(phone, 'Document actions')
  await phone.tap('Listen')
  // The marker in the text shows that the voice has really begun, so there is a place it could
  // take the reader back to.
  await inText('.tts-position-indicator--with-transition:visible').waitFor()
  await phone.tap('Pause')
  await phone.sees('Play')
  // Two pages on, the line on the screen and the place of the voice can't be mistaken for each
  // other.
  await turnPage()
  await turnPage()
  await phone.sees('Follow the voice')
  const line = (await readScreen(await getFrame())).slice(0, 30)
  await phone.leaveAndReturn()
  await leave()
  await tapRow(BOOK)
  // Waits for the text alone, without the button for the menu that open() also asks for.
  await inText('.document-root:not(.transparent)').waitFor()
  expect(await readScreen(await getFrame())).toContain(line)
})
