import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './storagePage'

const PIECE = 10_000_000

/** Takes a piece whenever it is told to, and never answers. */
async function startSlowStorage() {
  let taken = 0
  let goOn = () => {}
  const server = createServer(async (request, response) => {
    for (const what of ['Origin', 'Methods', 'Headers']) {
      response.setHeader(`Access-Control-Allow-${what}`, '*')
    }
    if (request.method === 'OPTIONS') {
      response.end()
      return
    }
    let limit = 0
    for await (const bytes of request) {
      taken += bytes.length
      if (taken > limit) {
        await new Promise<void>((resolve) => (goOn = resolve))
        limit += PIECE
      }
    }
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => {
    server.close()
    server.closeAllConnections()
  })
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    getTaken: () => taken,
    goOn: () => goOn(),
  }
}

test('an upload may take long, but ends when the other side falls silent', async () => {
  const served = await servePage('platform/storagePage.ts')
  onTestFinished(() => served.close())
  const storage = await startSlowStorage()
  const page = await (await openBrowser()).newPage()
  await page.clock.install()
  await page.goto(served.address)

  let outcome = 'under way'
  const upload = page.evaluate(
    async ([address, size]) => {
      const file = URL.createObjectURL(new Blob([new Uint8Array(size)]))
      return window.device.putFile(file, address, 'application/pdf').then(
        () => 'answered',
        () => 'given up',
      )
    },
    [storage.address, 5 * PIECE] as const,
  )
  void upload.then((result) => (outcome = result))
  for (let piece = 0; piece < 5; piece++) {
    await expect.poll(storage.getTaken).toBeGreaterThan(piece * PIECE)
    await page.clock.fastForward(25_000)
    storage.goOn()
  }
  await expect.poll(storage.getTaken).toBe(5 * PIECE)
  expect(outcome).toBe('under way')
  await page.clock.fastForward(60_000)
  await expect.poll(() => outcome).toBe('given up')
})
