import { expect, test } from 'vitest'
import type { PersistentState } from '#/foundations/stateTypes'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'

test('malformed views, feeds and folders of the server are left out, and no screen goes blank', async () => {
  const server = await serveApp()
  const { controls, account } = server
  const { filteredViews, rssFeeds, rssFoldersAndItems } = controls.readState(
    account.email,
  ) as Partial<PersistentState>
  const [folder, pinned] = rssFoldersAndItems!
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
