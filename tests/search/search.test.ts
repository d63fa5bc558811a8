import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'
import { closeDocument } from '../closeDocument'

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()

test('finds a word of a text offline, and remembers the search once a result was opened', async () => {
  const server = await serveApp()
  const context = await openBrowser()
  const page = await context.newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)
  await page.getByText('A Queue Is a Promise').waitFor()
  await openTab(page, 'Search')
  const field = page.getByPlaceholder('Search your Library')

  // The texts follow a while after the library.
  const isFound = async (text: string) => {
    await field.fill('')
    await field.fill(text)
    const line = page.getByText(`Results for "${text}"`)
    return line.waitFor({ timeout: 2000 }).then(
      () => true,
      () => false,
    )
  }
  await expect.poll(() => isFound('fjord microphone'), { timeout: 60_000 }).toBe(true)

  await context.setOffline(true)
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
