import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { afterAll } from 'vitest'
import { type RunningServer, type ServerOptions, startServer } from '../server/startServer'

const appFolder =
  process.env['APP_FOLDER'] ?? fileURLToPath(new URL('../dist/web', import.meta.url))
const started: { server: RunningServer; dataFolder: string }[] = []

afterAll(async () => {
  for (const { server, dataFolder } of started.splice(0)) {
    await server.close()
    await rm(dataFolder, { recursive: true, force: true })
  }
})

/** The built app and a server of its own, on any free port; closed after the tests of the file. */
export async function serveApp(options: Partial<ServerOptions> = {}): Promise<RunningServer> {
  const dataFolder = await mkdtemp(join(tmpdir(), 'ombrel-server-'))
  const server = await startServer({ dataFolder, port: 0, appFolder, ...options })
  started.push({ server, dataFolder })
  return server
}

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
