/*
 * Lets several clients work against one test server and checks that they end with the library that
 * the server holds. The clients sign in, part by going offline or by syncing at different times,
 * change the same things and are then synced in a set order. That order decides whose change
 * reaches the server first, so moving a sync changes what a test is about. Changes through
 * `server.controls` come from no client, and the page size is raised before the server's library
 * is read for comparison.
 */
import { sum } from 'lodash-es'
import { expect, test, vi } from 'vitest'
import { makeDevice, type TestClient } from '#/syncing/testClient.node'
import {
  add,
  afterNextPull,
  edit,
  email,
  makeDocument,
  pinView,
  readLibrary,
  readServerLibrary,
  remove,
  server,
  setUpDevices,
  signIn,
  start,
  syncInTurn,
} from '#/syncing/testDevices.node'

setUpDevices()

test('the first download brings the whole library, and nothing is left to do after it', async () => {
  const client = await signIn()
  // Raised only after the sign-in, so the first download has run with the page size that was set
  // before.
  server.controls.setPageSize(1000)
  expect(await readLibrary(client)).toEqual(await readServerLibrary())
  expect(client.indexedDocuments).toHaveLength(250)
  // A sync straight after the download must neither queue an update nor send an event: taking over
  // the library is no change of it.
  await client.sync()
  expect(await client.syncer.records.getAllUpdatesFromDisk(1)).toEqual([])
  expect(server.controls.events()).toEqual([])
})

test('two clients that change the same library, offline in turns, end with the same one', async () => {
  const phone = await signIn()
  const tablet = await signIn()
  const [a, b, c, d] = (await phone.documents.findAllIds()) as [string, string, string, string]

  // In this first half the phone is the one that is cut off. The tablet syncs its changes to the
  // same documents while the phone's still wait.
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
  // The phone's own title has not been sent yet, and it must hold although the tablet has named
  // the document too.
  expect((await phone.documents.findOne(a))?.title).toBe('Named on the phone')

  // Now the roles change. The tablet makes its list of children longer while the phone, which is
  // online, cuts the same list down to one.
  tablet.goOffline()
  phone.goOnline()
  await edit(tablet, c, { children: ['tablet-1', 'tablet-2', 'tablet-3'] })
  await remove(tablet, [d])
  await phone.sync()
  await edit(phone, c, { children: ['tablet-2'] })
  await pinView(phone, 'second-phone-view')
  await phone.sync()
  tablet.goOnline()
  // The tablet goes first, so that what it has held back is on the server when the phone looks for
  // the last time.
  await tablet.sync(3)
  await phone.sync(3)

  server.controls.setPageSize(1000)
  const library = await readServerLibrary()
  expect(await readLibrary(phone)).toEqual(library)
  expect(await readLibrary(tablet)).toEqual(library)
  // The phone's title was sent after the tablet's and wins, but the tablet's notes survive beside
  // it: a change carries the fields that were edited, not the whole document.
  expect(library.documents[a]).toMatchObject({
    title: 'Named on the phone',
    notes: 'Noted on the tablet',
    tags: { x: { name: 'x' } },
  })
  expect(library.documents['from-phone']).toBeDefined()
  expect(library.documents[d]).toBeUndefined()
  // Sorted, because the test asks only that no pinned view is lost, not where each one ends up.
  expect(library.home.views.toSorted()).toEqual(['phone-view', 'second-phone-view', 'tablet-view'])
})

test('who looks for news without a connection, and with changes to send, hears them once both are over', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id, other] = (await phone.documents.findAllIds()) as [string, string]
  await phone.sync()
  phone.goOffline()
  await edit(tablet, id, { title: 'Named on the tablet' })
  await tablet.sync()
  // This look for news takes place without a connection, so the tablet's title cannot arrive with
  // it.
  await phone.sync(1)
  vi.setSystemTime(Date.now() + 60_000)
  await edit(phone, other, { notes: 'Written on the way' })
  phone.goOnline()
  // No poll is due, and the phone has a change of its own to send. The title must come
  // nonetheless, or the look that failed offline would never be made up for.
  await phone.sync(2, { isPollDue: false })
  expect((await phone.documents.findOne(id))?.title).toBe('Named on the tablet')
})

test('a record that two clients make at the same time holds what both put into it', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const addFeed = (client: TestClient, id: string) =>
    client.updateState(
      ({ persistent }) => {
        // Each client finds no record and makes one, so both send an `add` of all of `/rssFeeds`.
        // `joinRecords` turns the later one into an `add` of `/rssFeeds/from-phone`, because the
        // server already has a record with `from-tablet` in it.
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

  // For the phone the event made the whole record, but by now that holds the tablet's feed too.
  // The undo may take out only `from-phone`.
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'click')
  await phone.sync(3)
  await tablet.sync(3)
  expect([feedsOf(phone), feedsOf(tablet)]).toEqual(Array(2).fill(['from-tablet']))
})

test('an undone deletion leaves what another client has changed since the document came back', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  await remove(phone, [id])
  // Kept now, so that the undo further down is sure to concern the deletion.
  const deletion = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  // The document is back under the same id before the deletion is undone. The undo finds it there
  // and must not lay the phone's old copy over the tablet's notes.
  await add(tablet, { ...makeDocument(id), notes: 'From the tablet' })
  await syncInTurn(tablet, phone)
  await phone.undo.undoDocumentAction(deletion, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toMatchObject({ notes: 'From the tablet' })
  }
})

test('a document that is moved to the Inbox by who has not heard that there is none now is in Later', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  const locationsOf = (...clients: TestClient[]) =>
    Promise.all(clients.map(async (it) => (await it.documents.findOne(id))?.triage_status))
  tablet.goOffline()
  // `new` is the location that the phone's setting drops below, and the tablet cannot know of that
  // yet.
  await edit(tablet, id, { triage_status: 'new' })
  await phone.updateState(
    ({ persistent }) => {
      persistent.settings.documentLocations = ['feed', 'later', 'archive']
    },
    { eventName: 'document-locations-setting-updated' },
  )
  const change = phone.lastEvent()
  await phone.sync()
  tablet.goOnline()
  // Only pushes, where a sync would also look for news: the move to the missing location has to
  // reach the server as it was made.
  await tablet.syncer.pushAllQueuedUpdates(10_000)
  await syncInTurn(phone, tablet)
  expect(await locationsOf(phone, tablet)).toEqual(['later', 'later'])
  // Compared by identity: whatever brought the document to Later must not take the place of the
  // user's own change as the phone's last event.
  expect(phone.lastEvent()).toBe(change)
})

test('a document that is archived stays there, though another client hears that the Inbox is gone', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  await add(phone, makeDocument('archived'))
  await add(phone, makeDocument('left alone'))
  await syncInTurn(phone, tablet)
  const settings = { ...phone.persistent.settings, documentLocations: ['feed', 'later', 'archive'] }
  server.controls.changeState(email, { settings })
  // The tablet hears of the new setting while `archived` is still where it was, so its move to
  // Later covers both documents. The phone's archiving reaches the server before the clients sync
  // in turn.
  await tablet.sync(1)
  await edit(phone, 'archived', { triage_status: 'archive' })
  await phone.sync(1)
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('archived')).toMatchObject({ triage_status: 'archive' })
    // The counterpart: nobody has touched this one, so it does move. Without it the test would
    // also pass if the tablet moved nothing.
    expect(await documents.findOne('left alone')).toMatchObject({ triage_status: 'later' })
  }
})

test('what others have changed is downloaded once, however many pushes it takes until the next pull', async () => {
  const client = await signIn()
  const ids = await client.documents.findAllIds()
  client.goOffline()
  // Every document changes on the server, so one full round of news is as large as the library.
  for (const id of ids) {
    server.controls.changeDocument(email, id, { author: 'From elsewhere' })
  }
  for (const id of ids.slice(0, 50)) {
    await edit(client, id, { tags: { late: { name: 'late', created: 1_700_000_000_000 } } })
  }
  client.goOnline()
  const pageSizes: number[] = []
  const { puller } = client.syncer
  // Bound before the spy takes its place; fetched from the puller later, it would be the spy
  // itself and call itself without end.
  const fetchPage = puller._fetchServerState.bind(puller)
  vi.spyOn(puller, '_fetchServerState').mockImplementation(async (query) => {
    const page = await fetchPage(query)
    pageSizes.push(Object.keys(page.documents).length)
    return page
  })
  await client.sync(8)
  // The news makes up one library's worth, and the client's own 50 edits may come back on top.
  // With 250 documents the limit is 500, which a second full download would reach.
  expect(sum(pageSizes)).toBeLessThan(2 * ids.length)
  server.controls.setPageSize(1000)
  expect(await readLibrary(client)).toEqual(await readServerLibrary())
})

test('a change of a list is made again where another device got in between', async () => {
  const client = await signIn()
  server.controls.changeState(email, { home: { views: ['a', 'b', 'c'] } })
  await client.sync()
  // Takes out `b`, which leaves `a` and `c`.
  await client.updateState(({ persistent }) => void persistent.home!.views.splice(1, 1), {
    eventName: 'view-unpinned',
  })
  const unpinning = client.lastEvent()!
  // The other change lands after the client has pulled and before its own is through. By the rules
  // of `mergeLists`, going from a, b, c to a, c takes `b` out of b, c, d. `a` is not put back,
  // since the client did not add it, and `d` stays as somebody else's.
  afterNextPull(client, () =>
    server.controls.changeState(email, { home: { views: ['b', 'c', 'd'] } }),
  )
  await client.sync()
  expect(client.persistent.home).toEqual({ views: ['c', 'd'] })
  await client.undo.undoDocumentAction(unpinning, 'tap')
  // Undone, `b` counts as new again. The next key after it that is still present is `c`, at place
  // 0, so `b` goes in before it.
  expect(client.persistent.home).toEqual({ views: ['b', 'c', 'd'] })
})

test.each([1, 2, 14, 29])('whatever two clients do, and in which order (%i)', async (seed) => {
  let last = seed
  // The same seed gives the same run, so a failure can be repeated. Seed 1 first yields 48271,
  // which is odd and picks the second client, then 182605794, which divides by 3 and takes it
  // offline. A seed of 0 would yield nothing but 0. The products stay far below 2^53 and are
  // therefore exact.
  const random = (limit: number): number => {
    last = (last * 48_271) % 2_147_483_647
    return last % limit
  }
  const devices = [makeDevice(), makeDevice()]
  const clients = [await signIn(devices[0]), await signIn(devices[1])]
  // Few enough that the two clients keep meeting at the same documents.
  const ids = (await clients[0]!.documents.findAllIds()).slice(0, 8)

  const act = async (client: TestClient): Promise<unknown> => {
    const id = ids[random(ids.length)]!
    const document = await client.documents.findOne(id)
    const children = document?.children ?? []
    const lastEvent = client.lastEvent()
    // Each action draws its own numbers only when it is chosen. The fourth removes a document or,
    // where it is gone, adds it again under the same id, so edits also meet deletions and returns.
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
    // In about one step of five the syncer is told of 100 cached updates, otherwise of none,
    // whatever is really waiting.
    client.syncer.records.cachedUpdatesStats.updates = random(5) === 0 ? 100 : 0
    // What is done while the client syncs must not get lost either.
    await Promise.all([client.sync(random(2)), act(client)])
  }
  // Two rounds: the first client is done before the second has sent its last changes, and hears of
  // them only on its second turn. Each push must leave nothing in the queue.
  for (const client of [...clients, ...clients]) {
    client.goOnline()
    expect(await client.syncer.pushAllQueuedUpdates(60_000)).toBe(0)
    await client.sync(12)
  }

  server.controls.setPageSize(1000)
  const library = await readServerLibrary()
  for (const [index, client] of clients.entries()) {
    expect(await readLibrary(client)).toEqual(library)
    await client.close()
    // Started again on the same device but offline, the client can take its library only from what
    // was stored there. This shows that the disk holds the same as the memory did.
    const restarted = await start(devices[index])
    restarted.goOffline()
    await restarted.setUp()
    expect(await readLibrary(restarted)).toEqual(library)
  }
})

test('a checksum from the server makes no client download all of its library again', async () => {
  const client = await signIn()
  const { requestWithAuth } = client.surroundings
  // Every answer gets a checksum that cannot fit. The body of a response can be read only once, so
  // a new response is made from the changed content.
  client.surroundings.requestWithAuth = async (url, init) => {
    const answer = await (await requestWithAuth(url, init)).json()
    return Response.json({ ...answer, meta: { ...answer.meta, documents_checksum: 'other' } })
  }
  // Clears away the requests of the sign-in, whose first download would otherwise count.
  server.controls.clearLogs()
  await client.sync(3)
  const pulls = server.controls.requests().filter(({ method }) => method === 'GET')
  // Makes sure that there were pulls at all; with none, the next check would pass without having
  // looked at anything. A pull that names `updated_at` asks only for what is newer.
  expect(pulls.length).toBeGreaterThan(1)
  expect(pulls.filter(({ path }) => !path.includes('updated_at'))).toEqual([])
})

test('what waits to be sent can be handed over for debugging', async () => {
  const client = await signIn()
  const files: string[][] = []
  const downloadFile = async (...file: string[]) => void files.push(file)
  client.surroundings.foreground = { ...client.surroundings.foreground, downloadFile }
  // Offline, the pinned view stays in the queue and has to show up in the file.
  client.goOffline()
  await pinView(client, 'unsent')
  await client.background.downloadSyncerCacheForDebugging()
  await vi.waitUntil(() => files.length > 0)
  expect(files).toEqual([['debug.json', expect.stringContaining('unsent'), 'text/json']])
})

test('what no device can take over holds up nothing else', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const client = await signIn()
  const [id, other] = (await client.documents.findAllIds()) as [string, string]
  // Parsed from text, because `__proto__` in an object literal would set the prototype instead of
  // making a key. Spreading `odd` below keeps it as a key of its own.
  const odd = JSON.parse('{"__proto__": {"name": "__proto__"}}')
  const sea = { name: 'sea', created: 1_700_000_000_000 }
  server.controls.changeDocument(email, id, { tags: { sea, ...odd }, title: 'One' })
  server.controls.changeDocument(email, other, { title: 'Two' })
  server.controls.changeState(email, { home: { views: ['pinned'], ...odd } })
  await client.sync()
  // Checks both ways in: the client that pulls the odd records as a change, and a new one that
  // gets them with its first download.
  for (const device of [client, await signIn()]) {
    const [one, two] = await Promise.all([id, other].map((it) => device.documents.findOne(it)))
    expect([one, two]).toMatchObject([{ title: 'One', tags: { sea } }, { title: 'Two' }])
    expect(device.persistent.home!.views).toEqual(['pinned'])
  }

  // The client now writes to the very record that it could not take over in full. If that change
  // got stuck, the title `Three` below might not come through either.
  await edit(client, id, { tags: { sea, salt: { ...sea, name: 'salt' } } })
  await client.sync()
  server.controls.changeDocument(email, other, { title: 'Three' })
  await client.sync()
  expect((await client.documents.findOne(other))?.title).toBe('Three')
  server.controls.setPageSize(1000)
  // Matched loosely, so the odd key may still be on the server; what counts is that both real tags
  // are there.
  expect((await readServerLibrary()).documents[id].tags).toMatchObject({ sea, salt: {} })
})
