import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'

async function openLibrary() {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)
  await page.getByRole('tab', { name: 'Library' }).click()
  await page.getByText('A Queue Is a Promise').filter({ visible: true }).waitFor()
  return { page, server }
}

const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last()

test('saves a link, and deletes what stands above a document', async () => {
  const { page, server } = await openLibrary()
  await button(page, 'Add document').click()
  const link = page.getByPlaceholder('Add link')
  await link.fill('nonsense')
  await button(page, 'Add').click()
  await page.getByText('Please, enter a valid URL').waitFor()
  await link.fill(`${server.address}/samples/articles/on-keeping-a-commonplace-book`)
  await button(page, 'Add').click()
  const saved = page.getByRole('article', { name: 'On Keeping a Commonplace Book' })
  await saved.waitFor()

  const maps = page.getByRole('article', { name: 'How Maps Learned' })
  await maps.getByRole('button').last().click()
  const row = button(page, 'Bulk actions')
  await row.focus()
  await row.press('Enter')
  const deleteAbove = button(page, 'Delete above documents')
  await deleteAbove.focus()
  await deleteAbove.press('Enter')
  await button(page, 'OK').click()
  await page.getByText('2 Documents deleted').waitFor()
  await saved.waitFor({ state: 'detached' })
  expect(await maps.isVisible()).toBe(true)
})

test('a query becomes a view with tabs of its own, and goes again', async () => {
  const { page } = await openLibrary()
  await page.getByRole('tab', { name: 'Search' }).click()
  await button(page, 'Filter by query').click()
  const query = page.getByPlaceholder('tag:favorite')
  await query.fill('kind:article')
  await button(page, 'Show').click()
  await page.getByText('Key kind not supported').waitFor()
  await button(page, 'Ok').click()
  await query.fill('category:article')
  await button(page, 'Show').click()
  await page.getByText('Unsaved view').waitFor()

  await button(page, 'Save').click()
  await page.getByPlaceholder('Short reads').fill('All articles')
  await button(page, 'Save').click()
  await page.getByText('All articles').filter({ visible: true }).first().waitFor()
  await button(page, 'View actions').click()
  await button(page, 'Split view').click()
  await page.getByRole('radio', { name: 'Location' }).click()
  await page.getByRole('tab', { name: 'Archive' }).filter({ visible: true }).waitFor()

  await button(page, 'View actions').click()
  await button(page, 'Delete filtered view').click()
  await button(page, 'OK').click()
  await page.getByText('Filtered view removed').waitFor()
  await page.getByText('Recent searches will').waitFor()
  await expect.poll(() => page.getByText('All articles').count()).toBe(0)
})
