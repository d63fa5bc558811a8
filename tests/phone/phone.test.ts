import { execFile } from 'node:child_process'
import { createRequire } from 'node:module'
import { devNull } from 'node:os'
import { promisify } from 'node:util'
import { expect, test, vi } from 'vitest'
import { serveApp } from '../app'
import { type App, bundlePath, startApp } from './phone'

// Whole parts of `npm test` run beside this one.
vi.setConfig({ testTimeout: 120_000, expect: { poll: { timeout: 60_000 } } })

const title = 'A Queue Is a Promise'

/** With the errors, so that a wait in vain tells why. */
const getOutput = ({ screen, errors }: App) => [...errors, ...screen.texts()]

test('with a session, the app downloads the library, shows the inbox and opens a document', async () => {
  const server = await serveApp({ appFolder: undefined })
  const sessionId = server.controls.signIn(server.account.email)
  const app = await startApp({
    serverAddress: server.address,
    secrets: new Map([['sessionid', sessionId]]),
  })
  await expect.poll(() => getOutput(app)).toEqual(expect.arrayContaining(['Inbox', title]))

  app.screen.tap(title)
  const page = await app.screen.webPage()
  await page.getByRole('heading', { name: title }).waitFor()
  await page.getByText('A queue makes four promises').waitFor()
  expect(app.errors).toEqual([])
})

test('signed out, the app shows the sign-in screen', async () => {
  const server = await serveApp({ appFolder: undefined })
  const app = await startApp({ serverAddress: server.address, secrets: new Map() })
  await expect.poll(() => getOutput(app)).toContain('Sign in')
  expect(app.errors).toEqual([])
})

test("the phone's engine can read the whole app", async () => {
  const compilers: Partial<Record<NodeJS.Platform, string>> = {
    linux: 'linux64-bin/hermesc',
    darwin: 'osx-bin/hermesc',
    win32: 'win64-bin/hermesc.exe',
  }
  const compiler = createRequire(import.meta.url).resolve(
    `hermes-compiler/hermesc/${compilers[process.platform]}`,
  )
  await promisify(execFile)(compiler, ['-O0', '-w', '-emit-binary', '-out', devNull, bundlePath])
})
