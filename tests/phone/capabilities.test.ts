/*
 * Drives the whole app against a local server, through what a phone adds to it: files, photos,
 * clipboard, sharing, volume keys, text menu and keyboard. Each test starts its own server and
 * phone, so nothing carries over. A test acts by tapping what is on screen or by changing
 * `phone.device`, and then checks the screen, the web page, the device's records or the server's
 * state. Results arrive late, so most checks wait or poll.
 */
import { expect, test } from 'vitest'
import { makeEpub } from '../../server/sample-library/makeEpub'
import { apprentice } from '../../server/sample-library/texts/books'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { startPhone } from './phone'
import { isWebView, safeArea, type View } from './screen'

test('a book and a list of feeds are uploaded from their files, and a picture saved, shared and copied', async () => {
  const title = 'A Picture Book'
  const text = `![Frost](${apprentice.picture})\n\nThe shore in January.`
  const book = await makeEpub({ ...apprentice, title, chapters: [{ title: 'Winter', text }] })
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server)
  const { device } = phone
  const feed = `${server.address}/none.xml`
  // Both files go in before the one tap on "Upload a file", as the app takes them in a single
  // pick. The list of feeds has a general mime type, so only its name and content tell what it is.
  device.filesToPick.push(
    {
      name: 'feeds.opml',
      mimeType: 'application/octet-stream',
      content: Buffer.from(`<opml><body><outline type="rss" xmlUrl="${feed}"/></body></opml>`),
    },
    { name: 'pictures.epub', mimeType: 'application/epub+zip', content: Buffer.from(book) },
  )
  await phone.tap('Add document')
  await phone.tap('Upload a file')
  await phone.tap(title)
  // By the time the book is listed, no copy of it may be left among the phone's files.
  expect([...device.files.values()].filter((file) => file.equals(book))).toEqual([])
  const { rssFeeds } = await new TestClient(server).pull()
  expect(Object.values(rssFeeds ?? {}).map(({ url }) => url)).toContain(feed)

  // A picture is fetched when its page, the one behind the title page, is turned to.
  const page = await phone.webPage()
  // Waits for "attached" rather than visible, since the picture's page isn't the one shown yet.
  // The tap after it turns to that page.
  await page.locator('figure img').waitFor({ state: 'attached', timeout: 60_000 })
  await page.touchscreen.tap(350, 320)
  // Once fetched, the picture stands in the page as a data address. Splitting
  // "data:image/png;base64,AAAA" at ";base64," leaves "AAAA", with which the saved, shared and
  // copied bytes are compared below.
  const picture = page.locator('figure img[src^="data:"]')
  const [, base64] = (await picture.getAttribute('src'))!.split(';base64,')
  await picture.tap()
  await phone.tap('Image actions')
  // Refused first, to see that the app explains itself and leads to the settings; then allowed, so
  // that the same action succeeds in the loop.
  device.mayAddPhotos = false
  await phone.tap('Save to Photos')
  await phone.answerAlert('Sorry, we need camera roll permissions to make this work!', 'Settings')
  await phone.waitFor('the settings', () => device.asked[0]?.[0] === 'settings')
  device.mayAddPhotos = true
  // The results are functions because nothing is there before the tap: `waitFor` calls them until
  // they give a value.
  for (const [action, getResult] of [
    ['Save to Photos', () => device.photos[0]],
    ['Share', () => device.shared[0]?.content],
    ['Copy', () => device.clipboard.picture],
  ] as const) {
    await phone.tap(action)
    expect((await phone.waitFor(action, getResult)).toString('base64')).toBe(base64)
  }
  // The other app may not have read it yet.
  expect(device.files.has(device.shared[0]!.uri)).toBe(true)
})

test('an address that was copied in another app is offered on the return, and saved', async () => {
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server)
  await phone.sees('Inbox')
  // Only the events are sent here, and the run goes on between them. The clipboard changes in
  // between, as it would in another app.
  phone.emit('appStateDidChange', { app_state: 'background' })
  const text = `${server.address}/samples/articles/on-keeping-a-commonplace-book`
  phone.device.clipboard = { text }
  phone.emit('appStateDidChange', { app_state: 'active' })
  await phone.tap('Add')
  await phone.seesNo('Add copied URL to Library?')
  await phone.sees('On Keeping a Commonplace Book')
})

test('an address that was being saved as the app ended is saved at the next start', async () => {
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server)
  await phone.sees('Inbox')
  phone.leave()
  const text = `${server.address}/samples/articles/on-keeping-a-commonplace-book`
  phone.device.clipboard = { text }
  // The answer is held back for ten minutes, far longer than the test waits, so the request is
  // still open when the app restarts.
  server.controls.orderFault({
    path: '/ombrel/api/add/',
    delayMs: 600_000,
    dropConnection: 'before',
  })
  phone.comeBack()
  await phone.tap('Add')
  await phone.seesNo('Add copied URL to Library?')
  // With the clipboard empty, the restarted app has no address to offer again: the document can
  // only come from what was kept of the first attempt.
  phone.device.clipboard = {}
  phone.restart()
  await phone.sees('On Keeping a Commonplace Book')
})

test('an address opens above the app or outside, as was chosen; it is shared, and a review asked for', async () => {
  const server = await serveApp({ appFolder: undefined })
  server.controls.orderFault({
    path: '/ombrel/api/profile_details/',
    times: 'always',
    change: ['/is_staff', '/should_prompt_review'].map((path) => ({
      op: 'replace',
      path,
      value: true,
    })),
  })
  const phone = await startPhone(server)
  // Gives the first entry for `whom`, as a whole: for example ['share sheet', 'http…']. That is
  // why the checks look for an element that matches the address.
  const asks = (whom: string) =>
    phone.waitFor(whom, () => phone.device.asked.find((it) => it[0] === whom))
  const address = /^http.*queue-is-a-promise$/
  const openOriginal = async () => {
    await phone.tap('A Queue Is a Promise')
    await phone.tap('Open the menu')
    await phone.tap('Document actions')
    await phone.tap('Open')
  }

  await openOriginal()
  expect(await asks('browser above the app')).toContainEqual(expect.stringMatching(address))
  await phone.tap('Share document')
  await phone.tap('Share link to original document')
  expect(await asks('share sheet')).toContainEqual(expect.stringMatching(address))
  phone.back()
  await phone.seesNo(isWebView)

  await phone.tap('Account')
  // By that name a screen reader knows it.
  const isSwitch = ({ name, props }: View) =>
    name === 'AndroidSwitch' && props['accessibilityLabel'] === 'Open links in Ombrel'
  // Until this switch is tapped, the original opened in a browser above the app; from here on it
  // goes to another app.
  await phone.tap(isSwitch)
  await phone.tap('Developer options')
  await phone.tap('Debug In-App Reviews')
  await phone.tap('Library')
  await openOriginal()
  expect(await asks('another app')).toContainEqual(expect.stringMatching(address))
  await phone.answerAlert('Ready to show Review Prompt, leave the document to try.')
  await phone.tap('Share document')
  await phone.tap('Share with annotations')
  await phone.tap('Share link to public version')
  // Looks at the last entry, since `asks('share sheet')` would find the earlier one with the link
  // to the original.
  await phone.waitFor('the public link', () =>
    phone.device.asked.at(-1)![1]?.includes('/ombrel/shared/'),
  )
  await phone.seesNo('Share document')
  phone.back()
  await asks('store')
  await phone.answerAlert('Should have shown review successfully one second ago.')
  await expect
    .poll(() => server.controls.readState(server.account.email))
    .toMatchObject({ hasBeenShownReview: true })
})

test('on electronic paper the volume keys move through a document, and only there', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }), { brand: 'Onyx' })
  await phone.sees('Inbox')
  // The result tells whether the app took the key. In the list it doesn't, so the key is left to
  // the system.
  expect(phone.pressVolumeKey('down')).toBe(false)

  await phone.tap('A Queue Is a Promise')
  const page = await phone.webPage()
  const paragraph = page.getByText('A queue makes four promises')
  const getTop = async () => (await paragraph.boundingBox())!.y
  // A trial click presses nothing, but waits until the paragraph is visible and has stopped
  // moving. Measured earlier, `top` could be a place on the way.
  await paragraph.click({ trial: true })
  const top = await getTop()
  expect(phone.pressVolumeKey('down')).toBe(true)
  // One press moves the text up by exactly 530: a paragraph at 600 would stand at 70. The key up
  // has to undo that fully.
  await expect.poll(getTop).toBe(top - 530)
  phone.pressVolumeKey('up')
  await expect.poll(getTop).toBe(top)

  phone.back()
  await phone.seesNo(isWebView)
  // The keys may be released a little after the page has gone, so this presses again until the app
  // no longer takes one.
  await phone.waitFor('the keys to be given back', () => !phone.pressVolumeKey('down'))
})

test('the system offers its menu over selected text while nothing highlights that by itself', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  const toggle = async () => {
    await (await phone.webPage()).locator('qv-highlight').first().tap()
    await phone.tap('More actions')
    await phone.tap('Toggle autohighlighting')
    await phone.tap('Done')
  }
  // A web view without `menuItems` leaves the menu over a selection to the system.
  const pageWithMenu = (view: View) => isWebView(view) && !view.props['menuItems']
  await phone.tap('A Queue Is a Promise')
  // Without this wait the next check would pass at once, as long as no web view is there at all.
  await phone.sees(isWebView)
  await phone.seesNo(pageWithMenu)
  await toggle()
  await phone.sees(pageWithMenu)
  await toggle()
  await phone.seesNo(pageWithMenu)
})

test('a sheet rises by all that the keyboard covers, and is dragged shut', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.tap('Add document')
  const { y } = await phone.getOffset('Upload a file')
  // The height told here leaves out the inset at the bottom, so the sheet has to rise by both:
  // with an inset of 24, by 124. The comparison allows for less than half a unit.
  phone.emit('keyboardDidShow', { endCoordinates: { height: 100 } })
  await expect
    .poll(async () => y - (await phone.getOffset('Upload a file')).y)
    .toBeCloseTo(100 + safeArea.insets.bottom, 0)

  await phone.drag('Upload a file', { by: { x: 0, y: 500 } })
  await phone.seesNo('Upload a file')
})

test('an export of highlights that breaks off is not taken for the whole', async () => {
  const server = await serveApp({ appFolder: undefined })
  const phone = await startPhone(server)
  await phone.tap('A Queue Is a Promise')
  await phone.webPage()
  await phone.tap('Document info')
  await phone.tap('Notebook')
  const copy = async () => {
    await phone.tap('Export')
    await phone.tap('Copy to clipboard')
  }
  // Breaks the answer off partway. The app must then show an error and leave the clipboard
  // untouched; the second `copy` gets a whole answer and fills it.
  server.controls.orderFault({ path: '/ombrel/api/export_document', dropConnection: 'during' })
  await copy()
  await phone.sees('The highlights could not be exported')
  expect(phone.device.clipboard.text).toBeUndefined()
  await copy()
  await phone.waitFor('the export', () =>
    phone.device.clipboard.text?.includes('Graph the age of the oldest job'),
  )
})
