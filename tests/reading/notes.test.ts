import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'
import { PHONE } from '../finger'
import { getText, openDocument } from './reader'

const TITLE = 'A Queue Is a Promise'

const getButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const getNoteField = (page: Page) => page.getByPlaceholder(/^Add a \w+ note/)

async function openHighlightSheet(page: Page, tab: 'Note' | 'Tags'): Promise<void> {
  // A late report of the scrolling there takes the bar away again.
  await vi.waitFor(
    async () => {
      await getText(page).locator('qv-highlight').first().click()
      await getButton(page, tab).click({ timeout: 2000 })
    },
    { timeout: 30_000 },
  )
}

async function openText(server: RunningServer): Promise<Page> {
  const page = await (await openBrowser(PHONE)).newPage()
  await signIn(page, server)
  await openDocument(page, TITLE)
  return page
}

/** The text and its only highlight, as the server has them. */
async function readServer(server: RunningServer) {
  const { documents } = await new TestClient(server).pull()
  const doc = Object.values(documents).find(({ title }) => title === TITLE)!
  const highlight = documents[doc.children![0]!]!
  return { doc, highlight, notes: highlight.children!.map((id) => documents[id]?.content) }
}

test('a note outlives its sheet, an undone deletion and the way to another device', async () => {
  const server = await serveApp()
  const page = await openText(server)
  await openHighlightSheet(page, 'Note')
  await getNoteField(page).fill('Ask Mikael about this')
  // Leaves the sheet without a word about saving.
  await page.keyboard.press('Escape')
  await getNoteField(page).waitFor({ state: 'detached' })

  await getText(page).locator('qv-highlight').first().click()
  await getButton(page, 'Delete highlight').click()
  await getText(page).locator('qv-highlight').first().waitFor({ state: 'detached' })
  await page.getByText('Undo').click()
  await getText(page).locator('qv-highlight').first().waitFor()

  const otherPage = await openText(server)
  await openHighlightSheet(otherPage, 'Note')
  await expect.poll(() => getNoteField(otherPage).inputValue()).toBe('Ask Mikael about this')
})

test('a note is safe while its sheet is open, and is handed back when its highlight is gone', async () => {
  const server = await serveApp()
  const page = await openText(server)
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await openHighlightSheet(page, 'Note')
  await getNoteField(page).fill('Upright')
  await expect.poll(async () => (await readServer(server)).notes).toEqual(['Upright'])

  await page.setViewportSize({ width: 860, height: 412 })
  await page.keyboard.type(' and turned')
  await expect.poll(async () => (await readServer(server)).notes).toEqual(['Upright and turned'])

  const { highlight } = await readServer(server)
  server.controls.changeDocument(server.account.email, highlight.id, { deleted_at: Date.now() })
  await getText(page).locator('qv-highlight').first().waitFor({ state: 'detached' })
  await getNoteField(page).fill('Too late')
  await page.keyboard.press('Escape')
  await page.getByText('Copy note').click()
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('Too late')
})

test('far down a long list of tags, one can still search, be refused, add one and leave', async () => {
  const server = await serveApp()
  const names = Array.from({ length: 150 }, (_, index) => `topic ${index + 100}`)
  const tags = Object.fromEntries(
    names.map((name) => [name, { name, created: 1, type: 'manual' as const }]),
  )
  server.controls.changeDocument(server.account.email, (await readServer(server)).doc.id, { tags })
  const page = await openText(server)
  const filter = page.getByPlaceholder('Filter highlight tags')
  const getRow = (name: string) => page.getByRole('checkbox', { name })
  const scrollToEnd = () =>
    vi.waitFor(
      async () => {
        await page.mouse.move(200, 800)
        await page.mouse.wheel(0, 99_999)
        await getRow('topic 249').waitFor({ timeout: 1000 })
      },
      { timeout: 30_000 },
    )
  await openHighlightSheet(page, 'Tags')
  await scrollToEnd()
  await filter.fill('topic')
  await getRow('topic 100').waitFor()

  await scrollToEnd()
  await filter.fill('__proto__')
  await getRow('Create tag __proto__').tap()
  await page.getByRole('alertdialog', { name: 'Validation error' }).waitFor()
  // Doesn't reach the sheet behind the alert.
  await page.keyboard.press('Escape')
  await getButton(page, 'OK').tap()
  await filter.fill('constructor')
  await getRow('Create tag constructor').tap()
  await expect
    .poll(async () => Object.keys((await readServer(server)).highlight.tags!))
    .toEqual(['work', 'constructor'])

  await getButton(page, 'Done').tap()
  await filter.waitFor({ state: 'detached' })
})

test('the menu acts only while it is seen, and only on the text that is seen', async () => {
  const server = await serveApp()
  const page = await openText(server)
  const archive = page.getByLabel('Move to archive')
  const takesKeyboard = () =>
    archive.evaluate((button) => {
      button.focus()
      return document.activeElement === button
    })
  await expect.poll(takesKeyboard).toBe(false)
  await page.touchscreen.tap(200, 850)
  await expect.poll(takesKeyboard).toBe(true)

  // The list of a tag opens over the text, and another row of it gets the focus.
  await page.getByLabel('Document info').tap()
  // Until the panel is there, the last such tag is that of a row behind the text.
  await page.getByText('Document Tags').waitFor()
  await page.getByText('software', { exact: true }).last().tap()
  await getButton(page, 'Tag actions').click({ trial: true })
  await getButton(page, 'Document actions').nth(1).tap()
  await page.getByText('Note and tags').tap()
  await getNoteField(page).fill('For the other text')
  await getButton(page, 'Done').last().tap()
  await getButton(page, 'Back').first().tap()
  await getButton(page, 'Notes and tags').tap()
  await getNoteField(page).fill('For this text')
  await page.keyboard.press('Escape')
  await expect
    .poll(async () => (await readServer(server)).doc)
    .toMatchObject({ notes: 'For this text' })
})

test('the way back to the reading position works each time that it is offered', async () => {
  const page = await (await openBrowser(PHONE)).newPage()
  await signIn(page, await serveApp())
  await page.getByText('Library', { exact: true }).last().click()
  await page.getByText('Later').first().click()
  await openDocument(page, 'The Long River')
  const pill = page.getByText(/^Return to/)
  const getScrollY = () =>
    getText(page)
      .locator('body')
      .evaluate(() => scrollY)
  for (let time = 0; time < 2; time++) {
    await getText(page)
      .locator('body')
      .evaluate(() => scrollTo(0, 2000))
    await pill.tap()
    await expect.poll(getScrollY).toBeGreaterThan(10_000)
    await expect.poll(async () => (await pill.boundingBox())?.width ?? 0).toBe(0)
  }
})
