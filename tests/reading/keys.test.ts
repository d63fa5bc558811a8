/*
 * Checks that the app can be used by keys: who has the focus, what a key then moves, and where the
 * focus goes once something closes. Tests begin with startWith, which prepares one document on a
 * fresh server and opens the app, or with startInText, which also opens the text and waits until
 * its frame has the focus. Keys go to whatever is focused at that moment, so the tests wait for
 * the focus or for a movement to end before they press the next one. What the app has stored is
 * read from the server.
 */
import { setTimeout } from 'node:timers/promises'
import type { Locator } from 'playwright-core'
import { afterEach, expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { closeBrowsers } from '../chromium'
import type { Point } from '../finger'
import { openAsPhone, type Phone } from '../openAsPhone'
import { getPages } from '../pdf/pages'
import { closeText, openText, pressInBars } from './byFinger'
import { getText } from './reader'

afterEach(closeBrowsers)

const TEXT = 'How Maps Learned to Admit What They Don’t Know'
const BOOK = 'The Surveyor’s Apprentice'
const PDF = 'How Quiet Is a Library? A Year of Measurements'

/**
 * The changes are made on the server before the app opens, so its first load already has them.
 * readDocument looks at the server's copy anew with each call, and what the app changes arrives
 * there with a delay, so tests poll it.
 */
async function startWith(
  title: string,
  changes: { isPaginatedMode?: boolean; last_status_update?: number } = {},
  device: Parameters<typeof openAsPhone>[1] = {},
) {
  const server = await serveApp()
  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find((doc) => doc.title === title)!
  server.controls.changeDocument(email, id, { triage_status: 'new', ...changes })
  const phone = await openAsPhone(server, device)
  return { phone, readDocument: () => server.controls.readDocument(email, id)! }
}

/**
 * Returns the row, so that a test can check that the focus comes back to it.
 */
async function openByKey({ page }: Phone, title: string): Promise<Locator> {
  const row = page.getByRole('article', { name: title })
  await row.focus()
  await page.keyboard.press('Enter')
  return row
}

/**
 * Asks the document that the element is in. For a frame this is the page around it, where the
 * frame counts as focused while something inside has the focus. For a link within the text it is
 * the frame's own document.
 */
const isFocused = (element: Locator) => element.evaluate((it) => it === document.activeElement)

/**
 * Presses nothing if the control already has the focus. After 40 presses it gives up without an
 * error, so it is the caller's next step that fails.
 */
async function tabTo(control: Locator): Promise<void> {
  for (let i = 0; i < 40 && !(await isFocused(control)); i++) {
    await control.page().keyboard.press('Tab')
  }
}

async function openAndCloseNotes(phone: Phone): Promise<void> {
  const { page } = phone
  await tabTo(page.getByLabel('Open the menu'))
  await page.keyboard.press('Enter')
  await phone.sees('Notes and tags')
  await tabTo(page.getByLabel('Notes and tags'))
  await page.keyboard.press('Enter')
  await phone.sees(page.getByPlaceholder('Add a document note...'))
  await page.keyboard.press('Escape')
  // Keys pressed while the sheet is still there would go to it and not to what lies below.
  await page.getByPlaceholder('Add a document note...').waitFor({ state: 'detached' })
}

async function startInText(changes: { isPaginatedMode?: boolean } = {}) {
  const started = await startWith(TEXT, changes)
  await openByKey(started.phone, TEXT)
  const frame = started.phone.page.getByTitle('Document')
  // The text is opened by a key and takes the focus by itself. Without this wait, the first key of
  // a test could still go to the list.
  await expect.poll(() => isFocused(frame)).toBe(true)
  return { ...started, frame }
}

/** How far the text has moved, in whichever direction. */
const getWay = (root: Locator) =>
  root.evaluate((it) => {
    // Scrolling moves the text up and turning pages moves it to the left, so one of the two
    // coordinates falls. From y = 0 to y = -600 the result grows by 600, from x = 0 to x = -400 by
    // 400.
    const { x, y } = it.getBoundingClientRect()
    return -x - y
  })

/** Chromium loses a key now and then that comes while the one before still moves a page, be it the plainest. */
const comesToRest = (root: Locator) =>
  root.evaluate(async (it) => {
    const getPlace = () => JSON.stringify(it.getBoundingClientRect())
    // Ends after ten frames in a row without a change. A movement sets the count to 0, which the
    // loop raises to 1 at once, so nine still frames are enough after it. If nothing has begun to
    // move within the first ten frames, it returns as well, so it is best called once a movement
    // has been seen.
    for (let place = getPlace(), frames = 0; frames < 10; frames++) {
      await new Promise(requestAnimationFrame)
      if (getPlace() !== place) {
        place = getPlace()
        frames = 0
      }
    }
  })

test.each<[string, string, { isPaginatedMode?: boolean }]>([
  ['in one scroll', TEXT, {}],
  ['in pages', TEXT, { isPaginatedMode: true }],
  ['of a PDF', PDF, {}],
])(
  'the keys move a text %s as soon as it is open, then again the list',
  async (_, title, changes) => {
    const { phone } = await startWith(title, changes)
    const row = await openByKey(phone, title)
    // This has to be the element that moves within its frame, since getWay measures its place on
    // the screen.
    const text =
      title === PDF
        ? getPages(phone).locator('.pdfViewer')
        : getText(phone.page).locator('.document-root:not(.transparent)')
    // A PDF has to be loaded and drawn first.
    await text
      .locator(title === PDF ? '.textLayer' : 'p')
      .first()
      .waitFor()
    const frame = phone.page.getByTitle(title === PDF ? 'PDF' : 'Document')
    await expect.poll(() => isFocused(frame)).toBe(true)
    const start = await getWay(text)
    await phone.page.keyboard.press('PageDown')
    await expect.poll(() => getWay(text)).toBeGreaterThan(start + 100)
    // The poll above is content after 100 pixels, when the text may still be on its way. PageUp
    // has to wait for the end of that movement to lead back to exactly the start.
    await comesToRest(text)
    await phone.page.keyboard.press('PageUp')
    await expect.poll(() => getWay(text)).toBe(start)
    await phone.back()
    await expect.poll(() => isFocused(row)).toBe(true)
  },
)

test.each([
  ['in one scroll', {}],
  ['in pages', { isPaginatedMode: true }],
])('Tab leads to the next link %s, and what it shows is not taken for read', async (_, changes) => {
  const { phone, readDocument } = await startInText(changes)
  const { page } = phone
  const paragraphs = getText(page).locator('#document-text-content p')
  // A link at the very top, which PageDown leaves behind. Tab would end up there if it started
  // from the beginning of the text and not from what is on the screen.
  await paragraphs.first().evaluate((p) => p.insertAdjacentHTML('afterbegin', '<a href="#">Up</a>'))
  await page.keyboard.press('PageDown')
  await expect.poll(() => readDocument().readingPosition?.scrollDepth).toBeGreaterThan(0)
  // Taken once the server has a depth above 0, so it is the position after PageDown that must
  // outlast the jump to the link.
  const read = readDocument().readingPosition
  const text = getText(page).locator('.document-root:not(.transparent)')
  const way = await getWay(text)
  await page.keyboard.press('Tab')
  const link = getText(page).getByText('The Lighthouse Keepers Who Counted Birds')
  await expect.poll(() => isFocused(link)).toBe(true)
  await phone.sees(/^Return to/)
  await closeText(phone)
  await openByKey(phone, TEXT)
  // The stored position needn't give back the very same pixel, so less than 50 pixels of
  // difference will do.
  await expect.poll(async () => Math.abs((await getWay(text)) - way)).toBeLessThan(50)
  expect(readDocument().readingPosition).toEqual(read)
})

test('in a PDF, the Tab key leads to the menu and leaves the reader on the page', async () => {
  const { phone } = await startWith(PDF)
  const { page } = phone
  await openByKey(phone, PDF)
  await getPages(phone).locator('.textLayer').nth(1).waitFor()
  await expect.poll(() => isFocused(page.getByTitle('PDF'))).toBe(true)
  const pages = getPages(phone).locator('#pages')
  const getPlace = () => pages.evaluate((it) => it.scrollTop)
  await page.keyboard.press('PageDown')
  await expect.poll(getPlace).toBeGreaterThan(0)
  await comesToRest(getPages(phone).locator('.page').first())
  const place = await getPlace()
  await page.keyboard.press('Tab')
  await expect.poll(() => isFocused(page.getByLabel('Open the menu'))).toBe(true)
  expect(await getPlace()).toBe(place)
  // Leads back from the menu into the PDF, where PageUp must work at once.
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('PageUp')
  await expect.poll(getPlace).toBeLessThan(place)
  await page.keyboard.press('Tab')
  await openAndCloseNotes(phone)
  await tabTo(page.getByTitle('PDF'))
  await page.keyboard.press('PageDown')
  // PageDown led to this place, PageUp away from it, and one PageDown more must lead back. If the
  // PDF had moved when the focus came back from the notes, the numbers would differ.
  await expect.poll(getPlace).toBe(place)
})

test.each([
  ['one scroll', {}],
  ['pages', { isPaginatedMode: true }],
])('whoever comes back into a text by Shift+Tab is where they were, in %s', async (_, changes) => {
  const { phone, frame, readDocument } = await startInText(changes)
  const { page } = phone
  const text = getText(page).locator('.document-root:not(.transparent)')
  await page.keyboard.press('PageDown')
  await comesToRest(text)
  const way = await getWay(text)
  await pressInBars(phone, 'Open the menu')
  await page.getByLabel('Notes and tags').focus()
  for (let i = 0; i < 20 && !(await isFocused(frame)); i++) {
    await page.keyboard.press('Shift+Tab')
  }
  // The loop also ends after 20 presses without success, so the focus is checked once more.
  expect(await isFocused(frame)).toBe(true)
  // Nothing is expected to happen, so there is nothing to poll for. The wait gives a late jump the
  // time to show, and a wrong position the time to reach the server.
  await setTimeout(3000)
  expect(Math.abs((await getWay(text)) - way)).toBeLessThan(50)
  // Going backwards enters a frame at its end, and a text that followed the focus there would be
  // stored far down. No stored position at all counts as 0.
  expect(readDocument().currentScrollPosition?.scrollDepth ?? 0).toBeLessThan(0.5)
})

test('"Select all" highlights nothing in a book', async () => {
  const { phone } = await startWith(
    BOOK,
    { last_status_update: Date.now() },
    { userAgent: undefined },
  )
  await openText(phone, BOOK)
  const frame = getText(phone.page)
  const readHighlights = () => frame.locator('qv-highlight').allTextContents()
  // The book may have highlights already, so the test compares with these and doesn't expect an
  // empty list.
  const before = await readHighlights()
  // Puts the focus into the text, so that the shortcut selects there and not in the app around it.
  await frame.locator('p:visible').nth(1).click()
  await phone.page.keyboard.press('ControlOrMeta+a')
  await phone.page.keyboard.press('Alt')
  await frame.locator('p:visible').nth(1).click({ button: 'right' })
  // A selection that rests becomes a highlight by then.
  await setTimeout(1500)
  const selected = await frame.locator('body').evaluate(() => String(getSelection()))
  // Makes sure that a large selection is still there. Without one, unchanged highlights would
  // prove nothing.
  expect(selected.length).toBeGreaterThan(100)
  expect(await readHighlights()).toEqual(before)
})

test('the Space key ticks a tag', async () => {
  const { phone, readDocument } = await startWith(TEXT)
  const { page } = phone
  await openByKey(phone, TEXT)
  await pressInBars(phone, 'Open the menu')
  await phone.tap('Notes and tags')
  await phone.tap(page.getByRole('tab', { name: 'Tags' }))
  const tag = page.getByRole('checkbox', { checked: false }).first()
  // The locator is looked up anew at each use. Once this tag is ticked it no longer matches, and
  // the locator would mean another tag, so the name is read first.
  const name = await tag.innerText()
  await tag.focus()
  await page.keyboard.press('Space')
  await expect.poll(() => Object.keys(readDocument().tags!)).toContain(name)
})

test('Enter that is held on "Archive" presses it once, and opens no other text', async () => {
  const { phone, readDocument } = await startWith(TEXT)
  const { page } = phone
  await page.getByRole('article', { name: TEXT }).getByLabel('Document actions').focus()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Archive', exact: true }).focus()
  await page.keyboard.down('Enter')
  // A second press without a release in between reaches the page as a repeat, as from a key that
  // is held.
  await page.keyboard.down('Enter')
  const isInList = () =>
    page.evaluate(() => Boolean(document.activeElement?.closest('[data-index]')))
  await expect.poll(isInList).toBe(true)
  // The focus is on a row of the list by now, where a new Enter would open a text. This one still
  // belongs to the press that began on the button.
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await expect.poll(() => readDocument().triage_status).toBe('archive')
  // An opened text would have taken the focus out of the list.
  expect(await isInList()).toBe(true)
  await phone.sees('Undo')
})

test('a text hands its keys to a sheet, the contents or a search, and gets them back', async () => {
  const { phone, frame } = await startInText()
  const { page } = phone

  await pressInBars(phone, 'Table of contents')
  await phone.sees(page.locator('[aria-current=true]'))
  // Moves on from the entry of the current place to another control, and Enter there must close
  // the contents and give the text its keys.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect.poll(() => isFocused(frame)).toBe(true)

  await pressInBars(phone, 'Notes and tags')
  const note = page.getByPlaceholder('Add a document note...')
  await expect.poll(() => isFocused(note)).toBe(true)
  await phone.back()
  await note.waitFor({ state: 'detached' })

  await pressInBars(phone, 'Document actions')
  await phone.tap('Find in document')
  // Typed without touching the field first, so the words arrive only if the search has taken the
  // focus by itself.
  await page.keyboard.type('maps')
  expect(await page.getByPlaceholder('Find on page...').inputValue()).toBe('maps')
  await phone.back()
  await expect.poll(() => isFocused(frame)).toBe(true)
})

test('beside a mouse, the Enter key searches and leaves the field its focus', async () => {
  const { phone } = await startWith(TEXT, {}, { isMobile: false, hasTouch: false })
  const { page } = phone
  await openByKey(phone, TEXT)
  await pressInBars(phone, 'Document actions')
  await phone.tap('Find in document')
  await page.keyboard.type('map')
  await page.keyboard.press('Enter')
  await phone.sees('Next')
  // Goes on typing without a click. The field holds "map", so with the focus still in it the
  // result is "maps le", and otherwise the letters are lost.
  await page.keyboard.type('s le')
  expect(await page.getByPlaceholder('Find on page...').inputValue()).toBe('maps le')
  await page.keyboard.press('Enter')
  await phone.sees('No matches')
})

test.each([
  ['clicked with a mouse', { isMobile: false, hasTouch: false }],
  ['touched', {}],
])('a button that was %s leaves the text its keys, and so does its sheet', async (_, device) => {
  const { phone } = await startWith(TEXT, {}, device)
  const { page } = phone
  // Whether the key is there decides, not its value: the mouse's row has hasTouch set to false and
  // is clicked, while the empty one is tapped with the finger.
  const clickAt = ({ x, y }: Point) =>
    'hasTouch' in device ? page.mouse.click(x, y) : phone.finger.tap({ x, y })
  // What is passed as "at" replaces only the coordinates it names, so { x: 70 } keeps the height
  // at which the button was found.
  const click = async (target: string, at = {}) =>
    clickAt({ ...(await phone.reach(target)), ...at })
  await click(TEXT)
  const text = getText(page).locator('.document-root:not(.transparent)')
  await text.waitFor()
  // The sheet is closed once by its own button and once by going back. Both must leave the keys
  // with the text.
  for (const close of [() => click('Done'), phone.back]) {
    await click('Open the menu', { x: 70 })
    await click('Document actions')
    await click('Appearance')
    await phone.sees('Done')
    await close()
    await phone.sees('Document actions')
    // Measured anew in each round, since the Space key of the round before has already moved the
    // text.
    const start = await getWay(text)
    await page.keyboard.press('Space')
    await expect.poll(() => getWay(text)).toBeGreaterThan(start + 100)
  }
  await click('Open the menu', { x: 70 })
  await click('Table of contents')
  await phone.sees(page.locator('[aria-current=true]'))
  await clickAt({ x: 395, y: 400 })
  await expect.poll(() => isFocused(page.getByTitle('Document'))).toBe(true)
})

test('by keys alone, a text without links is reached again after a sheet', async () => {
  const { phone, frame } = await startInText()
  const { page } = phone
  const text = getText(page).locator('.document-root:not(.transparent)')
  await text.evaluate((it) => {
    // The words stay and only the links go, so nothing inside the text is left for Tab to stop at.
    // The list from querySelectorAll doesn't change while links are replaced, so none is skipped.
    for (const link of it.querySelectorAll('a')) link.replaceWith(...link.childNodes)
  })
  await openAndCloseNotes(phone)
  // With no link to lead into the text, the frame itself has to be a stop for Tab.
  await tabTo(frame)
  const start = await getWay(text)
  await page.keyboard.press('PageDown')
  await expect.poll(() => getWay(text)).toBeGreaterThan(start + 100)
  // The bars change as the text moves: a button that goes with them gives the keys back to the text.
  await phone.sees(page.getByLabel('Scroll to top'))
  // The way out must be open too: the text may not hold on to the focus.
  await page.keyboard.press('Shift+Tab')
  await expect.poll(() => isFocused(frame)).toBe(false)
})

test('by keys alone, whoever comes back from a page of the settings goes on from its row', async () => {
  const { phone } = await startWith(TEXT)
  const { page } = phone
  await phone.tap(page.getByRole('tab', { name: 'Account' }))
  const row = page.getByRole('button', { name: 'Customize swipes' })
  await tabTo(row)
  await page.keyboard.press('Enter')
  await phone.sees(/^Long swipe to the right/)
  await page.keyboard.press('Escape')
  // The row must have the focus itself, so that the next Tab goes on from there and not from the
  // top of the screen.
  await expect.poll(() => isFocused(row)).toBe(true)
})
