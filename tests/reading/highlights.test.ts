import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'

const TITLE = 'How Maps Learned to Admit What They Don’t Know'

const getText = (page: Page) => page.frameLocator('[data-testid=readingPage] iframe')

async function openDocument(page: Page): Promise<void> {
  await page.getByText(TITLE).first().click()
  await getText(page)
    .locator('.document-root:not(.transparent) #document-text-content p')
    .first()
    .waitFor()
}

/** The highlighted texts of the page, one for each highlight. */
const getHighlights = (page: Page) =>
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

async function drag(page: Page, from: [x: number, y: number], to: [x: number, y: number]) {
  await page.mouse.move(...from)
  await page.mouse.down()
  await page.mouse.move(...to, { steps: 6 })
  await page.mouse.up()
}

test('what is selected stays highlighted, also on another device, until it is undone', async () => {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)
  await openDocument(page)

  const paragraph = getText(page).locator('#document-text-content p').nth(1)
  await paragraph.scrollIntoViewIfNeeded()
  const { x, y } = (await paragraph.boundingBox())!
  const selectLine = async (line: number, from = 10, lastLine = line) => {
    const top = y + 14 + line * 28
    await drag(page, [x + from, top], [x + 330, y + 14 + lastLine * 28])
  }
  await selectLine(0)
  await expect.poll(() => getHighlights(page)).toHaveLength(1)
  const [line] = await getHighlights(page)

  const handle = getText(page).locator('.qv-highlight-resize-handle--end > span')
  const { x: handleX, y: handleY, height } = (await handle.boundingBox())!
  await drag(page, [handleX + 7, handleY + height / 2], [x + 150, handleY + height / 2 + 28])
  await expect
    .poll(async () => (await getHighlights(page))[0]?.length)
    .toBeGreaterThan(line!.length)
  expect(await getHighlights(page)).toEqual([expect.stringContaining(line!)])

  await selectLine(3)
  await expect.poll(() => getHighlights(page)).toHaveLength(2)
  const separate = await getHighlights(page)

  await selectLine(0, 200, 3)
  await page.getByText('2 highlights merged').waitFor()
  await expect.poll(() => getHighlights(page)).toHaveLength(1)
  const [merged] = await getHighlights(page)
  expect(merged).toContain(separate[0])
  expect(merged).toContain(separate[1])

  await page.getByText('Undo').click()
  await expect.poll(() => getHighlights(page)).toEqual(separate)

  const otherDevice = await (await openBrowser()).newPage()
  await signIn(otherDevice, server)
  await openDocument(otherDevice)
  await expect.poll(() => getHighlights(otherDevice)).toEqual(separate)
}, 180_000)
