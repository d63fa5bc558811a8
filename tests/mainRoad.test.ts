import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp } from './app'
import { openBrowser } from './chromium'

async function signIn(page: Page, email: string) {
  await page.getByText('Sign in', { exact: true }).click()
  await page.getByText('Sign in with your email address').click()
  const form = page.frameLocator('iframe')
  await form.getByLabel('E-mail').fill(email)
  await form.getByLabel('Password').fill('reading-corner')
  await form.getByRole('button', { name: 'Sign in' }).click()
}

const title = 'A Queue Is a Promise'

test('sign in, read, go back, sign out: the next person finds only their own', async () => {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(String(error)))
  await page.goto(server.address)

  await signIn(page, server.account.email)
  await page.getByText(title).first().click()
  await page.frameLocator('iframe').getByRole('heading', { name: title }).waitFor()
  await page.keyboard.press('Escape')
  await page.getByText(title).first().click({ trial: true })

  // A restart finds the session and the library.
  await page.reload()
  await page.getByText(title).first().waitFor()

  await page.getByRole('tab', { name: 'Account' }).click()
  await page.getByText('Logout').click()
  await signIn(page, 'new@ombrel.example')
  await page.getByText('Import your existing content').waitFor()
  for (const next of ['Skip', 'Skip', 'Start reading']) {
    await page.getByText(next).click()
  }
  await page.getByText('Getting Started with Ombrel').first().waitFor()
  expect(await page.getByText(title).count()).toBe(0)
  expect(errors).toEqual([])
})
