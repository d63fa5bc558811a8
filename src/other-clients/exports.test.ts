import { beforeAll, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { exportOPML } from '#/other-clients/exports'

let library: TestLibrary
beforeAll(async () => {
  library = await startTestLibrary()
})

test('feeds come with the views that name them, and with their odd characters escaped', async () => {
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
  expect((await exportOPML())?.split('\n').slice(6)).toEqual([
    '<outline text="Feeds" title="Feeds">',
    '  <outline title="Salt &amp; &quot;Pepper&quot; &lt;3" category="Food,Daily" type="rss" xmlUrl="https://a.example/?a=1&amp;b=2" />',
    '  <outline title="Tides" type="rss" xmlUrl="https://b.example/" />',
    '</outline>',
    '</body>',
    '</opml>',
  ])
})
