import type { Page } from 'playwright-core'

export type Point = { x: number; y: number }

/** The reading page's frame. */
export const getText = (page: Page) => page.frameLocator('[data-testid=readingPage] iframe')

export async function openDocument(page: Page, title: string): Promise<void> {
  await page.getByText(title).first().click()
  await getText(page)
    .locator('.document-root:not(.transparent) #document-text-content p')
    .first()
    .waitFor()
  await hasSlidIn(page)
  await page.getByTestId('touchCover').first().waitFor({ state: 'hidden' })
}

/** Before, whatever is measured in the text moves on. */
async function hasSlidIn(page: Page): Promise<void> {
  const frame = page.locator('[data-testid=readingPage] iframe')
  await (await frame.elementHandle())!.waitForElementState('stable')
}

/** The highlighted texts of the page, one for each highlight. */
export const getHighlights = (page: Page) =>
  getText(page)
    .locator('#document-text-content')
    .evaluate((content) => {
      const texts = new Map<string, string>()
      for (const element of content.querySelectorAll<HTMLElement>('qv-highlight')) {
        const id = element.dataset['highlightId']!
        texts.set(id, (texts.get(id) ?? '') + element.textContent.replaceAll('\u2060', ''))
      }
      return [...texts.values()]
    })

/** Where on the screen the words first occur: just inside their first and their last letter. */
export async function findWords(page: Page, words: string): Promise<{ start: Point; end: Point }> {
  await hasSlidIn(page)
  const corner = (await page.locator('[data-testid=readingPage] iframe').boundingBox())!
  return getText(page)
    .locator('#document-text-content')
    .evaluate(
      (content, { words, corner }) => {
        const letters: { node: Text; offset: number; letter: string }[] = []
        const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT)
        while (walker.nextNode()) {
          const node = walker.currentNode as Text
          node.data.split('').forEach((letter, offset) => {
            if (letter !== '\u2060') letters.push({ node, offset, letter })
          })
        }
        const index = letters
          .map(({ letter }) => letter)
          .join('')
          .indexOf(words)
        if (index < 0) throw new Error(`The page doesn't say "${words}"`)
        const pointIn = (at: number, share: number) => {
          const { node, offset } = letters[at]!
          const range = new Range()
          range.setStart(node, offset)
          range.setEnd(node, offset + 1)
          const { x, y, width, height } = range.getBoundingClientRect()
          return { x: corner.x + x + width * share, y: corner.y + y + height / 2 }
        }
        return { start: pointIn(index, 0.2), end: pointIn(index + words.length - 1, 0.8) }
      },
      { words, corner },
    )
}

/** Scrolls until the words are clear of the bars at the top and the bottom. */
export async function showWords(page: Page, words: string): Promise<void> {
  const { start, end } = await findWords(page, words)
  const { height } = page.viewportSize()!
  if (start.y > height * 0.15 && end.y < height * 0.75) return
  await getText(page)
    .locator('body')
    .evaluate((_, top) => scrollBy({ top, behavior: 'instant' }), start.y - height * 0.3)
}

export async function drag(page: Page, from: Point, to: Point): Promise<void> {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(to.x, to.y, { steps: 6 })
  await page.mouse.up()
}

/** Selects by mouse, from the start of the words to the end of the last ones. */
export async function selectWords(page: Page, words: string, lastWords = words): Promise<void> {
  await showWords(page, words)
  await drag(page, (await findWords(page, words)).start, (await findWords(page, lastWords)).end)
}
