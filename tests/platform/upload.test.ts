/*
 * Checks `putFile` against small HTTP servers that stand in for the storage which receives
 * uploads. One server takes bytes only when the test lets it and leaves the request unanswered,
 * while the page's clock is moved by hand, so long waits pass at once. The other answers with a
 * web page, which the caller must be able to recognize.
 */
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './storagePage'

const PIECE = 10_000_000

async function startStorage(answer: RequestListener) {
  // The page has another origin than this server, so each answer carries the CORS headers and
  // preflight requests are dealt with here. `answer` sees just the actual uploads.
  const server = createServer((request, response) => {
    for (const what of ['Origin', 'Methods', 'Headers']) {
      response.setHeader(`Access-Control-Allow-${what}`, '*')
    }
    if (request.method === 'OPTIONS') {
      response.end()
    } else {
      answer(request, response)
    }
  })
  // Port 0 lets the system choose a free port, which is read back from `server.address()`.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  // `close` alone waits for open connections, and an upload that was left unanswered would keep
  // one open.
  onTestFinished(() => {
    server.close()
    server.closeAllConnections()
  })
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
}

/** Takes a piece whenever it is told to, and never answers. */
async function startSlowStorage() {
  let taken = 0
  let goOn = () => {}
  // Reads until `taken` exceeds `limit`, then waits for `goOn`, which allows another 10,000,000
  // bytes. The first bytes already exceed the limit of 0; after five calls it is 50,000,000, which
  // an upload of that size does not exceed, so the loop runs to its end.
  const address = await startStorage(async (request) => {
    let limit = 0
    for await (const bytes of request) {
      taken += bytes.length
      if (taken > limit) {
        await new Promise<void>((resolve) => (goOn = resolve))
        limit += PIECE
      }
    }
  })
  return {
    address,
    getTaken: () => taken,
    // Looks up `goOn` at the moment of the call, since each wait stores a new resolver in it.
    goOn: () => goOn(),
  }
}

test('an upload may take long, but ends when the other side falls silent', async () => {
  const served = await servePage('platform/storagePage.ts')
  onTestFinished(() => served.close())
  const storage = await startSlowStorage()
  const page = await (await openBrowser()).newPage()
  // The clock has to be replaced before the page loads, so that the timers of its code run on the
  // replacement.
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
  // Records the outcome without waiting for it, so that the test can see below that the upload has
  // not ended yet.
  void upload.then((result) => (outcome = result))
  for (let piece = 0; piece < 5; piece++) {
    // Once more than `piece * PIECE` bytes are taken, the server is waiting and `goOn` belongs to
    // this round, because both change in the same step.
    await expect.poll(storage.getTaken).toBeGreaterThan(piece * PIECE)
    // Five rounds make 125 seconds in all, more than the 60 seconds of silence that end the upload
    // below. Time counts from the last progress, not from the start.
    await page.clock.fastForward(25_000)
    storage.goOn()
  }
  await expect.poll(storage.getTaken).toBe(5 * PIECE)
  expect(outcome).toBe('under way')
  await page.clock.fastForward(60_000)
  await expect.poll(() => outcome).toBe('given up')
})

test('an upload that the page of a hotspot answers can be told from one that has arrived', async () => {
  const served = await servePage('platform/storagePage.ts')
  onTestFinished(() => served.close())
  const address = await startStorage((_, response) =>
    response.setHeader('Content-Type', 'text/html').end('Please sign in'),
  )
  const page = await (await openBrowser()).newPage()
  await page.goto(served.address)
  const answer = await page.evaluate(async (storage) => {
    // The upload resolves although no storage has taken the file, so the content type is what
    // tells the caller who answered.
    const response = await window.device.putFile('data:,abc', storage, 'application/pdf')
    return [response.headers.get('Content-Type'), await response.text()]
  }, address)
  expect(answer).toEqual(['text/html', 'Please sign in'])
})
