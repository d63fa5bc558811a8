/*
 * Tests the list screens in a real browser, with a server started anew for each test. The first
 * test uses a mouse, and its drags are sent as raw input; the others open the app as a phone.
 * Where a test needs particular documents, it puts them on the server before the app opens, so
 * that the first load brings them. Many checks compare a box measured before an action with the
 * same box after it.
 */
import { setTimeout } from 'node:timers/promises'
import { range } from 'lodash-es'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { newDocument } from '../../server/library/newDocument'
import { TestClient } from '../../server/testClient'
import { serveApp, signIn } from '../app'
import { openBrowser } from '../chromium'
import { openAsPhone } from '../openAsPhone'

/**
 * Presses on the row of that title, moves by distance to the right and lets go. It returns once
 * the browser has taken the events, not once the row has settled, so callers look for the outcome
 * themselves.
 */
async function drag(page: Page, title: string, distance: number) {
  const article = page.getByRole('article', { name: title })
  // Until it stands still and nothing lies over it.
  await article.hover()
  // Measured after the hover, which may scroll the row into view and so change its place.
  const row = (await article.boundingBox())!
  const session = await page.context().newCDPSession(page)
  // Step 0 lies 80 pixels into the row and step 10 the whole distance further: with 270, each step
  // adds 27 and the last x is row.x + 350. The release repeats step 10, so the pointer doesn't
  // jump as it lets go.
  const send = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', step: number) =>
    session.send('Input.dispatchMouseEvent', {
      ...{ type, button: 'left', buttons: 1, clickCount: 1 },
      x: row.x + 80 + (distance * step) / 10,
      y: row.y + 40,
    })
  // Sent without waiting in between: on a busy machine it would begin with a long press.
  await Promise.all([
    send('mousePressed', 0),
    ...Array.from({ length: 10 }, (_, index) => send('mouseMoved', index + 1)),
    send('mouseReleased', 10),
  ])
  await session.detach()
}

test('a mouse swipes and scrolls rows, and opens views from Home', async () => {
  const server = await serveApp()
  const page = await (await openBrowser()).newPage()
  await page.setViewportSize({ width: 412, height: 860 })
  await signIn(page, server)

  const title = 'How Maps Learned to Admit What They Don’t Know'
  const row = page.getByRole('article', { name: title })
  await row.waitFor()
  // Too short to count: after 60 pixels no notice of a move may appear.
  await drag(page, title, 60)
  expect(await page.getByText('Moved to').count()).toBe(0)
  await drag(page, title, 270)
  await page.getByText('Moved to Archive').waitFor()
  await row.waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: 'Archive' }).click()
  await row.waitFor()
  // Pressed while the Archive is open, so the row leaving this list shows that the move was taken
  // back.
  await page.getByText('Undo').click()
  await row.waitFor({ state: 'detached' })
  // The end of a drag was not taken for a click.
  expect(await page.frameLocator('iframe').getByRole('heading', { name: title }).count()).toBe(0)

  // The tab that is open already leads back to the top.
  await page.getByRole('tab', { name: 'Inbox' }).click()
  // The row's place in the unscrolled list, which the last check of this part expects again to the
  // pixel.
  const top = (await row.boundingBox())!.y
  await page.mouse.move(200, 400)
  await page.mouse.wheel(0, 900)
  // A row without a box gives null, and -1 lets that count as scrolled off the top.
  await expect.poll(async () => (await row.boundingBox())?.y ?? -1).toBeLessThan(0)
  await page.getByRole('tab', { name: 'Library' }).click()
  await expect.poll(async () => (await row.boundingBox())?.y).toBe(top)

  await page.getByRole('tab', { name: 'Home' }).click()
  await page.getByRole('heading', { name: 'Books' }).click()
  // Several elements may bear this name, and Playwright refuses to wait on more than one match.
  await page.getByRole('article', { name: 'The Surveyor’s Apprentice' }).last().waitFor()
  await page.getByRole('button', { name: 'Home' }).click()
  await page.getByRole('heading', { name: 'Newsletters' }).waitFor()
})

test('the bar below a list comes back for whoever gets to it by key, and nothing else moves', async () => {
  const { page } = await openAsPhone(await serveApp())
  await page.getByRole('tab', { name: 'Library' }).click()
  const add = page.getByRole('button', { name: 'Add document' })
  // Both places are taken before any key is pressed: the tab must end in the same box and the
  // button at the same height.
  const { y } = (await add.boundingBox())!
  const archive = page.getByRole('tab', { name: 'Archive' })
  const place = (await archive.boundingBox())!
  // The focus starts in the list and goes on by Tab alone until it arrives at the Archive tab.
  await page.getByRole('article').first().focus()
  const isFocused = () => archive.evaluate((it) => it === document.activeElement)
  while (!(await isFocused())) {
    await page.keyboard.press('Tab')
  }
  expect(await archive.boundingBox()).toEqual(place)
  expect((await add.boundingBox())!.y).toBe(y)
})

test('a long list that another screen covers draws no more of its rows', async () => {
  const server = await serveApp({ library: 'empty' })
  // The numbers run from 0 to 299, and the list shows Story 0 last, which makes it the mark for
  // the bottom.
  for (const index of range(300)) {
    const document = newDocument({
      url: `https://news.example/${index}`,
      title: `Story ${index}`,
      category: 'article',
      triage_status: 'new',
    })
    server.controls.changeDocument(server.account.email, document.id, document)
  }
  const phone = await openAsPhone(server)
  const { page } = phone
  await phone.tap(page.getByRole('tab', { name: 'Library' }))
  await page.getByRole('article').first().waitFor()
  // The wheel scrolls what lies under the pointer, so that has to be over the list first.
  await page.mouse.move(200, 400)
  const last = page.getByRole('article', { name: 'Story 0', exact: true })
  // The last row isn't in the page until the scrolling comes near it; the pause gives the list
  // time to draw.
  while ((await last.count()) === 0) {
    await page.mouse.wheel(0, 1500)
    await setTimeout(500)
  }
  const { y } = (await last.boundingBox())!
  const cells = page.locator('[data-index]')
  const count = await cells.count()
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  await last.waitFor({ state: 'hidden' })
  // Time in which a covered list could go on drawing. Up to 19 more cells are let pass, far fewer
  // than the 300 rows.
  await setTimeout(2000)
  expect(await cells.count()).toBeLessThan(count + 20)
  await phone.back()
  await expect.poll(async () => (await last.boundingBox())?.y).toBe(y)
})

test('by key, a row that is archived or deleted hands the focus to the next one', async () => {
  const { page } = await openAsPhone(await serveApp())
  await page.getByRole('tab', { name: 'Library' }).click()
  const rows = page.getByRole('article')
  const dialog = page.getByRole('dialog')
  await rows.nth(4).waitFor()
  await rows.nth(3).focus()
  for (const action of ['Archive', 'Delete document', 'Archive']) {
    // Read before the removal: when row 3 goes, row 4 moves up into its index. The next round
    // starts from the focus that this one leaves, without setting it again.
    const next = await rows.nth(4).getAttribute('aria-label')
    await page.keyboard.press('Tab')
    await page.keyboard.press('Enter')
    const button = dialog.getByRole('button', { name: action })
    await button.focus()
    await page.keyboard.press('Enter')
    await expect
      .poll(() => page.evaluate(() => document.activeElement!.ariaLabel), { timeout: 20_000 })
      .toBe(next)
    expect(await rows.nth(3).getAttribute('aria-label')).toBe(next)
  }
})

test('a text from right to left begins at the right, and in the one line that is left for it', async () => {
  const server = await serveApp()
  const summary = 'قالت الوزارة إن المكتبات الجديدة ستفتح أبوابها للقراء كل يوم حتى منتصف الليل'
  const { documents } = await new TestClient(server).pull()
  // Found by its old title, which the change below replaces.
  const { id } = Object.values(documents).find(({ title }) => title === 'A Queue Is a Promise')!
  server.controls.changeDocument(server.account.email, id, {
    // Two lines in any font.
    title:
      'وزارة الثقافة تعلن افتتاح عشر مكتبات عامة جديدة في المدن الصغيرة قبل نهاية العام، وتدعو القراء إلى زيارتها كل يوم',
    summary,
  })
  const { page } = await openAsPhone(server)
  const firstLine = (await page.getByText('وزارة الثقافة').boundingBox())!
  // The text has to end 16 pixels from the right edge: on a screen 400 wide, at 384.
  expect(firstLine.x + firstLine.width).toBeCloseTo(page.viewportSize()!.width - 16)
  // A range over the first four characters tells where the text begins, which the element's own
  // box can't. As plain data from toJSON, both boxes can leave the page.
  const [line, beginning] = await page.getByText(summary).evaluate((element) => {
    const range = new Range()
    range.setStart(element.lastChild!, 0)
    range.setEnd(element.lastChild!, 4)
    return [element, range].map((it) => it.getBoundingClientRect().toJSON() as DOMRect)
  })
  // Less than 20 pixels is the height of a single line. Its beginning must lie inside the box and
  // away from the left edge, so the cut falls at the end of the text.
  expect(line!.height).toBeLessThan(20)
  expect(beginning!.left).toBeGreaterThan(line!.left)
  expect(beginning!.right).toBeLessThanOrEqual(line!.right)
})
