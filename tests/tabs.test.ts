/*
 * Checks that of two pages on one address the later one shows a notice until the earlier closes,
 * and that a reloaded page shows none.
 */
import { expect, test } from 'vitest'
import { serveApp } from './app'
import { openBrowser } from './chromium'

const notice = /Ombrel is open in another tab/

test('the app runs in one tab: a second one says so, and takes over when the first closes', async () => {
  const { address } = await serveApp({ library: 'empty' })
  const browser = await openBrowser()
  const first = await browser.newPage()
  const second = await browser.newPage()

  await first.goto(address)
  // An empty page has no notice either, so the count below means something only once the app has
  // drawn.
  await first.waitForFunction(() => document.getElementById('root')!.textContent !== '')
  expect(await first.getByText(notice).count()).toBe(0)

  await second.goto(address)
  await second.getByText(notice).waitFor()
  await first.close()
  // Nothing reloads the second page: it has to drop the notice by itself.
  await second.getByText(notice).waitFor({ state: 'detached' })
})

test('a restarted app does not take itself for another tab', async () => {
  const { address } = await serveApp({ library: 'empty' })
  const page = await (await openBrowser()).newPage()
  await page.goto(address)
  for (let restart = 0; restart < 3; restart++) {
    await page.reload()
    await page.waitForFunction(() => document.getElementById('root')!.textContent !== '')
    expect(await page.getByText(notice).count()).toBe(0)
  }
})
