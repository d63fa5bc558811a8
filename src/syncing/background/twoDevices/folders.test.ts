/*
 * Has one device remove a feed while another files it in a folder, then checks that both end with
 * the folder empty. Both sign in before either change, and they sync only after both are made.
 */
import { expect, test } from 'vitest'
import { createPinnedItem } from '#/documents/feeds/feedFolders'
import { addRssItemToRssFolderFromState } from '#/documents/persistentStateMutators'
import { email, server, setUpDevices, signIn, syncInTurn } from '#/syncing/testDevices.node'

setUpDevices()

test('a folder asks for no feed that another device has left as it was filed there', async () => {
  // The folder and its view are on the server before anyone signs in, so both devices start from
  // the same ones.
  server.controls.changeState(email, {
    filteredViews: { view: { id: 'view', name: 'Folder', query: '', rssFolderId: 'folder' } },
    rssFeeds: { feed: { url: 'https://feeds.example/', name: 'Feed' } },
    rssFoldersAndItems: [{ id: 'folder', filteredViewId: 'view', childrenRssItems: [] }],
  })
  const [phone, tablet] = [await signIn(), await signIn()]
  await phone.removeFeeds(['feed'], { userInteraction: 'tap' })
  await tablet.updateState(
    (state) =>
      addRssItemToRssFolderFromState({
        state,
        rssFolderId: 'folder',
        rssItem: createPinnedItem('feed', 'folder'),
      }),
    { eventName: 'pinned-feed-added', userInteraction: 'tap' },
  )
  await syncInTurn(phone, tablet)
  // toMatchObject also compares the length of arrays, so a child left in the folder fails here.
  for (const { persistent } of [phone, tablet]) {
    expect(persistent).toMatchObject({
      filteredViews: { view: { query: '' } },
      rssFoldersAndItems: [{ childrenRssItems: [] }],
    })
  }
})
