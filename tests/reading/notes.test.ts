import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'

const TITLE = 'A Queue Is a Promise'
const getText = (page: Page) => page.frameLocator('[data-testid=readingPage] iframe')

async function openNote(page: Page): Promise<void> {
  await page.getByText(TITLE).first().click()
  await getText(page).locator('qv-highlight').first().click()
  await page.getByRole('button', { name: 'Note', exact: true }).click()
}

const getNoteField = (page: Page) => page.getByPlaceholder('Add a highlight note...')

async function openLibrary(server: RunningServer): Promise<Page> {
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)
  return page
}

test('a note outlives its sheet, an undone deletion and the way to another device', async () => {
  const server = await serveApp()
  const page = await openLibrary(server)
  await openNote(page)
  await getNoteField(page).fill('Ask Mikael about this')
  // Leaves the sheet without a word about saving.
  await page.keyboard.press('Escape')
  await getNoteField(page).waitFor({ state: 'detached' })

  await getText(page).locator('qv-highlight').first().click()
  await page.getByRole('button', { name: 'Delete highlight' }).click()
  await getText(page).locator('qv-highlight').first().waitFor({ state: 'detached' })
  await page.getByText('Undo').click()
  await getText(page).locator('qv-highlight').first().waitFor()

  const otherPage = await openLibrary(server)
  await openNote(otherPage)
  await expect.poll(() => getNoteField(otherPage).inputValue()).toBe('Ask Mikael about this')
})
