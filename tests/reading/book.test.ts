/*
 * Uses the app as a reader would on two phones and checks highlights, notes and finding in a book
 * whose chapters are not all loaded at once. Server and phones are shared by the tests, so each
 * test uploads a book with its own title and opens it after a reload. Gestures go through the
 * phones; the outcome is read from the text on the screen or from the server through `Book`.
 * Changes reach the other phone by way of the server, so such expectations poll.
 */
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import {
  Book,
  bringToFront,
  getPlace,
  getPosition,
  getShownChapter,
  goToChapter,
  openNotebook,
} from './book'
import { below, findHandle, openText, pressInBars, select } from './byFinger'
import { findWords, getHighlights, getText } from './reader'

let server: RunningServer
let phone: Phone
let other: Phone

beforeAll(async () => {
  server = await serveApp({ library: 'empty' })
  ;[phone, other] = await Promise.all([openAsPhone(server), openAsPhone(server)])
  await Promise.all([phone.sees('Library actions'), other.sees('Library actions')])
})

/**
 * The reload drops what the device had in memory, including the book that the previous test left
 * open.
 */
async function openAfresh(device: Phone, { title }: Book): Promise<void> {
  await device.page.reload()
  await openText(device, title)
}

const getHighlight = (device: Page, words: string) =>
  getText(device).locator('qv-highlight', { hasText: words })

/** Away from the edges of the screen, where a tap turns the page. */
async function tapHighlight(device: Phone, words: string): Promise<void> {
  // The highlight has to be there and the text ready to move before the position is measured, or
  // the tap could land beside the words.
  await getHighlight(device.page, words).waitFor()
  await device.canMove()
  await device.finger.tap((await findWords(device.page, words)).end)
}

const NOTE_FIELD = 'Add a highlight note...'

async function openNote(device: Phone, words: string): Promise<void> {
  await tapHighlight(device, words)
  await device.tap('Note')
}

/**
 * Leaves the note by going back, then waits until its field is gone, so the next step does not
 * meet the closing field.
 */
async function writeNote(device: Phone, words: string, text: string): Promise<void> {
  await openNote(device, words)
  await device.type(NOTE_FIELD, text)
  await device.back()
  await device.seesNo(NOTE_FIELD)
}

/**
 * Aims below the end of the words, where the handle sits, and not at the letters themselves.
 */
async function dragEndTo(device: Phone, words: string): Promise<void> {
  const handle = await findHandle(device, 'end')
  await device.finger.drag(handle, below((await findWords(device.page, words)).end))
}

/** Polls what the device shows after it has asked the server. */
const expectNews = <Result>(device: Page, read: (device: Page) => Promise<Result>) =>
  expect.poll(async () => {
    await bringToFront(device)
    return read(device)
  })

/**
 * Pages lie side by side, so the horizontal place decides. On a screen 400 wide, words that start
 * at 420 are on a later page and those at -380 on an earlier one.
 */
const isOnScreen = async (words: string) => {
  const { x } = (await findWords(phone.page, words)).start
  return x > 0 && x < phone.page.viewportSize()!.width
}

test('highlights come back with their chapters, and a second device sees each change', async () => {
  const book = await Book.upload(server, 'Nine Woods')
  await Promise.all([openAfresh(phone, book), openAfresh(other, book)])
  // The phone that made the change is checked first, then the other one, which has to learn of it
  // from the server.
  const expectOnBoth = async (texts: string[]) => {
    await expect.poll(() => getHighlights(phone.page)).toEqual(texts)
    await expectNews(other.page, getHighlights).toEqual(texts)
  }

  await select(phone, 'The Alder Wood')
  await expectOnBoth(['The Alder Wood'])
  await select(phone, 'Path 0 of Alder')
  await tapHighlight(phone, 'Path 0 of Alder')
  // Extends the highlight from 'Path 0 of Alder' to the words 'ran between wet'. The next line
  // expects one longer highlight instead of two.
  await dragEndTo(phone, 'Path 0 of Alder ran between wet')
  await expectOnBoth(['The Alder Wood', 'Path 0 of Alder ran between wet'])
  await writeNote(phone, 'Path 0 of Alder', 'Wet')
  await expectNews(other.page, (device) =>
    getText(device).locator('.qv-highlight--has-note').count(),
  ).toBe(1)
  await select(phone, 'Evening fell on Alder at last.')
  const inAlder = [
    'The Alder Wood',
    'Path 0 of Alder ran between wet',
    'Evening fell on Alder at last.',
  ]
  await expectOnBoth(inAlder)

  await goToChapter(phone, 'Ivy')
  await select(phone, 'Evening fell on Ivy at last.')
  // Reads only what is in the loaded text, so the highlights of the Alder chapter are not in this
  // list.
  await expect.poll(() => getHighlights(phone.page)).toEqual(['Evening fell on Ivy at last.'])

  // Its chapter is not in the page.
  await openNotebook(phone)
  // Counting starts at 0, so this is the second highlight in the notebook, the one that bears the
  // note 'Wet'.
  await phone.tap(phone.find('Highlight actions').nth(1))
  await phone.tap('Delete highlight')
  await phone.tap('Undo')
  // Tapping the note leads back to its chapter, where undoing must have restored the highlight
  // together with its neighbours.
  await phone.tap('Wet')
  await getShownChapter(phone.page).filter({ hasText: 'Alder' }).waitFor()
  await expectOnBoth(inAlder)

  await openAfresh(other, book)
  // Cut off before the Ivy chapter is opened, so the device must already have the highlight that
  // the other phone made there.
  await other.page.context().setOffline(true)
  await goToChapter(other, 'Ivy')
  await expect.poll(() => getHighlights(other.page)).toEqual(['Evening fell on Ivy at last.'])
  await other.page.context().setOffline(false)
})

test('a highlight across chapters is shown, merged and resized whole from each of them', async () => {
  const book = await Book.upload(server, 'Crossings')
  // Builds the tag under its own name as key, the form in which `addHighlight` is given tags here.
  const tag = (name: string) => ({ [name]: { name, created: Date.now(), type: 'manual' as const } })
  // Offsets count only the chapters that were loaded, so they say nothing of the order.
  await book.addHighlight(getPlace('Gorse', 'Morning came to Gorse'), 'Morning came to Gorse', {
    note: 'Later',
    offset: 30,
    tags: tag('later'),
  })
  // Starts in the Elm chapter and ends in the Gorse one, with the whole Fir chapter in between. It
  // is added second and has the larger offset, yet lies earlier in the book.
  await book.addHighlight(
    [getPosition('Elm', 'on Elm'), getPosition('Gorse', ' Wood')],
    'on Elm at last.\n\nThe Fir Wood\nOnly Fir stands here.\n\nThe Gorse',
    { note: 'Earlier', offset: 2000, tags: tag('earlier') },
  )
  // Kept to check below that undoing the merge brings back both highlights as they were.
  const separate = await book.readHighlights()
  // The export follows the order of the book: 'Earlier' comes first in spite of its offset of 2000
  // against 30.
  expect(await book.export('{% for h in highlights %}{{h.note}} {% endfor %}')).toBe(
    'Earlier Later ',
  )
  await openAfresh(phone, book)

  await goToChapter(phone, 'Elm')
  await getHighlight(phone.page, 'on Elm at last.').waitFor()
  await goToChapter(phone, 'Gorse')
  // The selection touches the end of the long highlight and covers the start of the short one, so
  // all three become one.
  await select(phone, 'Gorse Wood', 'Morning came to Gorse over')
  const whole = 'on Elm at last. The Fir Wood Only Fir stands here. The Gorse Wood Morning came to'
  // A merge joins the notes in the order of the book with a separator between them, and keeps the
  // tags of both.
  const merged = { notes: ['Earlier\n\n---\n\nLater'], tags: ['earlier', 'later'] }
  await expect
    .poll(() => book.readHighlights())
    .toEqual([
      { ...merged, text: `${whole} Gorse over`, html: expect.not.stringContaining('<div') },
    ])

  await phone.tap('Undo')
  await expect.poll(() => book.readHighlights()).toEqual(separate)
  // Both are visible from the Gorse chapter, as the long one ends there.
  await expect.poll(() => getHighlights(phone.page)).toHaveLength(2)

  await tapHighlight(phone, 'The Gorse')
  // The same merge by another way: the end of the long highlight is dragged across the short one,
  // which is absorbed with its note and tag.
  await dragEndTo(phone, 'Morning came to Gorse over the')
  await expect
    .poll(() => book.readHighlights())
    .toMatchObject([{ ...merged, text: `${whole} Gorse over the` }])
})

test('the notebook and finding lead to the right page of a chapter that is not loaded', async () => {
  const book = await Book.upload(server, 'Far Places')
  // A selection that is dragged past the last line ends before the first letter of the next.
  const lastWords = 'Evening fell on Damson at last.'
  // The end lies in the Elm chapter although the words are all in Damson. The notebook must still
  // lead to Damson.
  await book.addHighlight([getPosition('Damson', lastWords), getPosition('Elm', 'The')], lastWords)
  await openAfresh(phone, book)

  await pressInBars(phone, 'Document actions')
  await phone.tap('Find in document')
  await phone.page.getByPlaceholder('Find on page...').fill('evening')
  await phone.page.keyboard.press('Enter')
  const counter = phone.page.getByRole('status').filter({ hasText: ' of ' })
  await expect.poll(() => counter.innerText()).toBe('1 of 3+')
  // Each step back finds matches before the one that is shown.
  for (const [count, tree] of [
    ['4 of 4+', 'Ivy'],
    ['4 of 5+', 'Hazel'],
  ]) {
    await phone.tap('Previous')
    await expect.poll(() => counter.innerText()).toBe(count)
    await expect.poll(() => getShownChapter(phone.page).innerText()).toContain(tree)
  }
  await phone.tap('Done')

  await openNotebook(phone)
  await phone.tap(lastWords)
  await getShownChapter(phone.page).filter({ hasText: 'Damson' }).waitFor()
  // The right chapter alone is not enough, since it has several pages; the words themselves have
  // to be in view.
  await expect.poll(() => isOnScreen(lastWords)).toBe(true)
})

test('notes that two devices write while offline are all kept, also on what the other has merged', async () => {
  const book = await Book.upload(server, 'Two Minds')
  const words = 'Path 0 of Alder'
  await book.addHighlight(getPlace('Alder', words), words, {
    note: 'Old',
  })
  const otherWords = 'Path 1 of Alder'
  await book.addHighlight(getPlace('Alder', otherWords), otherWords)
  const devices = [phone, other]
  await Promise.all(
    devices.map(async (device) => {
      await openAfresh(device, book)
      await getHighlight(device.page, words).waitFor()
      // Both devices have loaded the old highlight before they are cut off, so each edits the same
      // starting point without knowing of the other.
      await device.page.context().setOffline(true)
    }),
  )
  await Promise.all(devices.map((device, index) => writeNote(device, words, `Mind ${index}`)))
  // The other device gives a note to a highlight that the phone merges away in the next step. This
  // note has to end up on the merged one.
  await writeNote(other, otherWords, 'Taken up')
  // Reaches from inside the first highlight to past the end of the second, and thus merges both
  // while the phone is offline.
  await select(phone, '0 of Alder', `${otherWords} ran`)
  await phone.page.getByText('2 highlights merged').waitFor()
  await Promise.all(devices.map((device) => device.page.context().setOffline(false)))

  for (const device of devices) {
    await expectNews(device.page, getHighlights).toHaveLength(1)
    await openNote(device, words)
    // The notes are split at the separator and sorted, because their order depends on which device
    // reaches the server first. 'Old' is not expected, since both devices replaced it.
    await expectNews(device.page, async () =>
      (await device.find(NOTE_FIELD).inputValue()).split('\n\n---\n\n').sort(),
    ).toEqual(['Mind 0', 'Mind 1', 'Taken up'])
  }
})

test('the notebook opens at its top, also after highlights were made above older ones', async () => {
  const book = await Book.upload(server, 'Late Finds')
  // Makes 15 highlights, from path 10 to path 24, all in a chapter behind the one that is
  // highlighted below.
  for (let path = 10; path < 25; path++) {
    const words = `Path ${path} of Damson`
    await book.addHighlight(getPlace('Damson', words), words)
  }
  await openAfresh(phone, book)
  // It waits behind the text.
  await phone.page.getByText('Path 10 of Damson').waitFor({ state: 'attached' })
  await select(phone, 'Path 0 of Alder')
  // Waits until the new entry is in the notebook, which is still covered by the text; 'attached'
  // asks for presence, not visibility.
  await phone.page.getByText('Path 0 of Alder').waitFor({ state: 'attached' })
  await openNotebook(phone)
  await phone.page.getByText('Path 0 of Alder').waitFor()
  // If the notebook had kept its place at the older entries, the new one above them would have
  // pushed this field out of reach.
  expect(await phone.canReach('Document Note')).toBe(true)
})
