/*
 * Walks through the app as a person would: signing in, reading, highlighting, swiping, leaving and
 * coming back. Most tests start a server and a phone of their own, act through the phone, and look
 * for the outcome on its screen or, with a `TestClient`, on the server. As covered views count as
 * seen too, steps that close something wait until it is gone before the next one. The last test
 * needs no phone and only compiles the app's bundle.
 */
import { execFile } from 'node:child_process'
import { createRequire } from 'node:module'
import { devNull } from 'node:os'
import { setTimeout } from 'node:timers/promises'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import { idOf } from '../../server/sample-library/sampleShelf'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { bundlePath } from './app'
import { startPhone } from './phone'
import { isWebView } from './screen'

const title = 'A Queue Is a Promise'

test('from signing in, through reading, a highlight and its note, to signing out', async () => {
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server, { isSignedIn: false })
  await phone.signIn(server.account)

  await phone.tap(title)
  const page = await phone.webPage()
  expect(await phone.getOffset(isWebView)).toEqual({ x: 0, y: 0 })
  const paragraph = page.getByText('A queue makes four promises')
  // Selects a word, which brings up the buttons for a highlight.
  await paragraph.dblclick()
  await phone.tap('Note')
  await phone.type(/^Add a (highlight )?note/, 'Four, and no more')
  await phone.tap('Done')
  // The sheet must be gone before the drag, which is meant for the document.
  await phone.seesNo('Done')

  // Begins 10 points from the left edge, where a drag to the right leaves the document.
  await phone.drag(isWebView, { from: { x: 10, y: 300 }, by: { x: 250, y: 0 } })
  await phone.seesNo(isWebView)

  await phone.tap('Account')
  await phone.tap(server.account.email)
  await phone.tap('Logout')
  await phone.sees('Sign in')
  // Signing out must also remove the session from the phone's secrets, not just show the first
  // screen.
  expect(phone.device.secrets.has('sessionid')).toBe(false)
})

test('a swipe moves the document, and Undo brings it back', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.drag(title, { by: { x: 300, y: 0 } })
  await phone.seesNo(title)
  await phone.tap('Undo')
  await phone.sees(title)
})

test('also where one reads leftwards, a document is swiped away from the left edge', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }), { isRTL: true })
  await phone.tap(title)
  // Waits for the page, so that the drag meets a document that is open.
  await phone.webPage()
  // The same drag as in the other direction of reading: the edge isn't mirrored.
  await phone.drag(isWebView, { from: { x: 10, y: 300 }, by: { x: 250, y: 0 } })
  await phone.seesNo(isWebView)
})

test('a note is kept that was being typed when the system ended the app', async () => {
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server)
  await phone.tap(title)
  await (await phone.webPage()).getByText('A queue makes four promises').dblclick()
  await phone.tap('Note')
  await phone.type(/^Add a (highlight )?note/, 'Four, and no mo')
  // Sooner than a note is saved.
  await setTimeout(300)
  phone.restart()
  // Reads the server as a client of its own, so the text counts only once the phone has sent it.
  const client = new TestClient(server)
  // A note arrives among the pulled documents, with its text as the content.
  const readTexts = async () =>
    Object.values((await client.pull()).documents).map(({ content }) => content)
  await expect.poll(readTexts).toContain('Four, and no mo')
})

test('what was done last reaches the server although the app is left at once', async () => {
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server)
  const client = new TestClient(server)
  const readDocuments = async () => Object.values((await client.pull()).documents)
  await phone.tap(title)
  const page = await phone.webPage()
  await page.getByText('A queue makes four promises').dblclick()
  await phone.tap('Note')
  await phone.type(/^Add a (highlight )?note/, 'Four, and no more')
  // Nothing is awaited after typing, so the note has to be sent on leaving or in the background.
  phone.leave()
  const readTexts = async () => (await readDocuments()).map(({ content }) => content)
  await expect.poll(readTexts).toContain('Four, and no more')

  phone.comeBack()
  await phone.tap('Done')
  await phone.seesNo('Done')
  // Scrolls down, which changes the place but not yet what is saved.
  await page.mouse.wheel(0, 900)
  // Sooner than a place is saved.
  await setTimeout(500)
  phone.leave()
  // Gives undefined until a place has arrived; the poll then fails its comparison and tries again.
  const readDepth = async () =>
    (await readDocuments()).find((it) => it.title === title)?.currentScrollPosition?.scrollDepth
  await expect.poll(readDepth).toBeGreaterThan(0.1)
})

test('a drag over the text pulls a sidebar in, but turns the page of a book', async () => {
  const server = await serveApp({ appFolder: undefined })
  const book = 'The Surveyor’s Apprentice'
  const now = Date.now()
  // Puts the book among the new documents and at their top before the phone starts, so that it can
  // be tapped like the article.
  server.controls.changeDocument(server.account.email, idOf(book), {
    triage_status: 'new',
    saved_at: now,
    last_status_update: now,
  })
  const phone = await startPhone(server)
  for (const [opened, isSidebarPulled] of [
    [title, true],
    [book, false],
  ] as const) {
    await phone.tap(opened)
    await phone.sees('Document info')
    // Only asks who would get the drag and doesn't carry it out, so no sidebar has to be closed
    // before going back.
    expect(await phone.takesDrag(isWebView, { x: -200, y: 0 })).toBe(isSidebarPulled)
    phone.back()
    // Otherwise the web view of the first document could pass for that of the second.
    await phone.seesNo(isWebView)
  }
})

test('a page embedded in a text that takes its place is replaced by the text', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.tap(title)
  const page = await phone.webPage()
  // Answers for a made-up site, without any network. The link's target is the whole page, not the
  // frame it sits in, so tapping it would take the text's place.
  await page.context().route('https://player.example/**', (route) => {
    const body = '<a href="/" target="_top">Watch on our site</a>'
    return route.fulfill({ contentType: 'text/html', body })
  })
  await page.getByText('A queue makes four promises').evaluate((paragraph) => {
    paragraph.insertAdjacentHTML('beforebegin', '<embed src="https://player.example/player">')
  })
  // Playwright gives null while there is no such frame, which `waitFor` doesn't accept as a type;
  // false means "keep looking".
  const player = await phone.waitFor('the player', () => page.frame({ url: /player$/ }) ?? false)
  // Set up before the tap, so that a quick close isn't missed.
  const isClosed = page.waitForEvent('close')
  await player.getByText('Watch on our site').tap()

  await isClosed
  // A new page has to be asked for, as the old one is closed; it must hold the text again.
  await (await phone.webPage()).getByText('A queue makes four promises').waitFor()
  phone.back()
  await phone.seesNo(isWebView)
  // Another document must open as usual afterwards.
  await phone.tap('What a Glacier Sounds Like')
  await (await phone.webPage()).locator('#document-text-content p').first().waitFor()
})

test("from a feed's second tab, the back key leads to its first, and from there out of it", async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.tap('Feed')
  await phone.tap('Open menu')
  await phone.sees('All feeds')
  await phone.tap('Small Hours')
  await phone.sees('Individual feed actions')
  await phone.tap('Seen')
  // This button stands for the first tab: it goes when the second one opens, and its return shows
  // that Back led to the first and not out of the feed.
  await phone.seesNo('Mark all as seen')
  phone.back()
  await phone.sees('Mark all as seen')
  phone.back()
  await phone.seesNo('Individual feed actions')
})

// Runs the same steps with a touch and with a bare click, as a keyboard or screen reader sends it.
// `activate` also throws if the control can't take the focus.
test.each(['tap', 'activate'] as const)("the headers' buttons answer to %s", async (press) => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  // Each button is paired with a text that its sheet shows.
  for (const [button, shown] of [
    ['Add document', 'Upload a file'],
    ['Library actions', 'Sort documents'],
  ] as const) {
    await phone[press](button)
    await phone.sees(shown)
    phone.back()
    await phone.seesNo(shown)
  }

  await phone[press]('Open menu')
  await phone.sees('Trash')
  await phone[press]('Close')
  await phone.seesNo('Trash')

  await phone[press](title)
  await phone.webPage()
  await phone[press]('Back')
  await phone.seesNo(isWebView)
})

// Compiling fails on syntax that Hermes can't read, which the other tests wouldn't notice if their
// engine is more capable.
test("the phone's engine can read the whole app", async () => {
  const compilers: Partial<Record<NodeJS.Platform, string>> = {
    linux: 'linux64-bin/hermesc',
    darwin: 'osx-bin/hermesc',
    win32: 'win64-bin/hermesc.exe',
  }
  // An ES module has no `require` of its own, so one is made to find the compiler inside its
  // package.
  const compiler = createRequire(import.meta.url).resolve(
    `hermes-compiler/hermesc/${compilers[process.platform]}`,
  )
  // The output is thrown away, since success is all that counts: a failing compiler ends with an
  // exit code that rejects the promise and so fails the test.
  await promisify(execFile)(compiler, ['-O0', '-w', '-emit-binary', '-out', devNull, bundlePath])
})
