import type { Page } from 'playwright-core'
import type { RunningServer } from '../server/startServer'

/** From the first screen to the library. */
export async function signIn(page: Page, { address, account }: RunningServer): Promise<void> {
  await page.goto(address)
  await page.getByText('Sign in', { exact: true }).click()
  await page.getByText('Sign in with your email address').click()
  const form = page.frameLocator('iframe[src*="auth"], iframe[src*="login"]')
  await form.locator('input').first().fill(account.email)
  await form.locator('input[type=password]').fill(account.password)
  await form.locator('button').first().click()
}
