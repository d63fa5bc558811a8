/*
 * Puts malformed records on the server and checks that the app still shows the rest. Both tests
 * end on phone.errors, where the page's uncaught errors gather.
 */
import { expect, test } from 'vitest'
import type { PersistentState } from '#/foundations/stateTypes'
import { idOf } from '../../server/sample-library/sampleShelf'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'

test('malformed views, feeds and folders of the server are left out, and no screen goes blank', async () => {
  const server = await serveApp()
  const { controls, account } = server
  const { filteredViews, rssFeeds, rssFoldersAndItems } = controls.readState(
    account.email,
  ) as Partial<PersistentState>
  const [folder, pinned] = rssFoldersAndItems!
  // The sound entries stay beside the malformed ones, so there is something left to show. It
  // happens before the phone opens, and the first load already meets them.
  controls.changeState(account.email, {
    filteredViews: { ...filteredViews, half: { splitBy: 'seen' } },
    rssFeeds: { ...rssFeeds, half: { description: 'Nothing else' } },
    rssFoldersAndItems: [folder, { ...pinned, childrenRssItems: { 2: pinned } }, null],
  })

  const phone = await openAsPhone(server)
  const tab = (name: string) => phone.page.getByRole('tab', { name })
  await phone.tap(tab('Search'))
  await phone.sees('Search your Library')
  await phone.tap(tab('Feed'))
  await phone.tap('Open menu')
  await phone.sees('Science & kitchen')
  expect(phone.errors).toEqual([])
})

test('a malformed document takes nothing but itself away, whether it comes first or later', async () => {
  const server = await serveApp()
  const change = (name: string, malformed: object) =>
    server.controls.changeDocument(server.account.email, idOf(name), malformed)
  const report = 'How Quiet Is a Library? A Year of Measurements'
  // The null in the overrides must not hide the title: the report is looked for under its own
  // name.
  change(report, { overrides: { title: null }, tags: { x: null } })

  const phone = await openAsPhone(server)
  await phone.tap('Library')
  await phone.sees(report)
  // This one comes while the app is running, and leaveAndReturn makes the app ask for it. A title
  // that is an object shows as "No title".
  change('https://smallhours.example/what-a-glacier-sounds-like', { title: {}, tags: { x: null } })
  await phone.leaveAndReturn()
  await phone.sees('No title')
  expect(phone.errors).toEqual([])
})
