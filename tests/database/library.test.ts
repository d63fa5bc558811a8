/*
 * Tests the database in a real browser through `window.library`, which the served page sets once
 * it is ready. One test measures a large library by the rows it redraws, the other kills the page
 * in the middle of writing and checks what the next page finds. They share the server, but each
 * opens its own browser.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './libraryPage'

let served: Awaited<ReturnType<typeof servePage>>

beforeAll(async () => {
  served = await servePage('database/libraryPage.tsx')
})
afterAll(() => served.close())

async function openLibrary(browser: BrowserContext): Promise<Page> {
  const page = await browser.newPage()
  await page.goto(served.address)
  await page.waitForFunction(() => window.library)
  return page
}

test.concurrent('a library of 20,000 documents is stored, listed, counted, and redraws only what changes', async () => {
  const page = await openLibrary(await openBrowser())
  await page.evaluate(() => window.library.addDocuments(0, 20_000))
  const more = page.getByRole('button')
  await more.getByText('20 of 5000').waitFor()
  for (let pages = 2; pages <= 10; pages++) {
    await more.click()
    await more.getByText(`${pages * 20} of 5000`).waitFor()
  }

  const drawnBefore = await page.evaluate(() => window.library.drawnRows)
  await page.evaluate(() => window.library.saveReadingPosition('document-19900', 0.5))
  await page.getByTestId('document-19900').getByText('Read: 0.5').waitFor()
  expect(await page.evaluate(() => window.library.drawnRows)).toBe(drawnBefore + 1)

  await page.reload()
  await more.getByText('20 of 5000').waitFor()
})

test.concurrent('an app that dies while it writes finds its library whole', async () => {
  const browser = await openBrowser()
  // Each run checks what the runs before it left, so this becomes positive only after a write has
  // survived a crash.
  let storedCount = 0
  // A busy machine may not get to write anything in the first, short ones.
  for (let run = 0; run < 4 || storedCount === 0; run++) {
    const page = await openLibrary(browser)
    const { count, changedCount, integrity } = await page.evaluate(() => window.library.check())
    expect(integrity).toEqual([{ integrity_check: 'ok' }])
    // Documents are added and changed 250 at a time, so any remainder would be a write that was
    // stored in part.
    expect([count % 250, changedCount % 250]).toEqual([0, 0])
    storedCount = count
    // `void` drops the promise, which would otherwise keep `evaluate` waiting for a loop without
    // end.
    await page.evaluate(() => void window.library.writeForEver())
    await page.waitForTimeout(150 + run * 131)
    await page.goto('chrome://crash').catch(() => {})
    await page.close()
  }
})
