/*
 * Times how soon the app shows the first page of large generated PDFs and how much memory it takes
 * for them. Each file is put into the library of the running reader, then opened in two separate
 * starts of the app, one for speed and one for memory. For speed, a bare page that draws the same
 * bytes with pdf.js is the yardstick; memory and canvases are held against fixed limits. Both
 * sides leave their time in `drawnAt` on their window, which the code here waits for. Only the
 * first file is also searched.
 */
import { execFileSync } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { Frame, Page } from 'playwright-core'
import { writeLongText } from '../../server/sample-library/longText'
import { pressEscape } from '../../tests/chromium'
import { type PageSource, writeLines, writePdf } from '../../tests/pdf/writePdf'
import { compare, type Report, type Result, time } from './measure'
import { type Reader, servePages, withApp } from './reader'

/**
 * Relative, so the benchmark has to run from the folder that holds `node_modules`.
 */
const LIBRARY = 'node_modules/pdfjs-dist/legacy/build'
const SLIDE_MS = 600
const ROUNDS = 3
const JUMPS = 40
const MOST_CANVASES = 12

/**
 * Each page gets 26 lines and one "Needle" with its own number, so 1,000 pages hold 1,000 needles,
 * the number that the search waits for. Pages 0 and 300 start at the same line and differ only in
 * that number.
 */
function makeTextPages(count: number): PageSource[] {
  // Line breaks and punctuation become spaces first, so the second pattern can cut the whole text
  // at word ends, into lines of at most 50 characters and a space.
  const lines = writeLongText(2, 2000, 1)
    .replace(/[^\w ]+/g, ' ')
    .match(/.{1,50} /g)!
  return Array.from({ length: count }, (_, page) => ({
    content: writeLines([...lines.slice(page % 300).slice(0, 26), `Needle ${page}`]),
  }))
}

/** 200 KB of noise on each. */
const makePicturePages = (count: number): PageSource[] =>
  makeTextPages(count).map(({ content }) => ({
    content: `q 200 0 0 60 60 0 cm /P Do Q ${content}`,
    picture: {
      entries: '/Width 500/Height 400/ColorSpace/DeviceGray/BitsPerComponent 8',
      bytes: randomBytes(200_000),
    },
  }))

interface PdfFile {
  title: string
  bytes: Buffer
  /** Of the time until the first page. */
  limit: number
  /** That it may take once it is open. */
  megabytes: number
}

/**
 * 250 pages with 200,000 random bytes each make the 50 MB; noise hardly compresses. The titles
 * have to differ, as the row to tap is found by them.
 */
const makeFiles = (): PdfFile[] => [
  { title: '1,000 pages of text', bytes: writePdf(makeTextPages(1000)), limit: 2, megabytes: 120 },
  { title: '50 MB of pictures', bytes: writePdf(makePicturePages(250)), limit: 2, megabytes: 120 },
  {
    title: '50 MB with scattered page records',
    bytes: writePdf(makePicturePages(250), { isScattered: true }),
    limit: 5,
    megabytes: 170,
  },
]

/** Notes in every frame when a page was first drawn, counted from the frame's own beginning. */
function noteFirstPage() {
  // A canvas alone is not enough: the text layer must be there too. Disconnecting keeps the first
  // time from being overwritten by later pages.
  new MutationObserver((_, observer) => {
    if (document.querySelector('.page canvas') && document.querySelector('.textLayer')) {
      observer.disconnect()
      Object.assign(window, { drawnAt: performance.now() })
    }
  }).observe(document, { childList: true, subtree: true })
}

/**
 * The time does not begin with the tap but with the frame's own clock. As the frame notes it
 * itself, neither the polling nor the wait for the table of contents adds to it.
 */
async function openPdf(page: Page, title: string): Promise<{ frame: Frame; ms: number }> {
  await page.getByRole('article', { name: title }).first().tap()
  const element = await page.waitForSelector('[data-testid=pdfPage] iframe')
  const frame = (await element.contentFrame())!
  const drawnAt = await frame.waitForFunction(() => Reflect.get(window, 'drawnAt') as number)
  await page.getByLabel('Table of contents').waitFor({ state: 'attached' })
  return { frame, ms: await drawnAt.jsonValue() }
}

async function closePdf(page: Page): Promise<void> {
  await pressEscape(page)
  await page.getByTestId('pdfPage').waitFor({ state: 'detached' })
  await page.waitForTimeout(SLIDE_MS)
}

/** From the bytes in memory, with the time that the library takes to load and to start its worker. */
const BARE_PAGE = `<!doctype html><canvas></canvas><script type="module">
  const bytes = await (await fetch('file.pdf')).arrayBuffer()
  const start = performance.now()
  const library = await import('/pdf.min.mjs')
  library.GlobalWorkerOptions.workerSrc = '/pdf.worker.min.mjs'
  const pdf = await library.getDocument({ data: bytes }).promise
  const page = await pdf.getPage(1)
  const viewport = page.getViewport({ scale: innerWidth / 595 })
  const canvas = Object.assign(document.querySelector('canvas'), { width: viewport.width, height: viewport.height })
  await page.render({ canvas, viewport }).promise
  window.readAllText = async () => {
    for (let number = 1; number <= pdf.numPages; number++) await (await pdf.getPage(number)).getTextContent()
  }
  window.drawnAt = performance.now() - start
</script>`

/**
 * Every call gets a new page, so the library is loaded and its worker started each time.
 * `readAllText` is set before `drawnAt`, so the work can call it at once.
 */
async function withBareLibrary<T>(
  { context }: Reader,
  address: string,
  work: (page: Page, drawnMs: number) => Promise<T>,
): Promise<T> {
  const page = await context.newPage()
  await page.goto(address)
  const drawnAt = await page.waitForFunction(() => Reflect.get(window, 'drawnAt') as number)
  const result = await work(page, await drawnAt.jsonValue())
  await page.close()
  return result
}

/** What the system has given the processes of all pages and workers. */
async function weighInMegabytes({ context }: Reader): Promise<number> {
  const session = await context.browser()!.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  // The browser's own process and the one for graphics are of other types and are left out.
  const ids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id)
  // The `=` after `rss` drops the heading, which would not be a number. Memory that several
  // processes share counts in each of them.
  const sizes = execFileSync('ps', ['-o', 'rss=', '-p', ids.join(',')], { encoding: 'utf8' })
  return sizes.split('\n').reduce((sum, kilobytes) => sum + Number(kilobytes) / 1000, 0)
}

/**
 * For results without a yardstick. The unrounded number decides: 120.4 against a limit of 120 is
 * shown as 120 and still falls short, while exactly 120 passes.
 */
const withinLimit = (what: string, reached: number, limit: number, unit = ''): Result => ({
  what,
  yardstick: '',
  reached: `${reached.toFixed(0)}${unit}`,
  compared: '',
  ratio: '',
  limit: `${limit}${unit}`,
  isShort: reached > limit,
})

export async function comparePdfs(reader: Reader, { show, attempt }: Report) {
  const { server, context } = reader
  const files = makeFiles()
  // Must come before the app is opened, as the script only runs in documents that load afterwards.
  await context.addInitScript(noteFirstPage)
  for (const [index, file] of files.entries()) {
    await server.controls.addPdf(server.account.email, file.title, file.bytes)
    await attempt(`${file.title}: speed`, async () => {
      // The paths begin with a slash, which joins them to the library's folder. Whatever is
      // neither a module nor the PDF gets the bare page, the root address included.
      const address = await servePages((path) =>
        path.endsWith('.mjs')
          ? readFileSync(LIBRARY + path)
          : path === '/file.pdf'
            ? file.bytes
            : BARE_PAGE,
      )
      await withApp(reader, async (page) => {
        show(await compareFirstPage(reader, page, file, address))
        // Only this file has the 1,000 needles that the search waits for; with another the wait
        // would not end by itself.
        if (index === 0) {
          show(await compareSearch(reader, page, file.title, address))
        }
      })
    })
    await attempt(`${file.title}: memory`, () =>
      withApp(reader, async (page) => (await weighPdf(reader, page, file)).forEach(show)),
    )
  }
}

const compareFirstPage = (
  reader: Reader,
  page: Page,
  { title, limit }: PdfFile,
  address: string,
): Promise<Result> =>
  compare({
    what: `A PDF on the device, ${title}: from the start of its view to the first page`,
    yardstick: 'The bare library, from bytes in memory',
    limit,
    rounds: ROUNDS,
    async run() {
      // The yardstick's page was in front during its turn, and a page in the background may be
      // slowed down.
      await page.bringToFront()
      const { ms } = await openPdf(page, title)
      await closePdf(page)
      return ms
    },
    runYardstick: () => withBareLibrary(reader, address, async (_, ms) => ms),
  })

async function weighPdf(
  reader: Reader,
  page: Page,
  { title, megabytes }: PdfFile,
): Promise<Result[]> {
  // Taken with the app at rest in its inbox, so both later numbers are growth since then. The one
  // after the jumps includes what opening took. The PDF stays open, as `withApp` closes the page
  // anyway.
  const before = await weighInMegabytes(reader)
  const { frame } = await openPdf(page, title)
  const open = (await weighInMegabytes(reader)) - before
  const canvases = await jumpAbout(frame)
  const afterJumps = (await weighInMegabytes(reader)) - before
  return [
    withinLimit('More memory once it is open', open, megabytes, ' MB'),
    withinLimit(`More memory after ${JUMPS} jumps`, afterJumps, 200, ' MB'),
    withinLimit('Canvases at most', canvases, MOST_CANVASES),
  ]
}

const compareSearch = (reader: Reader, page: Page, title: string, address: string) =>
  compare({
    what: `A search through ${title}`,
    yardstick: 'The bare library reading all text',
    limit: 1.5,
    rounds: ROUNDS,
    async run() {
      await page.bringToFront()
      await openPdf(page, title)
      await page.getByLabel('Open the menu').tap()
      await page.getByLabel('Document actions').last().tap()
      await page.getByText('Find in document').tap()
      await page.getByPlaceholder('Find on page...').fill('needle')
      // Opening the file, the menu and the typing stay outside the measured time. It runs from
      // Enter until a status ends in "of 1000", when all matches are counted.
      const ms = await time(async () => {
        await page.keyboard.press('Enter')
        await page.waitForFunction(() =>
          [...document.querySelectorAll('[role=status]')].some((it) =>
            / of 1000$/.test(it.textContent),
          ),
        )
      })
      await page.getByText('Done').tap()
      await page.getByText('Done').waitFor({ state: 'hidden' })
      await closePdf(page)
      return ms
    },
    // Passed as a string, because the function exists only in the bare page. Its promise is
    // awaited there, so the time covers all pages.
    runYardstick: () =>
      withBareLibrary(reader, address, (bare) => time(() => bare.evaluate('readAllText()'))),
  })

/** Gives the greatest number of canvases that there were. */
async function jumpAbout(frame: Frame): Promise<number> {
  const count = await frame.locator('.page').count()
  let most = 0
  for (let jump = 1; jump <= JUMPS; jump++) {
    // 97 shares no factor with 1,000 or 250, so the 40 jumps reach 40 different pages, far apart:
    // of 250 pages 97, 194, 41, 138 and so on, counted from 0.
    const sheet = frame.locator('.page').nth((jump * 97) % count)
    await sheet.evaluate((element) => element.scrollIntoView())
    // Without this wait the next jump could come before the page is drawn, and its canvas would
    // never be counted.
    await sheet.locator('.textLayer').waitFor()
    most = Math.max(most, await frame.locator('canvas').count())
  }
  return most
}
