import { expect, test } from 'vitest'
import { serveApp } from '../app'
import { startApp } from './phone'

test('with a session, the library is downloaded and a document opens', async () => {
  const server = await serveApp({ appFolder: undefined })
  const sessionId = server.controls.signIn(server.account.email)
  const { screen, errors } = await startApp({
    serverAddress: server.address,
    secrets: new Map([['sessionid', sessionId]]),
  })
  try {
    await expect.poll(() => screen.texts()).toContain('A Queue Is a Promise')
  } catch (e) { throw e } finally {
    console.log(screen.texts().length, errors)
  }
  screen.tap('A Queue Is a Promise')
  await new Promise((r) => setTimeout(r, 3000))
  console.log(JSON.stringify(screen.texts().slice(-30)), errors, screen.pages().map((p) => [p.length, p.indexOf('forty lines of code'), p.slice(0, 200), p.slice(-200)]))
  expect(errors).toEqual([])
})
