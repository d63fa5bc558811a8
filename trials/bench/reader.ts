import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Frame, type Page } from 'playwright-core'
import type { LibraryKind } from '../../server/sample-library/fillServer'
import { type RunningServer, startServer } from '../../server/startServer'
import { signIn } from '../../tests/signIn'

const LONGEST_WAIT_MS = 300_000

const cleanUps: (() => Promise<unknown>)[] = []

export async function closeReaders(): Promise<void> {
  for (const cleanUp of cleanUps.splice(0).reverse()) {
    await cleanUp()
  }
}

async function makeFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'ombrel-bench-'))
  cleanUps.push(() => rm(folder, { recursive: true, force: true }))
  return folder
}

/** Serves what each path's function answers; also the server of the app fetches pages here. */
export async function servePages(getPage: (path: string) => string): Promise<string> {
  const server = createServer((request, response) => {
    response.setHeader('Content-Type', 'text/html; charset=utf-8').end(getPage(request.url!))
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  cleanUps.push(async () => {
    server.close()
    server.closeAllConnections()
  })
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

export interface Reader {
  server: RunningServer
  context: BrowserContext
  page: Page
}

/** Somebody with a browser, signed in, whose library is on the device. */
export async function startReader({
  appFolder,
  library,
  savedAddresses = [],
}: {
  appFolder: string
  library: LibraryKind
  savedAddresses?: string[]
}): Promise<Reader> {
  const server = await startServer({ dataFolder: await makeFolder(), port: 0, appFolder, library })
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
  }
  await server.controls.finishJobs()

  // The database of a private window is ten times slower than that of a profile on disk.
  const context = await chromium.launchPersistentContext(await makeFolder(), {
    executablePath: process.env['CHROMIUM_PATH'],
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    viewport: { width: 412, height: 860 },
  })
  cleanUps.push(() => context.close())
  const page = await context.newPage()
  page.setDefaultTimeout(LONGEST_WAIT_MS)
  await signIn(page, server)
  await page.getByRole('article').first().waitFor()
  const reader = { server, context, page }
  await waitForTexts(reader)
  return reader
}

/** For the texts to be stored and indexed. */
const STORING_MS = 10_000

/** The texts come a while after the library. */
async function waitForTexts({ server, page }: Reader): Promise<void> {
  const isForTexts = ({ path }: { path: string }) =>
    path.startsWith('/ombrel/api/documents/content') && !path.includes('filter')
  while (!server.controls.requests().some(isForTexts)) {
    await page.waitForTimeout(500)
  }
  await page.waitForTimeout(STORING_MS)
}

export async function getReadingFrame(page: Page): Promise<Frame> {
  const element = await page.waitForSelector('[data-testid=readingPage] iframe', {
    state: 'attached',
  })
  return (await element.contentFrame())!
}
