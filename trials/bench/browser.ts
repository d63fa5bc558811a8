import type { Page } from 'playwright-core'
import { writeLongText } from '../../server/sample-library/longText'
import { compare, type Result } from './measure'
import { closeReaders, getReadingFrame, type Reader, servePages, startReader } from './reader'

const ROUNDS = 5
const ARTICLE_WORDS = 10_000

const escapeText = (text: string) =>
  text.replace(/[<&]/g, (character) => `&#${character.charCodeAt(0)};`)

/** "/10000/3" is the third article of 10,000 words. */
function writeArticle(path: string): string {
  const [, words, number] = path.split('/').map(Number)
  const paragraphs = writeLongText(Math.ceil(words! / 2000), 2000, number!).split('\n\n')
  return `<!doctype html><html lang="en"><title>${titleOf(words!, number!)}</title><article>
    <h1>${titleOf(words!, number!)}</h1>
    ${paragraphs.map((paragraph) => `<p>${escapeText(paragraph)}</p>`).join('\n')}</article></html>`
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
  // While it still slides in, the screen doesn't hear the key.
  await page.waitForTimeout(1000)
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

/** In Chromium, with the app as it is released. */
export async function runBrowserRows(
  appFolder: string,
  onResult: (result: Result) => void,
): Promise<void> {
  try {
    const articles = await servePages(writeArticle)
    const reader = await startReader({
      appFolder,
      library: { documents: 20 },
      savedAddresses: Array.from(
        { length: ROUNDS + 1 },
        (_, number) => `${articles}/${ARTICLE_WORDS}/${number}`,
      ),
    })
    onResult(await compareOpening(reader))
  } finally {
    await closeReaders()
  }
}
