import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp } from './app'
import { openAsPhone } from './openAsPhone'
import { openText } from './reading/byFinger'
import { getText } from './reading/reader'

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
  const phone = await openAsPhone(server)
  const { page } = phone
  await openText(phone, title)
  await phone.sees(getText(page).getByRole('heading', { name: title }))
  await phone.back()
  await phone.sees('Library actions')

  // A restart finds the session and the library.
  await page.reload()
  await phone.sees(title)

  await phone.tap('Account')
  const traces = [title, server.account.email]
  expect(await findInStorage(page, traces)).toEqual(traces)
  await phone.tap(server.account.email)
  await phone.tap('Logout')
  await phone.glimpses('Sign in')
  expect(await findInStorage(page, traces)).toEqual([])
  await phone.signIn({ ...server.account, email: 'new@ombrel.example' })
  await phone.sees('Import your existing content')
  await phone.tap('Skip')
  await phone.sees('Save to Ombrel from your desktop')
  await phone.tap('Skip')
  await phone.tap('Start reading')
  await phone.sees('Getting Started with Ombrel')
  // The page to start on is a setting of the account.
  await phone.sees(page.getByRole('tab', { name: 'Library', selected: true }))
  expect(await page.getByText(title).count()).toBe(0)

  // Without tags there is nothing to look through.
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  await phone.sees('Sort tags')
  await phone.seesNo('Find tag')
  expect(phone.errors).toEqual([])
})
