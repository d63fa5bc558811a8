import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'

const TITLE = 'How Maps Learned to Admit What They Don’t Know'

/** Longer than a reader has to rest at a place before it is saved. */
const REST_MS = 2500

const getText = (page: Page) => page.frameLocator('[data-testid=readingPage] iframe')

async function openDocument(page: Page): Promise<void> {
  await page.getByText(TITLE).first().click()
  await getText(page)
    .locator('.document-root:not(.transparent) #document-text-content p')
    .first()
    .waitFor()
}

async function closeDocument(page: Page): Promise<void> {
  await page.keyboard.press('Escape')
  await getText(page).locator('.document-root.transparent').waitFor({ state: 'attached' })
}

/** The words a little below the bar, and how far down the screen their line stands. */
const getLineOnScreen = (page: Page) =>
  getText(page)
    .locator('body')
    .evaluate(() => {
      const range = document.caretRangeFromPoint(120, 250)!
      const text = range.startContainer.textContent!.slice(range.startOffset)
      return { text, top: Math.round(range.getBoundingClientRect().top) }
    })

test('a document opens again at the line where it was left, also after a reload and offline', async () => {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)
  await openDocument(page)

  await page.mouse.move(200, 400)
  for (let turn = 0; turn < 10; turn++) {
    await page.mouse.wheel(0, 150)
    await page.waitForTimeout(50)
  }
  await page.waitForTimeout(REST_MS)
  const left = await getLineOnScreen(page)
  expect(left.text).not.toBe('')

  await closeDocument(page)
  await openDocument(page)
  await expect.poll(() => getLineOnScreen(page)).toEqual(left)

  await page.reload()
  await openDocument(page)
  await expect.poll(() => getLineOnScreen(page)).toEqual(left)

  await closeDocument(page)
  await page.context().setOffline(true)
  await openDocument(page)
  await expect.poll(() => getLineOnScreen(page)).toEqual(left)
}, 120_000)
