import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'
import {
  Book,
  bringToFront,
  getPlace,
  getPosition,
  getShownChapter,
  goToChapter,
  openNotebook,
  pressInBars,
} from './book'
import { drag, findWords, getHighlights, getText } from './reader'

let server: RunningServer
let page: Page
let otherDevice: Page

async function openLibrary(): Promise<Page> {
  const device = await (await openBrowser()).newPage()
  await device.setViewportSize({ width: 412, height: 860 })
  await signIn(device, server)
  await device.getByText('Library').first().waitFor()
  return device
}

beforeAll(async () => {
  server = await serveApp({ library: 'empty' })
  ;[page, otherDevice] = await Promise.all([openLibrary(), openLibrary()])
})

async function openAfresh(device: Page, { title }: Book): Promise<void> {
  await device.reload()
  await device.getByText(title).first().click()
  await getText(device).locator('.document-root:not(.transparent)').waitFor()
}

async function select(device: Page, words: string, lastWords = words): Promise<void> {
  const [first, last] = [await findWords(device, words), await findWords(device, lastWords)]
  await drag(device, first.start, last.end)
}

const getHighlight = (device: Page, words: string) =>
  getText(device).locator('qv-highlight', { hasText: words })

/** Away from the edges of the screen, where a tap turns the page. */
async function tapHighlight(device: Page, words: string): Promise<void> {
  await getHighlight(device, words).waitFor()
  const { end } = await findWords(device, words)
  await device.mouse.click(end.x, end.y)
}

const getNoteField = (device: Page) => device.getByPlaceholder('Add a highlight note...')

async function openNote(device: Page, words: string): Promise<void> {
  await tapHighlight(device, words)
  await device.getByRole('button', { name: 'Note', exact: true }).click()
}

async function writeNote(device: Page, words: string, text: string): Promise<void> {
  await openNote(device, words)
  await getNoteField(device).fill(text)
  await device.keyboard.press('Escape')
  await getNoteField(device).waitFor({ state: 'detached' })
}

async function dragEndTo(device: Page, words: string): Promise<void> {
  const handle = getText(device).locator(
    '.qv-highlight--active .qv-highlight-resize-handle--end > span',
  )
  const { x, y, width, height } = (await handle.boundingBox())!
  await drag(device, { x: x + width / 2, y: y + height / 2 }, (await findWords(device, words)).end)
}

/** Polls what the device shows after it has asked the server. */
const expectNews = <Result>(device: Page, read: (device: Page) => Promise<Result>) =>
  expect.poll(async () => {
    await bringToFront(device)
    return read(device)
  })

const isOnScreen = async (words: string) => {
  const { x } = (await findWords(page, words)).start
  return x > 0 && x < page.viewportSize()!.width
}

test('highlights come back with their chapters, and a second device sees each change', async () => {
  const book = await Book.upload(server, 'Nine Woods')
  await Promise.all([openAfresh(page, book), openAfresh(otherDevice, book)])
  const expectOnBoth = async (texts: string[]) => {
    await expect.poll(() => getHighlights(page)).toEqual(texts)
    await expectNews(otherDevice, getHighlights).toEqual(texts)
  }

  await select(page, 'The Alder Wood')
  await expectOnBoth(['The Alder Wood'])
  await select(page, 'Path 0 of Alder')
  await tapHighlight(page, 'Path 0 of Alder')
  await dragEndTo(page, 'Path 0 of Alder ran')
  await expectOnBoth(['The Alder Wood', 'Path 0 of Alder ran'])
  await writeNote(page, 'Path 0 of Alder', 'Wet')
  await expectNews(otherDevice, (device) =>
    getText(device).locator('.qv-highlight--has-note').count(),
  ).toBe(1)
  await select(page, 'Evening fell on Alder at last.')
  const inAlder = ['The Alder Wood', 'Path 0 of Alder ran', 'Evening fell on Alder at last.']
  await expectOnBoth(inAlder)

  await goToChapter(page, 'Ivy')
  await select(page, 'Evening fell on Ivy at last.')
  await expect.poll(() => getHighlights(page)).toEqual(['Evening fell on Ivy at last.'])

  // Its chapter is not in the page.
  await openNotebook(page)
  await page.getByLabel('Highlight actions').nth(1).click()
  await page.getByText('Delete highlight').click()
  await page.getByText('Undo').click()
  await page.getByText('Wet', { exact: true }).click()
  await getShownChapter(page).filter({ hasText: 'Alder' }).waitFor()
  await expectOnBoth(inAlder)

  await openAfresh(otherDevice, book)
  await otherDevice.context().setOffline(true)
  await goToChapter(otherDevice, 'Ivy')
  await expect.poll(() => getHighlights(otherDevice)).toEqual(['Evening fell on Ivy at last.'])
  await otherDevice.context().setOffline(false)
})

test('a highlight across chapters is shown, merged and resized whole from each of them', async () => {
  const book = await Book.upload(server, 'Crossings')
  const tag = (name: string) => ({ [name]: { name, created: Date.now(), type: 'manual' as const } })
  // Offsets count only the chapters that were loaded, so they say nothing of the order.
  await book.addHighlight(getPlace('Gorse', 'Morning came to Gorse'), 'Morning came to Gorse', {
    note: 'Later',
    offset: 30,
    tags: tag('later'),
  })
  await book.addHighlight(
    [getPosition('Elm', 'on Elm'), getPosition('Gorse', ' Wood')],
    'on Elm at last.\n\nThe Fir Wood\nOnly Fir stands here.\n\nThe Gorse',
    { note: 'Earlier', offset: 2000, tags: tag('earlier') },
  )
  const separate = await book.readHighlights()
  expect(await book.export('{% for h in highlights %}{{h.note}} {% endfor %}')).toBe(
    'Earlier Later ',
  )
  await openAfresh(page, book)

  await goToChapter(page, 'Elm')
  await getHighlight(page, 'on Elm at last.').waitFor()
  await goToChapter(page, 'Gorse')
  await select(page, 'Gorse Wood', 'Morning came to Gorse over')
  const whole = 'on Elm at last. The Fir Wood Only Fir stands here. The Gorse Wood Morning came to'
  const merged = { notes: ['Earlier\n\n---\n\nLater'], tags: ['earlier', 'later'] }
  await expect
    .poll(() => book.readHighlights())
    .toEqual([
      { ...merged, text: `${whole} Gorse over`, html: expect.not.stringContaining('<div') },
    ])

  await page.getByText('Undo').click()
  await expect.poll(() => book.readHighlights()).toEqual(separate)
  await expect.poll(() => getHighlights(page)).toHaveLength(2)

  await tapHighlight(page, 'The Gorse')
  await dragEndTo(page, 'Morning came to Gorse over the')
  await expect
    .poll(() => book.readHighlights())
    .toMatchObject([{ ...merged, text: `${whole} Gorse over the` }])
})

test('the notebook and finding lead to the right page of a chapter that is not loaded', async () => {
  const book = await Book.upload(server, 'Far Places')
  // A selection that is dragged past the last line ends before the first letter of the next.
  const lastWords = 'Evening fell on Damson at last.'
  await book.addHighlight([getPosition('Damson', lastWords), getPosition('Elm', 'The')], lastWords)
  await openAfresh(page, book)

  await pressInBars(page, 'Document actions')
  await page.getByText('Find in document').click()
  await page.getByPlaceholder('Find on page...').fill('evening')
  await page.keyboard.press('Enter')
  const counter = page.getByRole('status').filter({ hasText: ' of ' })
  await expect.poll(() => counter.innerText()).toBe('1 of 3+')
  // Each step back finds matches before the one that is shown.
  for (const [count, tree] of [
    ['4 of 4+', 'Ivy'],
    ['4 of 5+', 'Hazel'],
  ]) {
    await page.getByLabel('Previous').click()
    await expect.poll(() => counter.innerText()).toBe(count)
    await expect.poll(() => getShownChapter(page).innerText()).toContain(tree)
  }
  await page.getByText('Done').click()

  await openNotebook(page)
  await page.getByText(lastWords).click()
  await getShownChapter(page).filter({ hasText: 'Damson' }).waitFor()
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
  const devices = [page, otherDevice]
  await Promise.all(
    devices.map(async (device) => {
      await openAfresh(device, book)
      await getHighlight(device, words).waitFor()
      await device.context().setOffline(true)
    }),
  )
  await Promise.all(devices.map((device, index) => writeNote(device, words, `Mind ${index}`)))
  await writeNote(otherDevice, otherWords, 'Taken up')
  await select(page, '0 of Alder', `${otherWords} ran`)
  await page.getByText('2 highlights merged').waitFor()
  await Promise.all(devices.map((device) => device.context().setOffline(false)))

  for (const device of devices) {
    await expectNews(device, getHighlights).toHaveLength(1)
    await openNote(device, words)
    await expectNews(device, async () =>
      (await getNoteField(device).inputValue()).split('\n\n---\n\n').sort(),
    ).toEqual(['Mind 0', 'Mind 1', 'Taken up'])
  }
})
