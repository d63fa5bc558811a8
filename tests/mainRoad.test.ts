import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp } from './app'
import { openBrowser } from './chromium'
import { closeDocument } from './closeDocument'
import { enterAccount } from './signIn'

/** Reads what the app left in the browser's private folders. */
const findInStorage = (page: Page, texts: string[]) =>
  page.evaluate(async (texts) => {
    const found = new Set<string>()
    // A database that is written at this moment can't be read: a moment later it can.
    const readText = async (entry: FileSystemFileHandle): Promise<string> => {
      try {
        return await (await entry.getFile()).text()
      } catch (error) {
        if ((error as Error).name !== 'NotReadableError') throw error
        await new Promise((resolve) => setTimeout(resolve, 50))
        return readText(entry)
      }
    }
    const read = async (folder: FileSystemDirectoryHandle): Promise<void> => {
      for await (const entry of folder.values()) {
        if (entry instanceof FileSystemDirectoryHandle) {
          await read(entry)
        } else {
          const content = await readText(entry)
          for (const text of texts.filter((text) => content.includes(text))) found.add(text)
        }
      }
    }
    await read(await navigator.storage.getDirectory())
    return [...found]
  }, texts)

const title = 'A Queue Is a Promise'

test('sign in, read, go back, sign out: the next person finds only their own', async () => {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(String(error)))
  await page.goto(server.address)

  await enterAccount(page, server.account)
  await page.getByText(title).first().click()
  await page
    .frameLocator('[data-testid=readingPage] iframe')
    .getByRole('heading', { name: title })
    .waitFor()
  await closeDocument(page, page.getByText(title).first())

  // A restart finds the session and the library.
  await page.reload()
  await page.getByText(title).first().waitFor()

  await page.getByRole('tab', { name: 'Account' }).click()
  const traces = [title, server.account.email]
  expect(await findInStorage(page, traces)).toEqual(traces)
  await page.getByText(server.account.email).click()
  await page.getByText('Logout').click()
  await page.getByText('Sign in', { exact: true }).waitFor()
  expect(await findInStorage(page, traces)).toEqual([])
  await enterAccount(page, { ...server.account, email: 'new@ombrel.example' })
  await page.getByText('Import your existing content').waitFor()
  for (const next of ['Skip', 'Skip', 'Start reading']) {
    await page.getByText(next).click()
  }
  await page.getByText('Getting Started with Ombrel').first().waitFor()
  // The page to start on is a setting of the account.
  await page.getByRole('tab', { name: 'Library', selected: true }).waitFor()
  expect(await page.getByText(title).count()).toBe(0)
  expect(errors).toEqual([])
})
