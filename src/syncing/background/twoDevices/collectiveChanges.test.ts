import { describe, expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { FEED_ADDED_EVENT_NAME } from '#/syncing/steeringEvents'
import type { TestClient } from '#/syncing/testClient.node'
import {
  add,
  afterNextPull,
  edit,
  makeDocument,
  markText,
  PUSH,
  remove,
  removeHighlight,
  server,
  setUpDevices,
  shareThreeHighlights,
  signIn,
  syncInTurn,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

const FEED = '01hzzzzzzzzzzzzzzzzzzzfeed'

/** Two devices that both show the posts "saved" and "left" in the Feed. */
async function shareFeed() {
  const [phone, tablet] = [await signIn(), await signIn()]
  await phone.updateState(
    ({ persistent }) => {
      persistent.rssFeeds = { ...persistent.rssFeeds, [FEED]: { name: 'A', url: 'https://a' } }
    },
    { eventName: FEED_ADDED_EVENT_NAME, userInteraction: 'tap' },
  )
  for (const id of ['saved', 'left']) {
    await add(phone, {
      ...makeDocument(id),
      triage_status: 'feed',
      source_specific_data: { rss_feed: FEED },
    } as Document)
  }
  await syncInTurn(phone, tablet)
  return { phone, tablet }
}

async function saveAndAnnotate(client: TestClient) {
  await add(client, markText('saved', 'passage'))
  await edit(client, 'saved', { children: ['passage'], notes: 'To keep' })
  await edit(client, 'saved', {
    triage_status: 'later',
    last_status_update: Date.now(),
    saved_from_feed_at: Date.now(),
  } as Partial<Document>)
  await writeNote(client, 'passage', 'a-thought')
}

const refuseAsTooLarge = (times: number) =>
  times > 0 && server.controls.orderFault({ ...PUSH, status: 413, times })

const unsubscribe = (client: TestClient) => client.removeFeeds([FEED], { userInteraction: 'tap' })

async function expectOnlySavedPost(...clients: TestClient[]) {
  for (const { documents } of clients) {
    expect(await documents.findOne('saved')).toMatchObject({
      children: ['passage'],
      notes: 'To keep',
      shows_in_feed: false,
      triage_status: 'later',
    })
    expect(await documents.findByIds(['passage', 'a-thought'])).toHaveLength(2)
    expect(await documents.findOne('left')).toBeNull()
  }
}

describe('a post that was saved and noted stays when another device unsubscribes from its feed', () => {
  test.each([
    ['before that', syncInTurn],
    ['after that', (tablet: TestClient, phone: TestClient) => syncInTurn(phone, tablet)],
    [
      'while the deletion is on its way',
      async (tablet: TestClient, phone: TestClient) => {
        await phone.sync(1)
        afterNextPull(phone, () => tablet.sync(7))
        await syncInTurn(phone, tablet)
      },
    ],
    [
      'while the deletion gets in between',
      async (tablet: TestClient, phone: TestClient) => {
        afterNextPull(tablet, () => phone.sync(7))
        await syncInTurn(tablet, phone)
      },
    ],
  ])('and is sent %s', async (_, syncAll) => {
    const { phone, tablet } = await shareFeed()
    await saveAndAnnotate(tablet)
    await unsubscribe(phone)
    await syncAll(tablet, phone)
    await expectOnlySavedPost(phone, tablet)
  })
})

test('a post that was saved from the feed and then deleted stays deleted', async () => {
  const { phone, tablet } = await shareFeed()
  phone.goOffline()
  await saveAndAnnotate(phone)
  await remove(phone, ['saved', 'passage', 'a-thought'])
  await phone.documents.clearDeleted()
  phone.goOnline()
  await syncInTurn(phone, tablet)
  expect(await tablet.documents.findByIds(['saved', 'passage'])).toEqual([])
})

test.each<[string, (tablet: TestClient) => unknown, string[]]>([
  ['deleted by hand', (tablet) => remove(tablet, ['left']), ['saved']],
  ['deleted with its feed', unsubscribe, ['left', 'saved']],
])('all posts are saved at once, of which another device has %s', async (_, removeThere, kept) => {
  const { phone, tablet } = await shareFeed()
  await removeThere(tablet)
  await phone.documents.findByIdsAndIncrementalModify(
    ['left', 'saved'],
    (post) => ({ ...post, triage_status: 'later', saved_from_feed_at: Date.now() }) as Document,
    { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
  )
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    const posts = await documents.findByIds(['left', 'saved'])
    expect(posts.map(({ id }) => id).sort()).toEqual(kept)
  }
})

test('a saved post that is deleted by hand stays deleted, though its feed was left meanwhile', async () => {
  const { phone, tablet } = await shareFeed()
  await saveAndAnnotate(tablet)
  await unsubscribe(phone)
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await tablet.sync(3)
  await remove(tablet, ['saved', 'passage', 'a-thought'])
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(['saved', 'passage'])).toEqual([])
  }
})

test.each([
  ['whole', 0],
  ['in parts', 2],
])(
  'a document that another device has moved out of a list outlives the deletion of that list, sent %s',
  async (_, times) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await writeNote(phone, 'first', 'a-thought')
    await add(phone, makeDocument('unmoved'))
    await edit(phone, id, { triage_status: 'new' })
    await syncInTurn(phone, tablet)
    await edit(tablet, id, { triage_status: 'archive', last_status_update: Date.now() })
    const known = [id, 'first', 'second', 'third', 'a-thought']
    await remove(phone, ['unmoved', ...known], 'delete-all-documents-above')
    await tablet.sync(3)
    refuseAsTooLarge(times)
    await phone.sync(16)
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findByIds(known)).map((it) => it.id).sort()).toEqual(known.sort())
      expect(await documents.findOne('unmoved')).toBeNull()
    }
  },
)

test.each([
  ['whole', 0],
  ['in parts', 2],
])(
  'a document that another device has moved out of a list is not moved with that list, sent %s, unless by a switch',
  async (_, times) => {
    const [phone, tablet] = [await signIn(), await signIn()]
    const now = Date.now()
    for (const id of ['moved', 'unmoved', 'switched']) {
      await add(phone, { ...makeDocument(id), last_status_update: now })
    }
    await syncInTurn(phone, tablet)
    await edit(tablet, 'moved', { triage_status: 'later', last_status_update: now + 1 })
    await edit(tablet, 'switched', { triage_status: 'later' })
    await phone.documents.findByIdsAndIncrementalModify(
      ['moved', 'unmoved', 'switched'],
      (document) => ({ ...document, triage_status: 'archive', last_status_update: now + 2 }),
      { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
    )
    await tablet.sync(3)
    refuseAsTooLarge(times)
    await phone.sync(16)
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect(await documents.findOne('moved')).toMatchObject({ triage_status: 'later' })
      expect(await documents.findOne('unmoved')).toMatchObject({ triage_status: 'archive' })
      expect(await documents.findOne('switched')).toMatchObject({ triage_status: 'archive' })
    }
  },
)

test('a tag on a highlight outlives its deletion by a device that has emptied the Trash since', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
  await removeHighlight(phone, 'first')
  await phone.documents.clearDeleted()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(Object.keys((await documents.findOne('first'))?.tags ?? {})).toEqual(['late'])
  }
})
