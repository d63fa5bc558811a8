import type { Page } from 'playwright-core'
import { writeLongText } from '../../server/sample-library/longText'
import { pressEscape } from '../../tests/chromium'
import { getReadingFrame, servePages } from './reader'

export interface Article {
  words: number
  number: number
}

const WORDS_PER_CHAPTER = 2000
/** A list takes no tap while it moves. */
const AFTER_SCROLLING_MS = 150

export const listArticles = (count: number, words: number): Article[] =>
  Array.from({ length: count }, (_, number) => ({ words, number }))

const titleOf = ({ words, number }: Article) => `Journey ${number} in ${words} words`

const escapeText = (text: string) =>
  text.replace(/[<&]/g, (character) => `&#${character.charCodeAt(0)};`)

function writeArticle(article: Article): string {
  const chapters = Math.ceil(article.words / WORDS_PER_CHAPTER)
  const paragraphs = writeLongText(chapters, WORDS_PER_CHAPTER, article.number).split('\n\n')
  return `<!doctype html><html lang="en"><title>${titleOf(article)}</title><article>
    <h1>${titleOf(article)}</h1>
    ${paragraphs.map((paragraph) => `<p>${escapeText(paragraph)}</p>`).join('\n')}</article></html>`
}

/** Answers their addresses. */
export async function serveArticles(articles: Article[]): Promise<string[]> {
  const address = await servePages((path) => writeArticle(articles[Number(path.slice(1))]!))
  return articles.map((_, index) => `${address}/${index}`)
}

/** Resolves in the first frame after the text can be read, with the time of day. */
export const whenReadable = () =>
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

/** Runs in the page: brings the row into view, and answers where to tap it. */
function findRow(title: string) {
  const rows = [...document.querySelectorAll('[role=article]')]
  const row = rows.find((each) => each.ariaLabel === title)
  const x = innerWidth / 2
  const box = row?.getBoundingClientRect()
  if (!box || box.top < 0 || box.bottom > innerHeight * 0.8) {
    const lowest = rows.reduce((a, b) =>
      a.getBoundingClientRect().top > b.getBoundingClientRect().top ? a : b,
    )
    ;(row ?? lowest).scrollIntoView({ block: 'center' })
    return undefined
  }
  const middle = box.top + box.height / 2
  return row!.contains(document.elementFromPoint(x, middle)) ? { x, y: middle } : undefined
}

/** Scrolls down the inbox to the article's row and taps it. Answers the time from tap to text. */
export async function openArticle(page: Page, article: Article): Promise<number> {
  const frame = await getReadingFrame(page)
  // Not through Playwright's locators: their script would count as memory of the app.
  let place = await page.evaluate(findRow, titleOf(article))
  while (!place) {
    await page.waitForTimeout(AFTER_SCROLLING_MS)
    place = await page.evaluate(findRow, titleOf(article))
  }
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
  await page.touchscreen.tap(place.x, place.y)
  const readableAt = await readable
  const tappedAt = await page.evaluate(() => Number(document.body.dataset['tappedAt']))

  const { hasTitle, words } = await frame.evaluate(
    (title) => ({
      hasTitle: document.querySelector('.document-root')!.textContent.includes(title),
      words: document.getElementById('document-text-content')!.textContent.split(' ').length,
    }),
    titleOf(article),
  )
  if (!hasTitle || words < article.words * 0.95) {
    throw new Error(`What was opened is not the whole of "${titleOf(article)}".`)
  }
  return readableAt - tappedAt
}

export async function closeArticle(page: Page): Promise<void> {
  const frame = await getReadingFrame(page)
  // While it still slides in, the screen doesn't hear the key.
  while (await frame.evaluate(() => !document.querySelector('.document-root.transparent'))) {
    await pressEscape(page)
    await page.waitForTimeout(100)
  }
}

/** The open article as the page script left it, without the script. */
export async function copyFinishedPage(page: Page): Promise<string> {
  const frame = await getReadingFrame(page)
  return frame.evaluate(() => {
    const copy = document.documentElement.cloneNode(true) as HTMLElement
    for (const script of copy.querySelectorAll('script')) {
      script.remove()
    }
    return `<!doctype html>${copy.outerHTML}`
  })
}
