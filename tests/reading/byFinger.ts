import { expect } from 'vitest'
import { FINGER_RADIUS, type Point } from '../finger'
import type { Phone, Target } from '../openAsPhone'
import { findWords, getText, showWords } from './reader'

/** Until its text has been drawn and takes touches. */
export async function openText(phone: Phone, title: Target): Promise<void> {
  await phone.tap(title)
  await getText(phone.page).locator('.document-root:not(.transparent)').waitFor()
  await phone.canMove()
}

/** One press of Back, whenever it comes. */
export async function closeText(phone: Phone): Promise<void> {
  await phone.back()
  await getText(phone.page).locator('.document-root.transparent').waitFor({ state: 'attached' })
}

/** Between the player's first button, close above the strip, and a book's progress in its middle. */
export async function openMenu(phone: Phone): Promise<void> {
  await phone.finger.tap({ ...(await phone.reach('Open the menu')), x: 70 })
}

/** A button of the reading screen's bars, which are called first where they are hidden. */
export async function pressInBars(phone: Phone, label: string): Promise<void> {
  await phone.reach(phone.find('Open the menu').or(phone.find(label)))
  if (!(await phone.canReach(label))) await openMenu(phone)
  await phone.tap(label)
}

/** For words that the text has once. */
export async function lookUp(phone: Phone, words: string): Promise<void> {
  await pressInBars(phone, 'Document actions')
  await phone.tap('Find in document')
  await phone.page.getByPlaceholder('Find on page...').fill(words)
  await phone.page.keyboard.press('Enter')
  await phone.sees('1 of 1')
  await phone.tap('Done')
}

/** A long press takes the first word. The phone's own handles, which take more, can't be reached. */
export async function select(phone: Phone, words: string, lastWords = words): Promise<void> {
  const { page, finger } = phone
  const body = getText(page).locator('body')
  await phone.canMove()
  await showWords(page, words)
  const { start } = await findWords(page, words)
  const { end } = await findWords(page, lastWords)
  const corner = (await page.locator('[data-testid=readingPage] iframe').boundingBox())!
  await finger.longPress(start, () =>
    expect.poll(() => body.evaluate(() => String(getSelection()))).toBe(words.split(' ')[0]),
  )
  await body.evaluate(
    (_, { x, y }) => {
      const { startContainer, startOffset } = document.caretRangeFromPoint(x, y)!
      getSelection()!.extend(startContainer, startOffset)
      // As the phone tells of a handle that was let go.
      const letGo = new PointerEvent('contextmenu', { bubbles: true, pointerType: 'mouse' })
      document.body.dispatchEvent(letGo)
    },
    { x: end.x - corner.x, y: end.y - corner.y },
  )
}

/** Of the highlight that is active, once it has come to rest. */
export async function findHandle({ page }: Phone, edge: 'start' | 'end'): Promise<Point> {
  const handle = getText(page).locator(
    `.qv-highlight--active:not([data-resize-status]) .qv-highlight-resize-handle--${edge} > span`,
  )
  await handle.waitFor()
  const { x, y, width, height } = (await handle.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** A finger stays below the text that it chooses. */
export const below = ({ x, y }: Point): Point => ({ x, y: y + 32 + FINGER_RADIUS })
