/*
 * Runs the app on an emulated phone and checks that texts open and close properly when conditions
 * are poor: after a reload, offline, with page assets that are late or refused, or beside a long
 * import. Each test starts its own server and phone, so none depends on what another left behind.
 * Where a place in the text matters, the line on the screen is read before leaving and polled for
 * after coming back, since it may settle only some time after the text shows.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveSite } from '../../server/testSite'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'
import { closeText, openText } from './byFinger'
import { getText } from './reader'

const TITLE = 'How Maps Learned to Admit What They Don’t Know'

/** Longer than a reader has to rest at a place before it is saved. */
const REST_MS = 2500

/** The first words from a little below the bar on, and how far down the screen their line stands. */
const getLineOnScreen = (page: Page) =>
  getText(page)
    .locator('body')
    .evaluate(() => {
      // Between two paragraphs there are none.
      for (let y = 250; y < innerHeight; y += 10) {
        // The range is collapsed at the letter found there, so the slice leaves the rest of its
        // text node and the rectangle is that of the line, not of the paragraph.
        const range = document.caretRangeFromPoint(120, y)!
        const text = range.startContainer.textContent!.slice(range.startOffset)
        if (text) return { text, top: Math.round(range.getBoundingClientRect().top) }
      }
      return undefined
    })

test('a document opens again at the line where it was left, also after a reload and offline', async () => {
  const phone = await openAsPhone(await serveApp())
  const { page } = phone
  await openText(phone, TITLE)
  await phone.sees(getText(page).getByRole('heading', { name: TITLE }))
  // The opened summary makes the text above the line longer. The place is found again only if the
  // summary comes back open too, which is checked after the reload.
  await phone.tap(getText(page).locator('#summary-toggle'))
  for (let stroke = 0; stroke < 3; stroke++) {
    await phone.finger.scroll({ x: 200, y: 700 }, { x: 200, y: 200 })
  }
  await page.waitForTimeout(REST_MS)
  const left = await getLineOnScreen(page)
  // Two screens without words would otherwise compare as equal further down, undefined with
  // undefined.
  expect(left).toBeDefined()

  await closeText(phone)
  await openText(phone, TITLE)
  await expect.poll(() => getLineOnScreen(page)).toEqual(left)

  await page.reload()
  await openText(phone, TITLE)
  await expect.poll(() => getLineOnScreen(page)).toEqual(left)
  expect(await getText(page).locator('.summary-container-expanded').count()).toBe(1)

  await closeText(phone)
  // The connection goes while the app is already running, so just the opening has to manage
  // without it.
  await page.context().setOffline(true)
  await openText(phone, TITLE)
  await expect.poll(() => getLineOnScreen(page)).toEqual(left)
})

test('pictures of an open text that were missed without a connection come when it is back', async () => {
  const phone = await openAsPhone(await serveApp())
  const { page } = phone
  await page.route('**/pictures/**', (route) => route.abort())
  await openText(phone, TITLE)
  const picture = getText(page).locator('#document-text-content img').first()
  // Gives false while the picture is loading, 0 once it has failed and its width once it is there.
  // Polling for 0 therefore waits for the failure itself.
  const getWidth = () => picture.evaluate((it: HTMLImageElement) => it.complete && it.naturalWidth)
  await expect.poll(getWidth).toBe(0)
  await page.unroute('**/pictures/**')
  // Only the route was blocked and the browser never went offline, so it sends no such event by
  // itself.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(getWidth).toBeGreaterThan(0)
})

test('Back closes a document that was opened before any page could be shown', async () => {
  let load = () => {}
  const loading = new Promise<void>((resolve) => {
    load = resolve
  })
  const prepare = (page: Page) =>
    page.route(/pageAssets/, async (route) => {
      // Holds back the assets until load() is called, which happens after the second title was
      // tapped. The first document, left by Back, must not turn up then.
      await loading
      await route.continue()
    })
  const phone = await openAsPhone(await serveApp(), { prepare })
  await phone.tap(TITLE)
  await phone.back()
  await phone.tap('A Queue Is a Promise')
  load()
  await phone.sees(getText(phone.page).getByRole('heading', { name: 'A Queue Is a Promise' }))
})

test('without a connection just after the start the list stays, and documents open once it is back', async () => {
  const prepare = (page: Page) => page.route(/pageAssets/, (route) => route.abort())
  const phone = await openAsPhone(await serveApp(), { prepare })
  await phone.tap(TITLE)
  await phone.sees('Try again')
  await phone.back()
  await phone.sees(TITLE)
  await phone.page.unroute(/pageAssets/)
  await phone.tap(TITLE)
  await phone.sees(getText(phone.page).getByRole('heading', { name: TITLE }))
})

test('one press of Back closes a document that is still sliding in', async () => {
  const phone = await openAsPhone(await serveApp())
  for (let time = 0; time < 3; time++) {
    await phone.tap(TITLE)
    // Being attached is enough here. Waiting for more could let the slide end before Back is
    // pressed.
    await phone.page
      .locator('[data-testid=backButton]:not([aria-hidden=true] *)')
      .first()
      .waitFor({ state: 'attached' })
    await phone.back()
    await phone.sees(phone.page.getByRole('button', { name: 'Library actions' }))
  }
})

test('what is opened of a long list that was imported is read before the rest', async () => {
  // Each page takes a second, so 150 of them read one after another would take two and a half
  // minutes.
  const site = await serveSite((request, response) => {
    const page = `<title>Page</title><article><p>${`Text of ${request.url}. `.repeat(30)}</p></article>`
    setTimeout(() => response.end(page), 1000)
  })
  const server = await serveApp()
  const links = Array.from({ length: 150 }, (_, day) => {
    // The links are a day apart, which makes Link 149 the newest.
    return `${site.address}/${day},Link ${day},,Unread,${1_388_534_400 + day * 86_400},[]`
  })
  const list = new File(
    [['URL,Title,Selection,Folder,Timestamp,Tags', ...links].join('\n')],
    'a.csv',
  )
  const body = new FormData()
  body.append('instapaper_csv_file', list)
  await new TestClient(server).fetch('/ombrel/instapaper_csv/', { method: 'POST', body })
  const phone = await openAsPhone(server)
  await phone.tap('Later')
  await openText(phone, 'Link 149')
  await phone.sees(getText(phone.page).getByText('Text of /149.'))
  site.close()
})
