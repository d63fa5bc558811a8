import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeDevice, startClient, type TestClient } from '#/syncing/testClient.node'
import { type RunningServer, startServer } from '../../server/startServer'

const dataFolder = mkdtempSync(join(tmpdir(), 'ombrel-syncing-'))
let server: RunningServer
let email: string

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  server = await startServer({ port: 0, dataFolder, library: { documents: 250 }, pageSize: 100 })
  email = server.account.email
})
afterAll(async () => {
  await server.close()
  rmSync(dataFolder, { recursive: true })
  vi.useRealTimers()
})
beforeEach(async () => {
  await server.controls.reset()
  server.controls.setPageSize(100)
  server.controls.changeState(email, { home: { views: [] } })
})

const openClients: TestClient[] = []
afterEach(async () => {
  await Promise.all(openClients.splice(0).map((client) => client.close()))
})

async function start(
  device = makeDevice(),
  sessionId = server.controls.signIn(email),
): Promise<TestClient> {
  const client = await startClient({ address: server.address, device, sessionId })
  openClients.push(client)
  return client
}

async function signIn(device = makeDevice()): Promise<TestClient> {
  const client = await start(device)
  await client.setUp()
  return client
}

/** All that syncs, as the device has it. */
async function readLibrary(client: TestClient) {
  const documents = await client.documents.findAll()
  return {
    ...client.persistent,
    documents: Object.fromEntries(
      documents.map((document) => [document.id, removeNonSyncingProperties(document)]),
    ),
  }
}

/** The same, as the server has it. */
async function readServerLibrary() {
  const response = await fetch(`${server.address}/ombrel/api/state/?schemaVersion=10`, {
    headers: { MOBILESESSION: server.controls.signIn(email) },
  })
  const { meta, ...library } = await response.json()
  expect(meta.pagination_next_start_id).toBeUndefined()
  return library
}

/** What a person does: each is one write, recorded, queued and undoable. */
const edit = (client: TestClient, id: string, changes: Partial<Document>) =>
  client.documents.findOneAndIncrementalPatch(id, changes, {
    eventName: 'document-edited',
    userInteraction: 'tap',
  })
const add = (client: TestClient, document: Document) =>
  client.documents.incrementalUpsert(document, {
    eventName: 'document-added',
    userInteraction: 'tap',
  })
const remove = (client: TestClient, ids: string[]) =>
  client.documents.deleteByIds(ids, { eventName: 'documents-removed', userInteraction: 'tap' })
const pinView = (client: TestClient, id: string) =>
  client.updateState(({ persistent }) => void persistent.home!.views.push(id), {
    eventName: 'view-pinned',
    userInteraction: 'tap',
  })

const makeDocument = (id: string): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  title: `Saved as ${id}`,
  triage_status: 'new',
  children: [],
  tags: {},
})

test('the first download brings the whole library, and nothing is left to do after it', async () => {
  const client = await signIn()
  server.controls.setPageSize(1000)
  expect(await readLibrary(client)).toEqual(await readServerLibrary())
  expect(client.indexedDocuments).toHaveLength(250)
  await client.sync()
  expect(await client.syncer.records.getAllUpdatesFromDisk(1)).toEqual([])
  expect(server.controls.events()).toEqual([])
})

test('two clients that change the same library, offline in turns, end with the same one', async () => {
  const phone = await signIn()
  const tablet = await signIn()
  const [a, b, c, d] = (await phone.documents.findAllIds()) as [string, string, string, string]

  phone.goOffline()
  await edit(phone, a, {
    title: 'Named on the phone',
    tags: { x: { name: 'x', created: 1_700_000_000_000 } },
  })
  await remove(phone, [b])
  await add(phone, makeDocument('from-phone'))
  await pinView(phone, 'phone-view')
  await edit(tablet, a, { notes: 'Noted on the tablet', title: 'Named on the tablet' })
  await edit(tablet, b, { title: 'Changed, though removed elsewhere' })
  await edit(tablet, c, { children: ['tablet-1', 'tablet-2'] })
  await pinView(tablet, 'tablet-view')
  await tablet.sync()
  await phone.sync()
  expect((await phone.documents.findOne(a))?.title).toBe('Named on the phone')

  tablet.goOffline()
  phone.goOnline()
  await edit(tablet, c, { children: ['tablet-1', 'tablet-2', 'tablet-3'] })
  await remove(tablet, [d])
  await phone.sync()
  await edit(phone, c, { children: ['tablet-2'] })
  await pinView(phone, 'second-phone-view')
  await phone.sync()
  tablet.goOnline()
  await tablet.sync(3)
  await phone.sync(3)

  server.controls.setPageSize(1000)
  const library = await readServerLibrary()
  expect(await readLibrary(phone)).toEqual(library)
  expect(await readLibrary(tablet)).toEqual(library)
  expect(library.documents[a]).toMatchObject({
    title: 'Named on the phone',
    notes: 'Noted on the tablet',
    tags: { x: { name: 'x' } },
  })
  expect(library.documents['from-phone']).toBeDefined()
  expect(library.documents[d]).toBeUndefined()
  expect(library.home.views.toSorted()).toEqual(['phone-view', 'second-phone-view', 'tablet-view'])
})

test('a record that two clients make at the same time holds what both put into it', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const addFeed = (client: TestClient, id: string) =>
    client.updateState(
      ({ persistent }) => {
        persistent.rssFeeds ??= {}
        persistent.rssFeeds[id] = { url: `https://${id}.example`, name: id }
      },
      { eventName: 'feed-added', userInteraction: 'tap' },
    )
  const feedsOf = (client: TestClient) => Object.keys(client.persistent.rssFeeds ?? {}).sort()

  phone.goOffline()
  await addFeed(phone, 'from-phone')
  await addFeed(tablet, 'from-tablet')
  await tablet.sync()
  phone.goOnline()
  await phone.sync(3)
  await tablet.sync(3)
  expect([feedsOf(phone), feedsOf(tablet)]).toEqual(Array(2).fill(['from-phone', 'from-tablet']))

  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'click')
  await phone.sync(3)
  await tablet.sync(3)
  expect([feedsOf(phone), feedsOf(tablet)]).toEqual(Array(2).fill(['from-tablet']))
})

test('tags that are added offline pass to the highlight that theirs was merged into', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [parent] = (await phone.documents.findAllIds()) as [string]
  const makeTags = (...names: string[]) =>
    Object.fromEntries(names.map((name) => [name, { name, created: Date.now() }]))
  const known = makeTags('taken off')
  const highlight = { category: 'highlight', parent } as const
  await add(phone, { ...makeDocument('one'), ...highlight, content: 'One', tags: {} } as Document)
  await add(phone, {
    ...makeDocument('two'),
    ...highlight,
    content: 'two',
    tags: known,
  } as Document)
  await phone.sync(2)
  await tablet.sync(3)

  phone.goOffline()
  await edit(phone, 'one', { tags: makeTags('own') })
  await edit(phone, 'two', { tags: { ...known, ...makeTags('and/or') } })
  await edit(tablet, 'one', { content: 'One two', tags: known })
  await remove(tablet, ['two'])
  await edit(tablet, 'one', { tags: {} })
  await tablet.sync()
  phone.goOnline()
  await phone.sync(5)
  await tablet.sync(5)
  for (const client of [phone, tablet]) {
    const { tags } = (await client.documents.findOne('one'))!
    expect(Object.keys(tags!).sort()).toEqual(['and/or', 'own'])
  }
})

test.each([
  ['at its place', '0/2:0,0/4:9', ['note']],
  ['before it', '0/2:0,0/2:18', []],
  ['behind it', '0/5:0,0/5:18', []],
])(
  'a note on a highlight that is gone, and a longer one with its words %s',
  async (_, location, children) => {
    const [phone, tablet] = [await signIn(), await signIn()]
    const [parent] = (await phone.documents.findAllIds()) as [string]
    const makeHighlight = (id: string, content: string, location: string) =>
      ({ ...makeDocument(id), category: 'highlight', parent, content, location }) as Document
    await add(phone, makeHighlight('gone', 'the map', '0/4:0,0/4:7'))
    await phone.sync(2)
    await tablet.sync(3)

    phone.goOffline()
    await add(phone, { ...makeDocument('note'), category: 'note', parent: 'gone' } as Document)
    await remove(tablet, ['gone'])
    await add(tablet, makeHighlight('longer', 'and so the map was', location))
    await tablet.sync()
    phone.goOnline()
    await phone.sync(5)
    expect((await phone.documents.findOne('longer'))?.children).toEqual(children)
  },
)

test('a note that is replaced during a slow pull is not listed again', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  await edit(client, id, { children: ['old'] })
  const { puller } = client.syncer
  const pull = puller.pullLatestStateFromCloud.bind(puller)
  vi.spyOn(puller, 'pullLatestStateFromCloud').mockImplementationOnce(async (...args) => {
    const answer = await pull(...args)
    await edit(client, id, { children: ['new'] })
    return answer
  })
  await client.sync(5)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['new'])
})

/** Two clients that both know a document with the highlights "first", "second" and "third". */
async function shareThreeHighlights() {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  const children = ['first', 'second', 'third']
  for (const name of children) {
    await add(phone, { ...makeDocument(name), category: 'highlight', parent: id } as Document)
  }
  await edit(phone, id, { children })
  await phone.sync(2)
  await tablet.sync(3)
  return { phone, tablet, id }
}

test('a highlight stays in its document when two clients delete others by their place', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  phone.goOffline()
  await edit(phone, id, { children: ['first', 'third'] })
  await remove(phone, ['second'])
  await edit(tablet, id, { children: ['second', 'third'] })
  await remove(tablet, ['first'])
  await tablet.sync()
  phone.goOnline()
  await phone.sync(5)
  await tablet.sync(5)
  for (const client of [phone, tablet]) {
    expect((await client.documents.findOne(id))?.children).toEqual(['third'])
  }
})

test('a highlight deleted a while ago is not listed again by a client that had not heard of it', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  phone.goOffline()
  await edit(phone, id, { children: ['second', 'third'] })
  await remove(phone, ['first'])
  await edit(tablet, id, { children: ['first', 'third'] })
  await remove(tablet, ['second'])
  await tablet.sync(5)
  await tablet.sync(5)
  phone.goOnline()
  // The phone sends its change, and is put away before it pulls.
  const pull = vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await phone.sync(2)
  await tablet.sync(5)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['third'])

  pull.mockRestore()
  await phone.sync(5)
  await tablet.sync(5)
  for (const client of [phone, tablet]) {
    expect((await client.documents.findOne(id))?.children).toEqual(['third'])
  }
})

test.each([1, 2, 14, 29])('whatever two clients do, and in which order (%i)', async (seed) => {
  let last = seed
  const random = (limit: number): number => {
    last = (last * 48_271) % 2_147_483_647
    return last % limit
  }
  const devices = [makeDevice(), makeDevice()]
  const clients = [await signIn(devices[0]), await signIn(devices[1])]
  const ids = (await clients[0]!.documents.findAllIds()).slice(0, 8)

  const act = async (client: TestClient): Promise<unknown> => {
    const id = ids[random(ids.length)]!
    const document = await client.documents.findOne(id)
    const children = document?.children ?? []
    const lastEvent = client.lastEvent()
    const actions: (() => unknown)[] = [
      () => document && edit(client, id, { title: `Title ${random(1000)}` }),
      () => document && edit(client, id, { children: [`child-${random(1000)}`, ...children] }),
      () => document && edit(client, id, { children: children.slice(1) }),
      () => (document ? remove(client, [id]) : add(client, makeDocument(id))),
      () => pinView(client, `view-${random(1000)}`),
      () => lastEvent && client.undo.undoDocumentAction(lastEvent, 'click'),
    ]
    return actions[random(actions.length)]!()
  }
  for (let step = 0; step < 40; step++) {
    const client = clients[random(2)]!
    random(3) === 0 ? client.goOffline() : client.goOnline()
    await act(client)
    client.syncer.records.cachedUpdatesStats.updates = random(5) === 0 ? 100 : 0
    // What is done while the client syncs must not get lost either.
    await Promise.all([client.sync(random(2)), act(client)])
  }
  for (const client of [...clients, ...clients]) {
    client.goOnline()
    await client.sync(12)
  }

  server.controls.setPageSize(1000)
  const library = await readServerLibrary()
  for (const [index, client] of clients.entries()) {
    expect(await readLibrary(client)).toEqual(library)
    await client.close()
    const restarted = await start(devices[index])
    restarted.goOffline()
    await restarted.setUp()
    expect(await readLibrary(restarted)).toEqual(library)
  }
})

const PUSH = { method: 'POST', path: '/ombrel/api/state/update/' }

test.each([
  ['the server fails', { ...PUSH, status: 500 }],
  ['the connection drops before the server has the changes', { ...PUSH, dropConnection: 'before' }],
  ['the connection drops after the server has the changes', { ...PUSH, dropConnection: 'after' }],
  ['the request is too large', { ...PUSH, status: 413, moreEventsThan: 2, times: 'always' }],
] as const)('changes arrive once and in order although %s', async (_name, fault) => {
  const client = await signIn()
  server.controls.orderFault(fault)
  for (const name of ['a', 'b', 'c', 'd', 'e']) {
    await pinView(client, name)
  }
  await client.sync(16)
  expect(server.controls.readState(email).home).toEqual({ views: ['a', 'b', 'c', 'd', 'e'] })
  expect(await client.syncer.pusher.foregroundToServerUpdatesStillQueued()).toBe(0)
})

const push = (client: TestClient) => client.sync()
const merge = (client: TestClient) => {
  client.syncer.records.cachedUpdatesStats.updates = 100
  return client.syncer.cachedState.maybeMergeUpdatesIntoCachedState()
}

test('a failed push is tried again after one second, then every ten', async () => {
  const client = await signIn()
  server.controls.orderFault({ ...PUSH, status: 503, times: 3 })
  await pinView(client, 'a')
  const pushCounts: number[] = []
  for (let second = 0; second < 24; second++) {
    await client.sync(1)
    pushCounts.push(server.controls.requests().filter(({ method }) => method === 'POST').length)
  }
  const attempts = [1, 2, 3, 4].map((count) => pushCounts.indexOf(count))
  expect(attempts).toEqual([0, 1, 11, 21])
})

test.each([
  ['a push that the server has accepted is noted', push, 'putUpdates'],
  ['the merged state is stored', merge, 'setKeyValuePairs'],
  ['the merged updates are removed', merge, 'deleteUpdates'],
] as const)('a kill before %s costs and doubles nothing', async (_name, act, nextStep) => {
  const device = makeDevice()
  const client = await signIn(device)
  await pinView(client, 'first')
  await client.sync()
  await pinView(client, 'second')
  await new Promise<void>((resolve) => {
    client.syncer.records[nextStep] = () => {
      resolve()
      return new Promise(() => {})
    }
    act(client)
  })

  const restarted = await start(device)
  restarted.goOffline()
  await restarted.setUp()
  expect(restarted.persistent.home).toEqual({ views: ['first', 'second'] })
  restarted.goOnline()
  await restarted.sync()
  expect(restarted.persistent.home).toEqual({ views: ['first', 'second'] })
  expect(server.controls.readState(email).home).toEqual({ views: ['first', 'second'] })
})

test('a first download that broke off starts afresh', async () => {
  const device = makeDevice()
  const client = await start(device)
  server.controls.orderFault({ path: '/ombrel/api/state/', skip: 2, status: 500 })
  await expect(client.setUp()).rejects.toThrow('500')
  const [staleId, changedId] = (await client.documents.findAllIds()) as [string, string]
  server.controls.changeDocument(email, staleId, { deleted_at: Date.now() })
  server.controls.changeDocument(email, changedId, { title: 'Changed meanwhile' })

  const restarted = await signIn(device)
  server.controls.setPageSize(1000)
  expect(await readLibrary(restarted)).toEqual(await readServerLibrary())
})

test('an update that cannot be read does not hold up the others', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  client.goOffline()
  await client.database.collections.state_syncing_updates.bulkUpsert(
    [{ id: '0', sentToServer: 0, value: '{"patch": [{"op"' }],
    {},
  )
  await pinView(client, 'first')
  client.goOnline()
  await client.sync()
  expect(server.controls.readState(email).home).toEqual({ views: ['first'] })
})

test('a library whose cached state cannot be rebuilt is downloaded anew', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  const patch = [{ op: 'add' as const, path: '/settings/defaultPage/x/y', value: 1 }]
  await client.syncer.records.putUpdates(
    [{ id: 'broken', update: { patch, reverse: [], timestamp: 1 } }],
    1,
  )
  const restarted = await signIn(device)
  server.controls.setPageSize(1000)
  expect(await readLibrary(restarted)).toEqual(await readServerLibrary())
  expect(await restarted.syncer.records.getAllUpdatesFromDisk(1)).toEqual([])
})

test.each(['in use', 'no longer readable'])(
  'changes of a session that has ended wait for their account, the database being %s',
  async (condition) => {
    const device = makeDevice()
    const client = await signIn(device)
    await client.background.getAndSetProfileData()
    await pinView(client, 'unsent')
    server.controls.orderFault({ ...PUSH, status: 401 })
    await client.sync(1)
    expect(client.shownAlerts[0]?.message).toContain('not logged in to the correct account')
    client.shownAlerts[0]?.buttons[0]?.onPress?.()
    expect(client.onLoggedOut).toHaveBeenCalledTimes(1)
    await client.sessionIdStore.clear()
    if (condition === 'no longer readable') {
      await client.database.destroyInstance()
    }
    await client.background.clearAllLocalData(false)

    server.controls.clearLogs()
    const signUp = await fetch(`${server.address}/api/mobile_signup/`, {
      method: 'POST',
      body: new URLSearchParams({
        first_name: 'Eve',
        email: 'eve@ombrel.example',
        password1: 'other-reading-corner',
      }),
    })
    const { sessionid } = await signUp.json()
    const other = await start(device, sessionid)
    await other.setUp()
    await other.background.getAndSetProfileData()
    await other.sync()
    expect(server.controls.events()).toEqual([])
    await other.sessionIdStore.clear()
    await other.background.clearAllLocalData(false)

    const again = await signIn(device)
    await again.background.getAndSetProfileData()
    await again.sync()
    expect(server.controls.readState(email).home).toEqual({ views: ['unsent'] })
    expect(again.persistent.home).toEqual({ views: ['unsent'] })
  },
)

test('local data goes only when nothing is lost, or when the person says so', async () => {
  const client = await signIn()
  await pinView(client, 'sent')
  expect(await client.confirmLocalDataCanGo()).toBe(true)
  expect(server.controls.readState(email).home).toEqual({ views: ['sent'] })

  client.goOffline()
  await pinView(client, 'unsent')
  for (const [button, isConfirmed, unsentCount] of [
    ['Cancel', false, 1],
    ['Discard changes', true, 0],
  ] as const) {
    const answer = client.confirmLocalDataCanGo()
    const alert = await vi.waitUntil(() => client.shownAlerts.pop())
    alert.buttons.find(({ text }) => text === button)?.onPress?.()
    expect(await answer).toBe(isConfirmed)
    expect(await client.syncer.pusher.foregroundToServerUpdatesStillQueued()).toBe(unsentCount)
  }
})
