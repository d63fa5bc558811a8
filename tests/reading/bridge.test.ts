import { expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './bridgePage'

/** Asks for each method over the bridge, on both portals, and reports what came of it. */
const CURIOUS_PAGE = `<script>
  const outcomes = {}
  function receive({ data }) {
    outcomes[data.correlationId] = data.error ? 'refused' : 'answered ' + JSON.stringify(data.result)
  }
  const post = (message, data) =>
    ReactNativeWebView.postMessage(JSON.stringify({ message, data: { source: 'ContentFrame', ...data } }))
  const names = [
    'getIsChunkingEnabled', 'getCurrentPersistentStateWithDocuments', 'findDocsForParsedDocIds',
    'setProfile', 'constructor', '__proto__', 'getCacheItem', 'clearAllLocalData',
  ]
  for (const portal of ['foreground-contentFrame', 'background-foreground']) {
    for (const propertyName of names) {
      post('portal-' + portal + '__' + propertyName, {
        args: ['clientData'], correlationId: portal + ' ' + propertyName, propertyName,
        initiatorGateName: 'ContentFrame', isEvent: false, isResponse: false,
      })
    }
  }
  setTimeout(() => post('portal-foreground-contentFrame__event__results', {
    isEvent: true, eventName: 'results', argument: outcomes,
  }), 1000)
</script>`

test('a page gets an answer to the few calls that are meant for it, and to no other', async () => {
  const served = await servePage('reading/bridgePage.tsx')
  const page = await (await openBrowser()).newPage()
  await page.goto(served.address)
  await page.evaluate((html) => window.showPage(html), CURIOUS_PAGE)

  await expect
    .poll(() => page.evaluate(() => window.heard))
    .toEqual([
      {
        'foreground-contentFrame getIsChunkingEnabled': expect.stringMatching(/^answered/),
        'foreground-contentFrame getCurrentPersistentStateWithDocuments': 'refused',
        'foreground-contentFrame findDocsForParsedDocIds': 'refused',
        'foreground-contentFrame setProfile': 'refused',
        'foreground-contentFrame constructor': 'refused',
        'foreground-contentFrame __proto__': 'refused',
        'foreground-contentFrame getCacheItem': 'refused',
        'foreground-contentFrame clearAllLocalData': 'refused',
      },
    ])
  served.close()
})
