import { expect } from 'vitest'
import type { Point } from '../finger'
import type { Phone, Target } from '../openAsPhone'

/** The frame of the PDF view. */
export const getPages = (phone: Phone) => phone.page.frameLocator('[data-testid=pdfPage] iframe')

export const getSheet = (phone: Phone, page: number) =>
  getPages(phone).locator(`.page[data-page-number="${page}"]`)

export const getWords = (phone: Phone, words: string | RegExp) =>
  getPages(phone).locator('.textLayer span:not(.markedContent)').filter({ hasText: words }).first()

/** The reading screen has its buttons once the pages show. */
export async function openPdf(phone: Phone, title: Target): Promise<void> {
  await phone.tap(title)
  await phone.page.getByLabel('Table of contents').waitFor({ state: 'attached' })
  await getPages(phone).locator('.textLayer').first().waitFor()
  await phone.canMove()
}

export async function closePdf(phone: Phone): Promise<void> {
  await phone.back()
  await phone.page.getByTestId('pdfPage').waitFor({ state: 'detached' })
}

/** The one a third down the window. */
export const getShownPage = (phone: Phone): Promise<number> =>
  getPages(phone)
    .locator('body')
    .evaluate(() => {
      const sheet = document.elementFromPoint(innerWidth / 2, innerHeight / 3)?.closest('.page')
      return Number(sheet?.getAttribute('data-page-number'))
    })

/** In the margin, where there is no highlight and no link. */
export async function tapBesideText(phone: Phone): Promise<void> {
  await phone.canMove()
  await phone.finger.tap({ x: 12, y: 420 })
}

export async function tapWord(phone: Phone, word: string): Promise<void> {
  await phone.canMove()
  await phone.finger.tap(await findWord(phone, word))
}

export async function chooseAction(phone: Phone, action: string): Promise<void> {
  await phone.tap('Open the menu')
  await phone.tap('Document actions')
  await phone.tap(action)
}

/** On the screen. */
export async function findWord(phone: Phone, word: string): Promise<Point & { width: number }> {
  // The text is hidden while a page is drawn anew.
  await getWords(phone, word).waitFor()
  const { x, y } = (await phone.page.locator('[data-testid=pdfPage] iframe').boundingBox())!
  const box = await getWords(phone, word).evaluate((span, word) => {
    const range = new Range()
    const start = span.textContent.indexOf(word)
    range.setStart(span.firstChild!, start)
    range.setEnd(span.firstChild!, start + word.length)
    return range.getBoundingClientRect().toJSON() as DOMRect
  }, word)
  return { x: x + box.x + box.width / 2, y: y + box.y + box.height / 2, width: box.width }
}

/** A long press takes the word. The phone's own handles, which take more, can't be reached. */
export async function select(phone: Phone, word: string, upTo?: string): Promise<void> {
  const getSelected = () =>
    getPages(phone)
      .locator('body')
      .evaluate(() => String(getSelection()))
  await phone.canMove()
  const { x, y } = await findWord(phone, word)
  await phone.finger.longPress({ x, y }, () =>
    expect.poll(getSelected, { timeout: 10_000 }).toBe(word),
  )
  if (upTo) {
    await getWords(phone, upTo).evaluate((span, upTo) => {
      getSelection()!.extend(span.firstChild!, span.textContent.indexOf(upTo) + upTo.length)
    }, upTo)
  }
}
