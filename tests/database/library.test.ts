import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './libraryPage'

let served: Awaited<ReturnType<typeof servePage>>
let browser: BrowserContext

beforeAll(async () => {
  served = await servePage('database/libraryPage.tsx')
})
afterAll(() => served.close())
beforeEach(async () => {
  browser = await openBrowser()
})

async function openLibrary(): Promise<Page> {
  const page = await browser.newPage()
  await page.goto(served.address)
  await page.waitForFunction(() => window.library)
  return page
}

test('a library of 20,000 documents is stored, listed, counted, and redraws only what changes', async () => {
  const page = await openLibrary()
  await page.evaluate(() => window.library.addDocuments(0, 20_000))
  const more = page.getByRole('button')
  await more.getByText('20 of 5000').waitFor()
  for (let pages = 2; pages <= 10; pages++) {
    await more.click()
    await more.getByText(`${pages * 20} of 5000`).waitFor()
  }

  const drawnBefore = await page.evaluate(() => window.library.drawnRows)
  await page.evaluate(() => window.library.saveReadingPosition('document-19900', 0.5))
  await page.locator('#document-19900').getByText('0.5').waitFor()
  expect(await page.evaluate(() => window.library.drawnRows)).toBe(drawnBefore + 1)

  await page.reload()
  await more.getByText('20 of 5000').waitFor()
})

test('an app that dies while it writes finds its library whole', async () => {
  for (let run = 0; run < 4; run++) {
    const page = await openLibrary()
    const { count, changedCount, integrity } = await page.evaluate(() => window.library.check())
    expect(integrity).toEqual([{ integrity_check: 'ok' }])
    expect([count % 250, changedCount % 250]).toEqual([0, 0])
    await page.evaluate(() => void window.library.writeForEver())
    await page.waitForTimeout(150 + run * 131)
    await page.goto('chrome://crash').catch(() => {})
    await page.close()
  }
})
