import type { Page } from 'playwright-core'
import { beforeAll, expect, test, vi } from 'vitest'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'
import { closeDocument } from '../closeDocument'

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()
const searchField = (page: Page) => page.getByPlaceholder('Search your Library')

async function isFound(page: Page, text: string): Promise<boolean> {
  await searchField(page).fill('')
  await searchField(page).fill(text)
  const line = page.getByText(`Results for "${text}"`)
  return line.waitFor({ timeout: 2000 }).then(
    () => true,
    () => false,
  )
}

let page: Page

beforeAll(async () => {
  const server = await serveApp()
  page = await (await openBrowser({ viewport: { width: 412, height: 860 } })).newPage()
  await signIn(page, server)
  await page.getByText('A Queue Is a Promise').waitFor()
  await openTab(page, 'Search')
  // The texts follow a while after the library.
  await vi.waitUntil(() => isFound(page, 'fjord microphone'), 60_000)
})

test('finds a word of a text offline, and remembers the search once a result was opened', async () => {
  const field = searchField(page)
  await page.context().setOffline(true)
  await field.fill('frying bacon')
  await page.getByText('1 Results for "frying bacon"').waitFor()
  await field.fill('melting closely')
  await page.getByText('1 Results for "melting closely"').waitFor()
  const match = page.getByText('melting closely', { exact: true })
  expect(await match.evaluate((element) => getComputedStyle(element).fontWeight)).toBe('700')
  await field.fill('xylophone')
  await page.getByText('No results found').waitFor()

  await field.fill('melting')
  await page.getByText('What a Glacier Sounds Like').filter({ visible: true }).click()
  const text = page.frameLocator('[data-testid=readingPage] iframe')
  await text.getByText('Lower a microphone').waitFor()
  await closeDocument(page, field)
  await field.fill('')
  await page.getByText('Recent searches').waitFor()
  await page.getByText('melting', { exact: true }).click()
  await page.getByText('Results for "melting"').waitFor()
}, 120_000)

test('results begin at the top, and show their matches as the text has them', async () => {
  await expect.poll(() => isFound(page, 'promise void')).toBe(true)
  await page.getByText('<').first().waitFor()
  expect(await page.getByText('&lt;').count()).toBe(0)

  // In the sample library this word stands late in the snippets of rows with long titles.
  await expect.poll(() => isFound(page, 'people')).toBe(true)
  const matches = page.getByText(/^people$/i)
  await matches.nth(2).waitFor()
  const cutOff = await matches.evaluateAll((elements) =>
    elements
      .filter((it) => it.parentElement!.querySelector('[style*=background]') === it)
      .filter(
        (it) =>
          it.getBoundingClientRect().top > it.parentElement!.getBoundingClientRect().bottom - 5,
      )
      .map((it) => it.parentElement!.textContent),
  )
  expect(cutOff).toEqual([])

  const readOffset = () =>
    page.evaluate(() =>
      Math.max(...[...document.querySelectorAll('div')].map((it) => it.scrollTop)),
    )
  await expect.poll(() => isFound(page, 'the')).toBe(true)
  await page.mouse.move(200, 500)
  await expect.poll(() => page.mouse.wheel(0, 600).then(readOffset)).toBeGreaterThan(1800)
  await searchField(page).fill('water')
  await page.getByText('Results for "water"').waitFor()
  await expect.poll(readOffset).toBe(0)
})
