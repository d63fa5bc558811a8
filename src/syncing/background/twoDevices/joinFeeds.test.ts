/*
 * Checks that one address added on two devices before they sync ends as a single feed, while a
 * longer address with the same beginning stays separate.
 */
import { expect, test } from 'vitest'
import { server, setUpDevices, signIn, syncInTurn } from '#/syncing/testDevices.node'

setUpDevices()

test('an address to which two devices subscribe without knowing of each other is one feed', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const url = `${server.address}/samples/feeds/both`
  const options = { userInteraction: 'tap' }
  await phone.addFeed({ url }, options)
  await tablet.addFeed({ url, name: 'Both' }, options)
  await tablet.addFeed({ url: `${url}/other` }, options)
  await syncInTurn(phone, tablet)
  for (const { persistent } of [phone, tablet]) {
    const urls = Object.values(persistent.rssFeeds!).map((feed) => feed.url)
    // The filter keeps repeated addresses, so a second feed for the same one would fail here.
    expect(urls.filter((it) => it.startsWith(url)).sort()).toEqual([url, `${url}/other`])
  }
})
