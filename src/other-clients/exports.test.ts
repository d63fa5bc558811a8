/*
 * Tries the exports against a test server with a signed-in account and a test library, both shared
 * by the tests. The feed list is built from the persistent state, while the documents, files and
 * templates are answered by the server.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import {
  exportDocuments,
  exportFiles,
  exportOPML,
  templateValidation,
} from '#/other-clients/exports'
import { provideTestServer } from '../../server/testClient'

// Vitest lifts this call above the imports, before account exists. That works because the address
// is read only when the inner function is called.
vi.mock('#/foundations/network/serverBaseUrl', () => ({
  getServerBaseUrl: () => account.server.address,
}))
const account = provideTestServer()

let library: TestLibrary
beforeAll(async () => {
  library = await startTestLibrary()
  // The requests need a session, so this has to be stored before the first export.
  await sessionIdStore.set(account.server.controls.signIn(account.server.account.email))
})

test('feeds come with the views that name them, and with their odd characters escaped', async () => {
  // "f1" is named by both views in different spellings and gets both as categories. "f2" appears
  // only under the key in capitals, which does not count, so Tides has no category.
  library.setPersistentState({
    rssFeeds: {
      f1: { name: 'Salt & "Pepper" <3', url: 'https://a.example/?a=1&b=2' },
      f2: { name: 'Tides', url: 'https://b.example/' },
    },
    filteredViews: {
      v1: { id: 'v1', name: 'Food', query: 'rssSource:"f1"' },
      v2: { id: 'v2', name: 'Daily', query: 'rss_source:f1 OR RSSSOURCE:f2' },
    },
  })
  // The first six lines are the head of the file and are left out of the comparison.
  expect((await exportOPML())?.split('\n').slice(6)).toEqual([
    '<outline text="Feeds" title="Feeds">',
    '  <outline title="Salt &amp; &quot;Pepper&quot; &lt;3" category="Food,Daily" type="rss" xmlUrl="https://a.example/?a=1&amp;b=2" />',
    '  <outline title="Tides" type="rss" xmlUrl="https://b.example/" />',
    '</outline>',
    '</body>',
    '</opml>',
  ])
})

test('documents and uploads come by mail, and a template is tried before it is kept', async () => {
  const answer = 'The download link is on its way to you.'
  expect([await exportDocuments(), await exportFiles()]).toEqual([answer, answer])
  expect(await templateValidation('{{ title }}')).toEqual({ valid: true })
  // A placeholder that is never closed makes the promise reject, rather than resolve with a
  // negative answer.
  await expect(templateValidation('{{ title')).rejects.toThrow()
})
