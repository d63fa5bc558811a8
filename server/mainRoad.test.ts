import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningServer, startServer } from './startServer'

let server: RunningServer
const folder = mkdtempSync(join(tmpdir(), 'ombrel-'))
beforeAll(async () => {
  server = await startServer({ port: 0, dataFolder: folder })
})
afterAll(async () => {
  await server.close()
  rmSync(folder, { recursive: true })
})

test('x', async () => {
  const form = new URLSearchParams(server.account as never)
  const login = await fetch(
    `${server.address}/accounts/login?hideAmazon=true&mobile=true&next=/auth_is_done%3Fombrel=1`,
    { method: 'POST', body: form, redirect: 'manual', headers: { origin: server.address } },
  )
  console.log(login.status, login.headers.get('location'), login.headers.get('set-cookie'))
  const done = await fetch(login.headers.get('location')!, {
    headers: { cookie: login.headers.get('set-cookie')!.split(';')[0]! },
  })
  const text = await done.text()
  const id = text.match(/sessionid=(\w+)/)![1]!
  const headers = { mobilesession: id }
  const state = await (
    await fetch(`${server.address}/ombrel/api/state/?schemaVersion=10`, { headers })
  ).json()
  console.log(Object.keys(state), Object.keys(state.documents).length)
  expect(state.meta.time_of_last_fetch).toBeGreaterThan(0)
})
