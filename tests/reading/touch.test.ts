import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'
import { closeDocument } from '../closeDocument'
import { FINGER_RADIUS, Finger, PHONE } from '../finger'
import { findWords, getHighlights, getText, openDocument, type Point, showWords } from './reader'

const TITLE = 'How Maps Learned to Admit What They Don’t Know'

let server: RunningServer
beforeAll(async () => {
  server = await serveApp()
})

async function openOnPhone(title: string): Promise<Page> {
  const page = await (await openBrowser(PHONE)).newPage()
  await signIn(page, server)
  await openDocument(page, title)
  return page
}

const getButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const getNoteField = (page: Page) => page.getByPlaceholder('Add a highlight note...')
const getSelectedText = (page: Page) =>
  getText(page)
    .locator('body')
    .evaluate(() => String(getSelection()))

/** Of the highlight that is active, once it has come to rest. */
async function findHandle(page: Page, edge: 'start' | 'end'): Promise<Point> {
  const handle = getText(page).locator(
    `.qv-highlight--active:not([data-resize-status]) .qv-highlight-resize-handle--${edge} > span`,
  )
  await handle.waitFor()
  const { x, y, width, height } = (await handle.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** A finger stays below the text that it chooses. */
const below = ({ x, y }: Point): Point => ({ x, y: y + 32 + FINGER_RADIUS })

/** A long press takes the first word. The phone's own handles, which take more, can't be reached. */
async function select(page: Page, finger: Finger, words: string): Promise<void> {
  const [first, ...more] = words.split(' ')
  const { start } = await findWords(page, words.slice(1))
  await finger.longPress(start, () => expect.poll(() => getSelectedText(page)).toBe(first))
  await getText(page)
    .locator('body')
    .evaluate((_, count) => {
      for (let word = 0; word < count; word++) {
        getSelection()!.modify('extend', 'forward', 'word')
      }
      // As the phone tells of a handle that was let go.
      const letGo = new PointerEvent('contextmenu', { bubbles: true, pointerType: 'mouse' })
      document.body.dispatchEvent(letGo)
    }, more.length)
}

test('a highlight is made, noted, resized, merged and parted again with a finger', async () => {
  const page = await openOnPhone(TITLE)
  const finger = await Finger.on(page)
  const expectHighlights = (...texts: string[]) =>
    expect.poll(() => getHighlights(page)).toEqual(texts)
  await showWords(page, 'The Mountains of Kong')

  await select(page, finger, 'nearly every good map')
  await expectHighlights('nearly every good map')
  await getButton(page, 'Note').tap()
  await getNoteField(page).fill('Which maps?')
  await page.keyboard.press('Escape')
  await getNoteField(page).waitFor({ state: 'detached' })
  await finger.tap((await findWords(page, 'good map')).start)

  // Neither a trembling tap nor a drag onto a mere blank may cost it its words.
  const end = await findHandle(page, 'end')
  await finger.drag(end, { x: end.x + 3, y: end.y + 2 })
  await finger.down(await findHandle(page, 'end'))
  for (const words of ['for ninety', 'Africa on']) {
    await finger.moveTo(below((await findWords(page, words)).end), 1)
  }
  await finger.up()
  await expectHighlights('nearly every good map for ninety')

  await finger.drag(await findHandle(page, 'start'), below((await findWords(page, 'good')).start))
  const first = 'good map for ninety'
  await expectHighlights(first)

  const second = 'French officer walked'
  await select(page, finger, second)
  await expectHighlights(first, second)
  await finger.drag(
    await findHandle(page, 'start'),
    below((await findWords(page, 'for ninety')).end),
  )
  await finger.drag(
    await findHandle(page, 'start'),
    below((await findWords(page, 'map for')).start),
  )
  await page.getByText('2 highlights merged').waitFor()
  await expect
    .poll(() => getHighlights(page))
    .toEqual([expect.stringMatching(/^good map.*walked$/)])
  await page.getByText('Undo').tap()
  await expect.poll(() => getHighlights(page)).toEqual([first, expect.stringMatching(/^years/)])
  await finger.drag(await findHandle(page, 'start'), below((await findWords(page, second)).start))
  await expectHighlights(first, second)

  await closeDocument(page, page.getByText(TITLE).first())
  await openDocument(page, TITLE)
  await expectHighlights(first, second)

  const other = await openOnPhone(TITLE)
  await expect.poll(() => getHighlights(other)).toEqual([first, second])
  await showWords(other, first)
  await (await Finger.on(other)).tap((await findWords(other, 'map for')).start, 2)
  await expect.poll(() => getNoteField(other).inputValue()).toBe('Which maps?')
})

test('without autohighlighting the button takes what is selected, and scrolling takes nothing', async () => {
  const page = await openOnPhone('Eleven Hours to Lisbon')
  const finger = await Finger.on(page)
  const paragraphs = getText(page).locator('#document-text-content p')
  const [paragraph, next] = [
    (await paragraphs.nth(1).textContent())!,
    (await paragraphs.nth(2).textContent())!,
  ]
  await showWords(page, paragraph.slice(0, 20))
  await finger.tap((await findWords(page, paragraph.slice(3, 20))).start, 2)
  await expect.poll(() => getHighlights(page)).toEqual([paragraph])

  await getButton(page, 'More actions').tap()
  await page.getByRole('switch').tap()
  await getButton(page, 'Done').tap()
  await page.getByText('Toggle autohighlighting').waitFor({ state: 'detached' })

  const words = next.match(/[a-z]{4,}( [a-z]+){3}/)![0]
  await showWords(page, words)
  await select(page, finger, words)
  await finger.drag({ x: 150, y: 600 }, { x: 150, y: 560 })
  expect(await getHighlights(page)).toEqual([paragraph])
  await getButton(page, 'Highlight').tap()
  await expect.poll(() => getHighlights(page)).toEqual([paragraph, words])
})
