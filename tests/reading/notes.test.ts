/*
 * Drives the app in a browser opened as a phone, writing notes and tags on a text or its
 * highlight, and compares the result with what the server holds. Each test starts its own server
 * and opens the app on it, mostly through openArticle; taps and typed keys then change the page.
 * readServer pulls with a separate client, so it sees only what was really sent, and such checks
 * are polled because changes arrive some time after they show. Refused requests and changes by
 * other devices are made through server.controls. Browsers are closed after each test, so no phone
 * can be shared between tests.
 */
import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { afterEach, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { closeBrowsers } from '../chromium'
import { openAsPhone, type Phone } from '../openAsPhone'
import { openText, pressInBars } from './byFinger'
import { getText } from './reader'
import { tapHighlight } from './tapHighlight'

/**
 * The menu test tells the other rows from this text by the start "A Queue", so a new title has to
 * be changed there too.
 */
const TITLE = 'A Queue Is a Promise'

afterEach(closeBrowsers)

/**
 * One word of the placeholder varies, so the same pattern finds the field of a text's note and of
 * a highlight's note. The locator looks the field up at each use, which lets a test wait for it to
 * go.
 */
const getNoteField = (page: Page) => page.getByPlaceholder(/^Add a \w+ note/)

async function pressInHighlightBar(phone: Phone, button: string): Promise<void> {
  await tapHighlight(phone)
  await phone.tap(button)
}

/**
 * A second call with the same server gives a second phone, which a test can use as another device.
 */
async function openArticle(server: RunningServer): Promise<Phone> {
  const phone = await openAsPhone(server)
  await openText(phone, TITLE)
  return phone
}

/** The text and its only highlight, as the server has them. */
async function readServer(server: RunningServer) {
  const { documents } = await new TestClient(server).pull()
  const doc = Object.values(documents).find(({ title }) => title === TITLE)!
  const highlight = documents[doc.children![0]!]!
  // A child whose document is missing gives undefined instead of an error. The list has one entry
  // for each child, so a comparison with a list of one also rules out a note that was saved twice.
  return { doc, highlight, notes: highlight.children!.map((id) => documents[id]?.content) }
}

test('a note outlives its sheet, an undone deletion and the way to another device', async () => {
  const server = await serveApp()
  const phone = await openArticle(server)
  const { page } = phone
  await pressInHighlightBar(phone, 'Note')
  await getNoteField(page).fill('Ask Mikael about this')
  // Leaves the sheet without a word about saving.
  await phone.back()
  await getNoteField(page).waitFor({ state: 'detached' })

  await pressInHighlightBar(phone, 'Delete highlight')
  // Waits until the highlight has really gone. Otherwise the wait after Undo could be met by the
  // old element, before the deletion had shown at all.
  await getText(page).locator('qv-highlight').first().waitFor({ state: 'detached' })
  await phone.tap('Undo')
  await getText(page).locator('qv-highlight').first().waitFor()

  const other = await openArticle(server)
  await pressInHighlightBar(other, 'Note')
  // The second phone was opened after the note was written, so the words have to come by way of
  // the server. They may arrive later than the empty field, hence the poll.
  await expect.poll(() => getNoteField(other.page).inputValue()).toBe('Ask Mikael about this')
})

test('a note is safe while its sheet is open, and is handed back when its highlight is gone', async () => {
  const server = await serveApp()
  const phone = await openArticle(server)
  const { page } = phone
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await pressInHighlightBar(phone, 'Note')
  await getNoteField(page).fill('Upright')
  // The sheet has not been left yet, so the note has to be sent while it is still open.
  await expect.poll(async () => (await readServer(server)).notes).toEqual(['Upright'])

  // Wider than high, like a phone on its side. The field is not touched again before the next
  // keys, so "Upright and turned" comes about only if the focus, the text and the caret at its end
  // outlast the new layout.
  await page.setViewportSize({ width: 860, height: 412 })
  await page.keyboard.type(' and turned')
  await expect.poll(async () => (await readServer(server)).notes).toEqual(['Upright and turned'])

  const { highlight } = await readServer(server)
  // With its note, as an app deletes it: a note that is left behind brings its highlight back.
  for (const id of [...highlight.children!, highlight.id]) {
    server.controls.changeDocument(server.account.email, id, { deleted_at: Date.now() })
  }
  await phone.leaveAndReturn()
  // Only when the highlight has left the page does the phone know of the deletion. What is typed
  // before that would not test a note whose highlight is gone.
  await getText(page).locator('qv-highlight').first().waitFor({ state: 'detached' })
  await getNoteField(page).fill('Too late')
  await phone.back()
  await phone.tap('Copy note')
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('Too late')
})

test('a note that is being written as the session ends is there once after the next sign-in', async () => {
  const server = await serveApp()
  const phone = await openArticle(server)
  const { page } = phone
  await pressInHighlightBar(phone, 'Note')
  const path = '/ombrel/api/state/update/'
  // The refusal is held back for two seconds, which leaves time to type between the request and
  // the end of the session.
  server.controls.orderFault({ path, status: 401, delayMs: 2000 })
  await getNoteField(page).fill('First words.')
  const alert = page.getByRole('alertdialog')
  await expect.poll(() => server.controls.requests().some((it) => it.path === path)).toBe(true)
  // The count of dots depends on how soon the alert shows. One dot is already in "First words.",
  // so a single key typed here gives the two that the pattern below asks for at least.
  while (!(await alert.isVisible())) {
    await page.keyboard.type('.')
  }
  await phone.tap('OK')
  await phone.glimpses('Sign in')
  await phone.signIn(server.account)
  const readNotes = async () => (await readServer(server)).notes
  // A list of exactly one note: the words typed around the refusal are neither lost nor saved as a
  // second note after the sign-in.
  await expect.poll(readNotes).toEqual([expect.stringMatching(/^First words\.{2,}$/)])
})

test('an export holds the note that was written just before, or says that it lacks it', async () => {
  const server = await serveApp()
  const phone = await openArticle(server)
  const { page } = phone
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const readClipboard = () => page.evaluate(() => navigator.clipboard.readText())
  const path = '/ombrel/api/state/update/'
  // Lasts until clearFaults, so that no repeated attempt can bring the note to the server before
  // the first export.
  server.controls.orderFault({ method: 'POST', path, status: 503, times: 'always' })
  await pressInHighlightBar(phone, 'Note')
  await getNoteField(page).fill('Ask Mikael')
  await phone.back()
  await getNoteField(page).waitFor({ state: 'detached' })

  await pressInBars(phone, 'Document info')
  await phone.tap(page.getByRole('tab', { name: 'Notebook' }))
  const exportText = async () => {
    await phone.tap(page.getByRole('button', { name: 'Export' }))
    await phone.tap('Copy to clipboard')
  }
  await exportText()
  await phone.glimpses('Your latest changes are not in the export yet')
  // The export is still made, only without the note. The message comes first, so the clipboard is
  // read after the app has told of the gap.
  expect(await readClipboard()).not.toContain('Ask Mikael')

  server.controls.clearFaults()
  await exportText()
  // Only the clipboard is polled, while Export is pressed just once after the faults are cleared.
  // That one export has to hold the note, even if the note had not been sent yet when the button
  // was tapped.
  await expect.poll(readClipboard).toContain('Ask Mikael')
})

test('the notebook stays open while notes are written in it', async () => {
  const phone = await openArticle(await serveApp())
  const { page } = phone
  await pressInBars(phone, 'Document info')
  await phone.tap(page.getByRole('tab', { name: 'Notebook' }))
  // Leaves the note once by its button and once by going back. The second is called without its
  // phone, so back has to work without "this".
  for (const leave of [() => phone.tap('Done'), phone.back]) {
    await phone.tap('Highlight actions')
    await phone.tap('Note and tags')
    await getNoteField(page).fill('Ask Mikael')
    await leave()
    await getNoteField(page).waitFor({ state: 'detached' })
  }
  // The Export button belongs to the notebook, so seeing it after both rounds shows that neither
  // way out has closed more than the note.
  await phone.sees(page.getByRole('button', { name: 'Export' }))
})

test.each(['a text', 'a highlight'])(
  'what was typed last into the note of %s outlives the app',
  async (owner) => {
    const server = await serveApp()
    const phone = await openArticle(server)
    const { page } = phone
    const open = () =>
      owner === 'a text' ? pressInBars(phone, 'Notes and tags') : pressInHighlightBar(phone, 'Note')
    await open()
    await phone.sees(getNoteField(page))
    // Typed without a touch on the field, so the sheet has to give it the focus by itself.
    await page.keyboard.type('Ask Mikael')
    // Follows the last key at once, with the sheet still open. What only the page's memory held is
    // lost here.
    await page.reload()
    const readNotes = async () => {
      const { doc, notes } = await readServer(server)
      // A text keeps its note in a field of its own, a highlight in a child document. Both are
      // made into a list, so that one check fits either.
      return owner === 'a text' ? [doc.notes] : notes
    }
    await expect.poll(readNotes).toEqual(['Ask Mikael'])
  },
)

test('at the end of a long list of tags, one can still search, be refused, add one and leave', async () => {
  const server = await serveApp()
  // Runs from "topic 100" at index 0 to "topic 249" at index 149. With three digits in each,
  // sorting as text gives the same order as sorting by number.
  const names = Array.from({ length: 150 }, (_, index) => `topic ${index + 100}`)
  const tags = Object.fromEntries(
    names.map((name) => [name, { name, created: 1, type: 'manual' as const }]),
  )
  // The tags go on the text and not on the highlight, so the last check can ask for a highlight
  // that has none of them.
  server.controls.changeDocument(server.account.email, (await readServer(server)).doc.id, { tags })
  const phone = await openArticle(server)
  const { page } = phone
  const filter = page.getByPlaceholder('Filter highlight tags')
  const getRow = (name: string) => page.getByRole('checkbox', { name })
  const scrollToLast = async () => {
    await phone.sees(getRow('topic 100'))
    const last = getRow('topic 249')
    // Without a glide, which the next touch would only stop: typing is quicker here than a person's.
    for (let drag = 0; drag < 40 && (await last.count()) === 0; drag++) {
      // Each drag covers 500 pixels, so 40 of them make 20,000 at most. A list that does not move
      // thus fails at the check below instead of looping on.
      await phone.finger.scroll({ x: 200, y: 840 }, { x: 200, y: 340 })
    }
    await phone.sees(last)
  }
  await pressInHighlightBar(phone, 'Tags')
  await scrollToLast()
  await filter.fill('topic')
  // All 150 names match "topic", so the list is as long as before. Its first row is awaited after
  // the scroll to the end, because filtering has to bring back the start.
  await getRow('topic 100').waitFor()

  await scrollToLast()
  // On a plain object this name reaches the prototype instead of making a key of its own, so the
  // tag is expected to be refused.
  await filter.fill('__proto__')
  await phone.tap(getRow('Create tag __proto__'))
  const alert = page.getByRole('alertdialog', { name: 'Validation error' })
  await alert.waitFor()
  // Closes the alert, and not the sheet behind it.
  await phone.back()
  await alert.waitFor({ state: 'detached' })
  // The field that was typed in takes more letters after a touch on the alert.
  await filter.press('Enter')
  await phone.tap('OK')
  await alert.waitFor({ state: 'detached' })
  await page.keyboard.type('2')
  expect(await filter.inputValue()).toBe('__proto__2')
  // Unlike the name above, this one has to be accepted, although each plain object already
  // inherits a property called so: a bare lookup would find something where there is no such tag.
  await filter.fill('constructor')
  // The second touch must not take the tag off again or hit a row that has moved into its place.
  // Either would show in the final list.
  await phone.tapTwice(getRow('Create tag constructor'))
  await filter.fill('zebra')
  await getRow('Create tag zebra').waitFor()
  await filter.press('Enter')
  // The emptied field is the sign that the tag was taken. The next name is typed with no touch on
  // the field, which therefore has to keep the focus.
  await expect.poll(() => filter.inputValue()).toBe('')
  await page.keyboard.type('yak')
  await phone.tap(getRow('Create tag yak'))
  await expect.poll(() => filter.inputValue()).toBe('')
  await page.keyboard.type('ox')
  await getRow('Create tag ox').waitFor()
  await page.keyboard.press('Enter')
  await phone.tap('Done')
  await filter.waitFor({ state: 'detached' })
  // Keys come in the order in which they were added, after "work", which the highlight had before.
  // The exact list also shows that the refused name was not stored.
  await expect
    .poll(async () => Object.keys((await readServer(server)).highlight.tags!))
    .toEqual(['work', 'constructor', 'zebra', 'yak', 'ox'])
})

test('the menu acts only while it is seen, and only on the text that is seen', async () => {
  const server = await serveApp()
  const phone = await openArticle(server)
  const { page } = phone
  const archive = page.getByLabel('Move to archive')
  // Calling focus() on a hidden or inert button leaves the active element as it was, so the
  // comparison tells whether the keyboard can reach the button. When it can, the call really moves
  // the focus there.
  const takesKeyboard = () =>
    archive.evaluate((button) => {
      button.focus()
      return document.activeElement === button
    })
  await expect.poll(takesKeyboard).toBe(false)
  await phone.tap('Open the menu')
  await expect.poll(takesKeyboard).toBe(true)

  // The list of a tag opens over the text, and another row of it gets the focus.
  await phone.tap('Document info')
  // Until the panel is there, the last such tag is that of a row behind the text.
  await page.getByText('Document Tags').waitFor()
  await phone.tap('software')
  await phone.sees('Tag actions')
  const otherRow = page.getByRole('article', { name: /^(?!A Queue)/ })
  await phone.tap(otherRow.getByLabel('Document actions'))
  await phone.tap('Note and tags')
  // The field has the focus, although its sheet has taken the place of another one.
  await phone.sees(getNoteField(page))
  await page.keyboard.type('For the other text')
  expect(await getNoteField(page).inputValue()).toBe('For the other text')
  await phone.tap('Done')
  await phone.tap(otherRow.getByLabel('Document actions'))
  await phone.tap('Archive')
  await phone.tap('Back')
  // The actions used last were those of another row. The bars have to apply to the open text
  // again, which the note on the server confirms.
  await pressInBars(phone, 'Notes and tags')
  await getNoteField(page).fill('For this text')
  await phone.back()
  await expect
    .poll(async () => (await readServer(server)).doc)
    .toMatchObject({ notes: 'For this text' })
})

test('the menu stays open when the text below it moves on by itself', async () => {
  const phone = await openArticle(await serveApp())
  await tapHighlight(phone)
  await pressInBars(phone, 'Document actions')
  await phone.sees('Whisperkind')
  await getText(phone.page)
    .locator('html')
    .evaluate(() => scrollBy(0, 300))
  // There is nothing to wait for when the menu is meant to stay as it is, so a fixed second gives
  // a wrong closing the time to happen.
  await setTimeout(1000)
  await phone.sees('Whisperkind')
})

test('the way back to the reading position works each time that it is offered', async () => {
  const phone = await openAsPhone(await serveApp())
  const { page } = phone
  await phone.tap('Later')
  await openText(phone, /^The Long River/)
  const pill = page.getByText(/^Return to/)
  const getScrollY = () =>
    getText(page)
      .locator('body')
      .evaluate(() => scrollY)
  for (let time = 0; time < 2; time++) {
    await getText(page)
      .locator('body')
      .evaluate(() => scrollTo(0, 2000))
    await phone.tap(pill)
    // The script has scrolled to 2000, so only a real return to the place further down can pass
    // 10,000.
    await expect.poll(getScrollY).toBeGreaterThan(10_000)
    // A hidden pill has no box and counts as 0, just like one that has shrunk to no width. Without
    // this wait, the second round could tap what is left of the first pill.
    await expect.poll(async () => (await pill.boundingBox())?.width ?? 0).toBe(0)
  }
})
