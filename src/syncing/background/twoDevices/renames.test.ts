import { expect, test } from 'vitest'
import type { TestClient } from '#/syncing/testClient.node'
import { email, server, setUpDevices, signIn, syncInTurn } from '#/syncing/testDevices.node'

setUpDevices({ documents: 5 })

const rename = (client: TestClient) =>
  client.renameTag({
    prevTagName: 'history',
    newTagName: 'antiquity',
    options: { userInteraction: 'tap' },
  })

const ask = (client: TestClient, query: string) =>
  client.updateState(({ persistent }) => void (persistent.filteredViews!['view']!.query = query), {
    eventName: 'query-edited',
    userInteraction: 'tap',
  })

async function shareView(query: string) {
  server.controls.changeState(email, { filteredViews: { view: { id: 'view', name: '', query } } })
  const [phone, tablet] = [await signIn(), await signIn()]
  const expectQuery = (expected: string) =>
    expect([phone, tablet].map((it) => it.persistent.filteredViews!['view']!.query)).toEqual([
      expected,
      expected,
    ])
  return { phone, tablet, expectQuery }
}

test.each(['phone', 'tablet'])(
  'a query that is edited while another device renames its tag, when the %s syncs first',
  async (first) => {
    const { phone, tablet, expectQuery } = await shareView('tag:history AND in:inbox')
    await rename(phone)
    await ask(tablet, 'tag:history AND minutes__lt:30')
    await (first === 'phone' ? syncInTurn(phone, tablet) : syncInTurn(tablet, phone))
    expectQuery('tag:"antiquity" AND minutes__lt:30')
  },
)

test('who takes a renaming back leaves what others have made of the query', async () => {
  const { phone, tablet, expectQuery } = await shareView('tag:history')
  await rename(phone)
  const renaming = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  await ask(tablet, 'tag:"antiquity" AND in:later')
  await syncInTurn(tablet, phone)
  await phone.undo.undoDocumentAction(renaming, 'click')
  await syncInTurn(phone, tablet)
  expectQuery('tag:"history" AND in:later')
})
