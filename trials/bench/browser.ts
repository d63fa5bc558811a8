import type { Frame, Page } from 'playwright-core'
import { writeLongText } from '../../server/sample-library/longText'
import { compare, median, type Result } from './measure'
import { closeReaders, getReadingFrame, type Reader, servePages, startReader } from './reader'

const LIBRARY_SIZE = 20_000
const FULL_TEXTS = 2000
const ROUNDS = 5
const ARTICLE_WORDS = 10_000
const LONG_TEXT_WORDS = 100_000
const FRAME_MS = 1000 / 60
const SCROLL_MS = 4000
const WHEEL_STEP = 240
const OPENED_ARTICLES = 50
const FRAMES_ON_TIME = 99

const escape = (text: string) =>
  text.replace(/[<&]/g, (character) => `&#${character.charCodeAt(0)};`)

/** "/10000/3" is the third article of 10,000 words. */
function writeArticle(path: string): string {
  const [, words, number] = path.split('/').map(Number)
  const paragraphs = writeLongText(Math.ceil(words! / 2000), 2000, number!).split('\n\n')
  return `<!doctype html><html lang="en"><title>${titleOf(words!, number!)}</title><article>
    <h1>${titleOf(words!, number!)}</h1>
    ${paragraphs.map((paragraph) => `<p>${escape(paragraph)}</p>`).join('\n')}</article></html>`
}

const titleOf = (words: number, number: number) => `Journey ${number} in ${words} words`

/** Resolves in the first frame after the text can be read, with the time of day. */
const whenReadable = () =>
  new Promise<number>((resolve) => {
    const look = () => {
      const text = document.querySelector(
        '.document-root:not(.transparent) #document-text-content p',
      )
      if (text && document.readyState === 'complete') {
        requestAnimationFrame(() => resolve(performance.timeOrigin + performance.now()))
      } else {
        requestAnimationFrame(look)
      }
    }
    look()
  })

async function openArticle(page: Page, title: string): Promise<number> {
  const frame = await getReadingFrame(page)
  const row = page.getByRole('article', { name: title }).first()
  await row.scrollIntoViewIfNeeded()
  await page.evaluate(() => {
    addEventListener(
      'pointerup',
      () => {
        document.body.dataset['tappedAt'] = String(performance.timeOrigin + performance.now())
      },
      { capture: true, once: true },
    )
  })
  const readable = frame.evaluate(whenReadable)
  await row.click()
  const readableAt = await readable
  const tappedAt = await page.evaluate(() => Number(document.body.dataset['tappedAt']))
  return readableAt - tappedAt
}

async function closeArticle(page: Page): Promise<void> {
  await page.keyboard.press('Escape')
  const frame = await getReadingFrame(page)
  await frame.locator('.document-root.transparent').waitFor({ state: 'attached' })
  // Until the screen has slid away.
  await page.waitForTimeout(600)
}

async function compareOpening({ page, context }: Reader): Promise<Result> {
  let finishedPage = ''
  const address = await servePages(() => finishedPage)
  const plainPage = await context.newPage()
  return compare({
    what: 'An article of 10,000 words, from tap to readable text',
    yardstick: 'The same finished HTML as a plain page',
    limit: 2,
    rounds: ROUNDS,
    async run(round) {
      await page.bringToFront()
      const ms = await openArticle(page, titleOf(ARTICLE_WORDS, round))
      const frame = await getReadingFrame(page)
      finishedPage = await frame.evaluate(() => {
        const copy = document.documentElement.cloneNode(true) as HTMLElement
        for (const script of copy.querySelectorAll('script')) {
          script.remove()
        }
        return `<!doctype html>${copy.outerHTML}`
      })
      await closeArticle(page)
      return ms
    },
    async runYardstick() {
      await plainPage.bringToFront()
      await plainPage.goto(address, { waitUntil: 'commit' })
      const readableAt = await plainPage.evaluate(whenReadable)
      return readableAt - (await plainPage.evaluate(() => performance.timeOrigin))
    },
  })
}

/** Until the first rows of the inbox are drawn. */
async function timeStart({ page, server }: Reader): Promise<number> {
  await page.goto('about:blank')
  await page.goto(server.address, { waitUntil: 'commit' })
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const look = () =>
          requestAnimationFrame(
            document.querySelector('[role=article]') ? () => resolve(performance.now()) : look,
          )
        look()
      }),
  )
}

const compareStarts = (large: Reader, small: Reader): Promise<Result> =>
  compare({
    what: 'Start to a usable list, 20,000 documents stored',
    yardstick: 'The same with 20 stored',
    limit: 1.3,
    rounds: ROUNDS,
    async run() {
      await large.page.bringToFront()
      return timeStart(large)
    },
    async runYardstick() {
      await small.page.bringToFront()
      return timeStart(small)
    },
  })

/** In per cent, of the frames that a screen shows in that time. */
async function scroll(page: Page, frame: Frame): Promise<number> {
  const counting = frame.evaluate(
    ({ duration, frameMs }) =>
      new Promise<number>((resolve) => {
        let late = 0
        let shown = 0
        let last = 0
        const start = performance.now()
        const count = (now: number) => {
          if (last > 0) {
            shown++
            late += Math.max(0, Math.round((now - last) / frameMs) - 1)
          }
          last = now
          if (now - start < duration) {
            requestAnimationFrame(count)
          } else {
            resolve((100 * shown) / (shown + late))
          }
        }
        requestAnimationFrame(count)
      }),
    { duration: SCROLL_MS, frameMs: FRAME_MS },
  )
  let isDone = false
  const result = counting.finally(() => {
    isDone = true
  })
  await page.mouse.move(200, 450)
  while (!isDone) {
    await page.mouse.wheel(0, WHEEL_STEP)
    await page.waitForTimeout(FRAME_MS)
  }
  return result
}

/** A plain page scrolls in turn, to tell a busy machine from a slow app. */
async function measureScrolling(
  what: string,
  { page, context }: Reader,
  getFrame: () => Promise<Frame>,
): Promise<Result> {
  const address = await servePages(() => writeArticle(`/${LONG_TEXT_WORDS}/0`))
  const plainPage = await context.newPage()
  await plainPage.goto(address)
  const shares: number[] = []
  const plainShares: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await page.bringToFront()
    shares.push(await scroll(page, await getFrame()))
    await plainPage.bringToFront()
    plainShares.push(await scroll(plainPage, plainPage.mainFrame()))
  }
  await plainPage.close()
  await page.bringToFront()
  const share = median(shares)
  return {
    what,
    yardstick: 'Frames on time; beside it, a plain page',
    reached: `${share.toFixed(1)} %`,
    compared: `${median(plainShares).toFixed(1)} %`,
    ratio: '',
    limit: `${FRAMES_ON_TIME} %`,
    isShort: share < FRAMES_ON_TIME,
  }
}

async function measureMemory({ page, context }: Reader): Promise<Result> {
  const session = await context.newCDPSession(page)
  const readMemory = async () => {
    await page.waitForTimeout(1000)
    await session.send('HeapProfiler.collectGarbage')
    const { usedSize } = await session.send('Runtime.getHeapUsage')
    return usedSize / 2 ** 20
  }
  const titles = Array.from({ length: 400 }, (_, index) => index)
    // Those that the generated library puts into the inbox.
    .filter((index) => index % 5 === 0 && index % 7 !== 3)
    .slice(0, OPENED_ARTICLES)
    .map((index) => `Letter ${index + 1} from`)
  const sizes: number[] = []
  for (const title of titles) {
    await openArticle(page, title)
    await closeArticle(page)
    if (sizes.length === 0) {
      sizes.push(await readMemory())
    }
  }
  const [first, last] = [sizes[0]!, await readMemory()]
  return {
    what: `Memory after opening and closing ${OPENED_ARTICLES} articles`,
    yardstick: 'After the first',
    reached: `${last.toFixed(1)} MB`,
    compared: `${first.toFixed(1)} MB`,
    ratio: (last / first).toFixed(2),
    limit: '1.1',
    isShort: last / first > 1.1,
  }
}

/** In Chromium, with the app as it is released. */
export async function runBrowserRows(
  appFolder: string,
  onResult: (result: Result) => void,
): Promise<void> {
  try {
    const articles = await servePages(writeArticle)
    const addresses = Array.from(
      { length: ROUNDS + 1 },
      (_, number) => `${articles}/${ARTICLE_WORDS}/${number}`,
    )
    const [large, small, opener] = await Promise.all([
      startReader({ appFolder, library: { documents: LIBRARY_SIZE }, textCount: FULL_TEXTS }),
      startReader({ appFolder, library: { documents: 20 } }),
      startReader({
        appFolder,
        library: { documents: 400 },
        savedAddresses: [`${articles}/${LONG_TEXT_WORDS}/0`, ...addresses],
      }),
    ])
    onResult(await compareOpening(opener))
    onResult(await compareStarts(large, small))
    await large.page.getByRole('tab', { name: 'Archive' }).click()
    onResult(
      await measureScrolling('Scrolling a list of more than 5,000 rows', large, async () =>
        large.page.mainFrame(),
      ),
    )
    await openArticle(opener.page, titleOf(LONG_TEXT_WORDS, 0))
    onResult(
      await measureScrolling('Scrolling a text of 100,000 words', opener, () =>
        getReadingFrame(opener.page),
      ),
    )
    await closeArticle(opener.page)
    onResult(await measureMemory(opener))
  } finally {
    await closeReaders()
  }
}
