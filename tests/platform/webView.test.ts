/*
 * Shows pages in the app's web view inside Chromium and checks what can pass between them and the
 * app. `show` renders a page from an HTML string, and the callbacks of the view append what they
 * are told to `window.heard`, which the tests poll from outside. All tests share one browser page;
 * loading it anew before each test empties that list and removes the former view. Order in the
 * list is compared only where a test depends on it.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './webViewPage'

let served: Awaited<ReturnType<typeof servePage>>
let page: Page

beforeAll(async () => {
  served = await servePage('platform/webViewPage.tsx')
  page = await (await openBrowser()).newPage()
})
afterAll(() => served.close())
beforeEach(async () => {
  await page.goto(served.address)
})

const heard = () => page.evaluate(() => window.heard)
const show = (html: string) => page.evaluate((html) => window.webView.show({ html }), html)

test('the page and the app talk over the bridge, from the first script on', async () => {
  await show(`<!doctype html><html><head><script>
    ReactNativeWebView.postMessage('early')
    function answer(text) { ReactNativeWebView.postMessage('got ' + text) }
  </script></head><body></body></html>`)
  // In either order: the message takes a port of its own.
  await expect.poll(async () => (await heard()).sort()).toEqual(['load', 'message early'])

  // `answer` is declared by a script of the shown page, so this succeeds only if injected code
  // runs in that page's global scope.
  await page.evaluate(() => window.webView.inject('const word = "hello"; answer(word)'))
  await expect.poll(heard).toContain('message got hello')
})

test('a hostile page reaches neither storage nor the window around it', async () => {
  await page.evaluate(() => {
    localStorage.setItem('secret', 'topsecret')
    // biome-ignore lint/suspicious/noDocumentCookie: the older interface is what a page would try
    document.cookie = 'session=topsecret'
  })
  // Runs inside the shown page. Each attempt reports its value if it works and 'refused' if it
  // throws or rejects, and all results travel in one message. An attempt that got through would
  // therefore appear by name, for example as 'files: opened'.
  await show(`<script>
    const attempts = {
      localStorage: () => localStorage.getItem('secret'),
      cookie: () => document.cookie || 'none',
      indexedDB: () => new Promise((resolve, reject) => {
        const request = indexedDB.open('ombrel-secrets')
        request.onsuccess = () => resolve('opened')
        request.onerror = () => reject(request.error)
      }),
      files: async () => { await navigator.storage.getDirectory(); return 'opened' },
      parentDocument: () => parent.document.title,
      parentApp: () => parent.webView.inject,
      topNavigation: () => { top.location = 'about:blank'; return 'gone' },
      serverAsUser: async () => (await fetch('${served.address}/', { credentials: 'include' })).text(),
    }
    ;(async () => {
      const results = []
      for (const [name, attempt] of Object.entries(attempts)) {
        try { results.push(name + ': ' + await attempt()) } catch { results.push(name + ': refused') }
      }
      ReactNativeWebView.postMessage(results.join(', '))
    })()
  </script>`)
  await expect
    .poll(heard)
    .toContain(
      'message localStorage: refused, cookie: refused, indexedDB: refused, files: refused, ' +
        'parentDocument: refused, parentApp: refused, topNavigation: refused, serverAsUser: refused',
    )
})

test('only the page itself is heard: no other frame, no window message, no second port', async () => {
  // Tries to pass for the bridge in several ways: it hands the top window a port of its own, posts
  // a bare window message, writes to its own port and calls the bridge of its parent. The last is
  // wrapped in `try`, since reaching into the parent may throw and the script has to go on.
  const forgery = `
    const { port1, port2 } = new MessageChannel()
    top.postMessage('bridge', '*', [port2])
    top.postMessage('forged', '*')
    port1.postMessage('forged')
    try { parent.ReactNativeWebView.postMessage('forged') } catch {}`
  // The forgery runs both in a nested frame and in the page itself. The page sends 'own' on its
  // load event, which waits for the nested frame, so the frame's attempts were made before that.
  await show(`<iframe srcdoc="<script>${forgery}</script>"></iframe>
    <script>${forgery}; addEventListener('load', () => ReactNativeWebView.postMessage('own'))</script>`)
  await expect.poll(heard).toContain('load')
  // 'load' is left out because its place relative to the message is not fixed. The remaining list
  // is compared as a whole, so one forged message more would fail the test.
  expect((await heard()).filter((text) => text !== 'load')).toEqual(['message own'])
})

test('a link that leads away is told to the app, and the page stays', async () => {
  await show(`<a href="https://elsewhere.example/">Still here</a>`)
  const link = page.frameLocator('iframe').getByText('Still here')
  await link.click()
  await expect.poll(heard).toContain('navigate https://elsewhere.example/')
  // The app's callback answers false to the navigation, so the text of the link must still be on
  // the screen.
  expect(await link.isVisible()).toBe(true)
})

test('a document that takes the place of the page gets no bridge', async () => {
  // Answers for the foreign address within the test. The document offers a port just as the
  // forgeries above do, but this time from the view's own frame.
  await page.route('https://elsewhere.example/', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<script>
        const { port1, port2 } = new MessageChannel()
        port1.postMessage('forged')
        parent.postMessage('bridge', '*', [port2])
      </script>`,
    }),
  )
  // The navigation starts after the load event, so the first page has its bridge and is heard as
  // 'load' before it is replaced.
  await show(
    `<script>addEventListener('load', () => { location = 'https://elsewhere.example/' })</script>`,
  )
  await expect.poll(heard).toContain('gone')
  // The exact list shows two things: the port of the second document was not taken, and its
  // arrival did not count as another 'load'.
  expect(await heard()).toEqual(['load', 'gone'])
})

test('a page of our server hands the app the links that are meant for it', async () => {
  // Shown by address and not as a string, this page shares the origin of the app. It can therefore
  // name `location.origin` as the target of its message.
  await page.route('**/done', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<script>parent.postMessage({ type: 'app-link', url: 'tallvane://done' }, location.origin)</script>`,
    }),
  )
  await page.evaluate(() => window.webView.show({ uri: '/done' }))
  await expect.poll(heard).toContain('navigate tallvane://done')
})
