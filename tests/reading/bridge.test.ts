/*
 * Shows a document whose script calls the app over its bridge, and compares the outcomes with a
 * fixed list. The script posts 48 requests: eight names on two portals with three tokens. Replies
 * reach its handleIncomingMessage, which files them under portal, name and token. After a second
 * the script sends that record as a "results" event with the known token, and the page built from
 * bridgePage.tsx puts it into window.heard.
 */
import { expect, test } from 'vitest'
import { openBrowser } from '../chromium'
import { servePage } from '../servePage'
import type {} from './bridgePage'

/**
 * Asks for each method over the bridge, on both portals, and reports what came of it. Asks once more
 * as a foreign page inside the document would, which has the bridge but not the token.
 */
const CURIOUS_PAGE = `<script>
  const outcomes = {}
  window.portalGateToForeground = {
    async handleIncomingMessage({ data }) {
      outcomes[data.correlationId] = data.error ? 'refused' : 'answered ' + JSON.stringify(data.result)
    },
  }
  const post = (message, data, instanceToken) =>
    ReactNativeWebView.postMessage(
      JSON.stringify({ message, data: { source: 'ContentFrame', ...data }, instanceToken }),
    )
  const names = [
    'getIsChunkingEnabled', 'getCurrentPersistentStateWithDocuments', 'findDocsForParsedDocIds',
    'setProfile', 'constructor', '__proto__', 'getCacheItem', 'clearAllLocalData',
  ]
  for (const token of ['known', 'guessed', undefined]) {
    for (const portal of ['foreground-contentFrame', 'background-foreground']) {
      for (const propertyName of names) {
        post('portal-' + portal + '__' + propertyName, {
          args: ['clientData'], correlationId: [portal, propertyName, token].join(' '), propertyName,
          initiatorGateName: 'ContentFrame', isEvent: false, isResponse: false,
        }, token)
      }
    }
  }
  setTimeout(() => post('portal-foreground-contentFrame__event__results', {
    isEvent: true, eventName: 'results', argument: outcomes,
  }, 'known'), 1000)
</script>`

test('a page gets an answer to the few calls that are meant for it, and to no other', async () => {
  const served = await servePage('reading/bridgePage.tsx')
  const page = await (await openBrowser()).newPage()
  await page.goto(served.address)
  // The function runs inside the browser and can't see this module's constants, so the HTML goes
  // along as an argument.
  await page.evaluate((html) => window.showPage(html), CURIOUS_PAGE)

  // A refusal is a reply too, while a request that got no reply leaves no key. Eight keys for 48
  // requests therefore mean that the other portal and the other two tokens met with silence. A
  // reply to one of those 40 would add a key and fail the comparison.
  await expect
    .poll(() => page.evaluate(() => window.heard))
    .toEqual([
      {
        'foreground-contentFrame getIsChunkingEnabled known': expect.stringMatching(/^answered/),
        'foreground-contentFrame getCurrentPersistentStateWithDocuments known': 'refused',
        'foreground-contentFrame findDocsForParsedDocIds known': 'refused',
        'foreground-contentFrame setProfile known': 'refused',
        'foreground-contentFrame constructor known': 'refused',
        'foreground-contentFrame __proto__ known': 'refused',
        'foreground-contentFrame getCacheItem known': 'refused',
        'foreground-contentFrame clearAllLocalData known': 'refused',
      },
    ])
  served.close()
})
