import { rmSync } from 'node:fs'
import { mkdtemp } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Frame, type Page } from 'playwright-core'
import { type RunningServer, startServer } from '../../server/startServer'
import { signIn } from '../../tests/signIn'

export const SCREEN = { width: 412, height: 860 }

const LONGEST_WAIT_MS = 600_000

const cleanUps: (() => Promise<unknown>)[] = []

export async function closeReaders(): Promise<void> {
  for (const cleanUp of cleanUps.splice(0).reverse()) {
    await cleanUp()
  }
}

const folders: string[] = []
// Also when the run is broken off.
process.on('exit', () => {
  for (const folder of folders) {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
})

async function makeFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'ombrel-bench-'))
  folders.push(folder)
  return folder
}

/** Serves what each path's function answers; also the server of the app fetches pages here. */
export async function servePages(getPage: (path: string) => string | Buffer): Promise<string> {
  const server = createServer((request, response) => {
    const page = getPage(request.url!)
    const type = request.url!.endsWith('js') ? 'text/javascript' : 'text/html'
    response.setHeader('Content-Type', `${type}; charset=utf-8`).end(page)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  cleanUps.push(async () => {
    server.close()
    server.closeAllConnections()
  })
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

/** A page without the app, but with its fonts. */
export const servePlainPage = ({ server }: Reader, getPage: () => string): Promise<string> =>
  servePages(() => getPage().replace('<head>', `<head><base href="${server.address}">`))

export interface Reader {
  server: RunningServer
  context: BrowserContext
}

function launchBrowser(profileFolder: string): Promise<BrowserContext> {
  // The database of a private window is ten times slower than that of a profile on disk.
  return chromium.launchPersistentContext(profileFolder, {
    executablePath: process.env['CHROMIUM_PATH'],
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    viewport: SCREEN,
    hasTouch: true,
    isMobile: true,
  })
}

/** Somebody with a browser, signed in, whose library is on the device. The app is closed. */
export async function startReader({
  appFolder,
  documents,
  savedAddresses = [],
}: {
  appFolder: string
  /** How many; without it, the sample library. */
  documents?: number
  /** These stand at the top of the inbox, the last one first. */
  savedAddresses?: string[]
}): Promise<Reader> {
  const server = await startServer({
    dataFolder: await makeFolder(),
    port: 0,
    appFolder,
    library: documents ? { documents: documents - savedAddresses.length } : 'sample',
  })
  cleanUps.push(() => server.close())
  const session = server.controls.signIn(server.account.email)
  for (const url of savedAddresses) {
    const response = await fetch(`${server.address}/ombrel/api/add/`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', MOBILESESSION: session },
      body: JSON.stringify({ url }),
    })
    if (!response.ok) {
      throw new Error(`${url} could not be saved: ${await response.text()}`)
    }
    await server.controls.finishJobs()
  }

  const context = await launchBrowser(await makeFolder())
  cleanUps.push(() => context.close())
  context.setDefaultTimeout(LONGEST_WAIT_MS)
  const page = await context.newPage()
  await page.addInitScript(noteIndexing)
  await signIn(page, server)
  await page.getByRole('article').first().waitFor()
  await waitForTexts(page, server)
  await page.close()
  return { server, context }
}

/** Longer than a page of texts takes to be fetched and stored, before it is indexed. */
const INDEX_AT_REST_MS = 8000

function noteIndexing() {
  window.Worker = class extends Worker {
    constructor(address: string | URL, options?: WorkerOptions) {
      super(address, options)
      if (options?.name === 'search') {
        this.addEventListener('message', () => Object.assign(window, { indexedAt: Date.now() }))
      }
    }
  }
}

/** The texts come a while after the library, and then they are indexed. */
async function waitForTexts(page: Page, server: RunningServer): Promise<void> {
  const isForTexts = ({ path }: { path: string }) =>
    path.startsWith('/ombrel/api/documents/content') && !path.includes('filter')
  const deadline = Date.now() + LONGEST_WAIT_MS
  while (!server.controls.requests().some(isForTexts)) {
    if (Date.now() > deadline) {
      throw new Error('The app never asked for the texts of the library.')
    }
    await page.waitForTimeout(500)
  }
  await page.waitForFunction(
    ([askedAt, restMs]) =>
      Date.now() - Math.max(askedAt, Reflect.get(window, 'indexedAt') ?? 0) > restMs,
    [Date.now(), INDEX_AT_REST_MS] as const,
    { polling: 500 },
  )
}

/** What the app does by itself after a start is over by then. */
const SETTLING_MS = 2000

/** Starts the app for the work, with the inbox on the screen, and closes it afterwards. */
export async function withApp<T>(
  { server, context }: Reader,
  work: (page: Page) => Promise<T>,
): Promise<T> {
  const page = await context.newPage()
  // What waits inside the page knows no time limit, but fails when the page goes.
  const limit = setTimeout(() => page.close({ reason: 'The app got stuck.' }), LONGEST_WAIT_MS)
  try {
    await page.goto(server.address)
    await page.waitForFunction(() => document.querySelector('[role=article]'))
    await getReadingFrame(page)
    await page.waitForTimeout(SETTLING_MS)
    return await work(page)
  } finally {
    clearTimeout(limit)
    await page.close()
  }
}

export async function getReadingFrame(page: Page): Promise<Frame> {
  const frame = page.frames().find((each) => each.url() === 'about:srcdoc')
  return frame ?? page.waitForEvent('framenavigated', (each) => each.url() === 'about:srcdoc')
}
