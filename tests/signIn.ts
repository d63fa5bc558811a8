import type { Page } from 'playwright-core'
import type { RunningServer } from '../server/startServer'

/** From the first screen to the library. */
export async function signIn(page: Page, { address, account }: RunningServer): Promise<void> {
  await page.goto(address)
  await enterAccount(page, account)
}

/** On the sign-in screen, through the server's own page. */
export async function enterAccount(
  page: Page,
  { email, password }: RunningServer['account'],
): Promise<void> {
  await page.getByText('Sign in', { exact: true }).click()
  await page.getByText('Sign in with your email address').click()
  const form = page.frameLocator('iframe[src*="auth"], iframe[src*="login"]')
  await form.locator('input').first().fill(email)
  await form.locator('input[type=password]').fill(password)
  await form.locator('button').first().click()
}
