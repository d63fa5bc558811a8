/*
 * Runs one or two simulated devices against a simulated server and checks that changes survive
 * refused, lost, unanswered and oversized requests as well as restarts. A test usually signs in,
 * makes changes through the device helpers, lets syncing run with `client.sync(n)` and then
 * compares what the server holds with what the device holds. Faults are ordered on the shared
 * `server` before the requests they should hit, and restarts reuse the same `device`, so that what
 * was stored carries over. Syncing that should happen without a poll is driven with `isPollDue:
 * false`.
 */
import { expect, test, vi } from 'vitest'
import { HIGHLIGHTS_MERGED_EVENT_NAME } from '#/syncing/steeringEvents'
import { makeDevice, type TestClient } from '#/syncing/testClient.node'
import {
  edit,
  email,
  PUSH,
  pinView,
  readLibrary,
  readServerLibrary,
  remove,
  server,
  setUpDevices,
  shareThreeHighlights,
  signIn,
  start,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

test.each([
  ['the server fails', { ...PUSH, status: 500 }],
  ['the connection drops before the server has the changes', { ...PUSH, dropConnection: 'before' }],
  ['the connection drops after the server has the changes', { ...PUSH, dropConnection: 'after' }],
  ['the request is too large', { ...PUSH, status: 413, moreEventsThan: 2, times: 'always' }],
] as const)('changes arrive once and in order although %s', async (_name, fault) => {
  // The fault is ordered before the five pins, so it meets the first push that carries them. In
  // the last case requests with more than two events are refused for good, so five pins need at
  // least three pushes, such as 2 + 2 + 1.
  const client = await signIn()
  server.controls.orderFault(fault)
  for (const name of ['a', 'b', 'c', 'd', 'e']) {
    await pinView(client, name)
  }
  await client.sync(16)
  // Comparing the whole list catches a pin that is lost, one that is applied twice after a lost
  // answer, and parts that arrive in the wrong order.
  expect(server.controls.readState(email).home).toEqual({ views: ['a', 'b', 'c', 'd', 'e'] })
  expect(await client.syncer.pusher.foregroundToServerUpdatesStillQueued()).toBe(0)
})

test('a note that a merge replaces goes, also when the request was too large at first', async () => {
  const { phone } = await shareThreeHighlights()
  // The phone takes in nothing from the server from here on, so what the server ends up with comes
  // from the phone's pushes alone.
  vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await writeNote(phone, 'first', 'old')
  await writeNote(phone, 'first', 'new')
  await phone.sync()
  // Ordered only after the notes have been synced, so that the two refusals hit the push of the
  // merge and force it into smaller parts.
  server.controls.orderFault({ ...PUSH, status: 413, times: 2 })
  // The event name marks this deletion as a merge. That is why 'old' has to leave the children of
  // 'first', whereas the Trash test below expects the children to stay.
  await phone.documents.deleteByIds(['old', 'third'], { eventName: HIGHLIGHTS_MERGED_EVENT_NAME })
  await phone.sync(16)
  expect(server.controls.readDocument(email, 'old')).toHaveProperty('deleted_at')
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['new'])
})

test('a document sent to the Trash in parts keeps its highlights and notes for a restore', async () => {
  const { phone, id } = await shareThreeHighlights()
  vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await writeNote(phone, 'first', 'note')
  await phone.sync()
  server.controls.orderFault({ ...PUSH, status: 413, times: 2 })
  // Parent, highlights and note go in one action. Sent in parts, a child's deletion may reach the
  // server apart from its parent's, and must not strip the child from the parent's list, or a
  // restore would have nothing to go by.
  await remove(phone, [id, 'first', 'second', 'third', 'note'])
  await phone.sync(16)
  const { children } = server.controls.readDocument(email, id)!
  expect(server.controls.readDocument(email, 'note')).toHaveProperty('deleted_at')
  expect(children).toEqual(['first', 'second', 'third'])
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['note'])
})

test('a highlight that is deleted with its note in parts does not come back through who pulls in between', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await writeNote(phone, 'first', 'thought')
  await phone.sync(3)
  server.controls.orderFault({ ...PUSH, status: 413, times: 2 })
  await remove(phone, ['first', 'thought'])
  const { records } = phone.syncer
  // Taken and bound before the spy is set, so that the replacement can still run the real method
  // with its own `this`.
  const putUpdates = records.putUpdates.bind(records)
  // Only the first call is replaced. The tablet syncs as soon as the phone has stored its updates,
  // while the deletion is still being sent in parts, and could send back a highlight that it sees
  // half deleted.
  vi.spyOn(records, 'putUpdates').mockImplementationOnce(async (...rest) => {
    await putUpdates(...rest)
    await tablet.sync(3)
  })
  await phone.sync(16)
  expect(server.controls.readDocument(email, 'first')).toHaveProperty('deleted_at')
})

test('changes arrive in the order made although the clock is set back, also between starts', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  const [id] = (await client.documents.findAllIds()) as [string]
  client.goOffline()
  await edit(client, id, { notes: 'first', title: 'first' })
  // Two minutes back: the second edit now bears an earlier time than the first. Ordering by the
  // clock alone would send 'second' before 'first' and leave the title at 'first'.
  vi.setSystemTime(Date.now() - 120_000)
  await edit(client, id, { notes: 'second', title: 'second' })
  await client.close()
  const restarted = await start(device)
  // Offline before the set-up, so that the two stored edits are still waiting when the third is
  // made and all three go out in one sequence.
  restarted.goOffline()
  await restarted.setUp()
  await edit(restarted, id, { notes: 'third' })
  restarted.goOnline()
  await restarted.sync()
  // The title shows that the second edit came after the first, the notes that the third came after
  // both, although it was made by a restarted app.
  expect(server.controls.readDocument(email, id)).toMatchObject({ notes: 'third', title: 'second' })
})

test.each(['POST', 'GET'])('a %s that is never answered is given up', async (method) => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  const { surroundings } = client
  const { requestWithAuth, requestTimeLimitMs } = surroundings
  await edit(client, id, { title: 'From here' })
  server.controls.changeDocument(email, id, { author: 'From there' })
  // 50 ms in place of the usual limit, so that the test needn't sit through it.
  surroundings.requestTimeLimitMs = 50
  // The promise never settles and ignores the abort signal in `init`, so aborting alone wouldn't
  // end the wait: the time limit has to reject by itself.
  surroundings.requestWithAuth = (url, init) =>
    init.method === method ? new Promise(() => {}) : requestWithAuth(url, init)
  await client.sync(1)
  Object.assign(surroundings, { requestWithAuth, requestTimeLimitMs })
  await client.sync()
  // Each side changed another field, so neither change may overwrite the other, on the server or
  // on the device.
  const both = { title: 'From here', author: 'From there' }
  expect([
    server.controls.readDocument(email, id),
    await client.documents.findOne(id),
  ]).toMatchObject([both, both])
})

test('who comes back to the app gets the news, though an earlier request for them is never answered', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  const { surroundings, syncer } = client
  const { requestWithAuth } = surroundings
  server.controls.changeDocument(email, id, { author: 'From there' })
  const silence = vi.fn(() => new Promise<Response>(() => {}))
  surroundings.requestWithAuth = silence
  // Not awaited, as it hangs on the silent request. The test goes on once that request is known to
  // be out.
  const pass = client.sync(1)
  await vi.waitFor(() => expect(silence).toHaveBeenCalled())
  // Put back before the app gets the focus, so that a new request is answered while the old one
  // stays silent.
  surroundings.requestWithAuth = requestWithAuth
  vi.setSystemTime(Date.now() + 10_000)
  syncer.onAppFocusChange(true)
  await pass
  await client.sync()
  expect(await client.documents.findOne(id)).toMatchObject({ author: 'From there' })
})

test('a change waits while the page of a hotspot answers in place of the server', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  await edit(client, id, { title: 'From here' })
  const headers = { 'Content-Type': 'text/html; charset=utf-8' }
  // Replaces `fetch` itself, so that the app's own request code meets the page. Its status is 200,
  // so success can't be told from the status alone. Each call makes a new response because a body
  // can be read only once.
  const answering = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => new Response('<html><h1>Sign in</h1>', { headers }))
  await client.sync(1)
  // Without this the test would also pass if no request had been made at all.
  expect(answering).toHaveBeenCalled()
  answering.mockRestore()
  await client.sync()
  expect(server.controls.readDocument(email, id)).toMatchObject({ title: 'From here' })
})

test('the article of a post that somebody wants to read comes by itself, also from a slow site', async () => {
  const client = await signIn()
  const { surroundings } = client
  const { requestWithAuth } = surroundings
  // Adds the flag to the answers to pushes only; other answers pass through untouched.
  surroundings.requestWithAuth = async (url, init) => {
    const response = await requestWithAuth(url, init)
    return url.includes('/update/')
      ? Response.json({ ...(await response.json()), isReadingPosts: true })
      : response
  }
  const [id] = (await client.documents.findAllIds()) as [string]
  // No poll is due in these passes, so a pull has to be prompted by the syncer itself.
  const asksByItself = { isPollDue: false }
  await client.sync(40, asksByItself)
  // Set after the first 40 passes, so that pulls belonging to the sign-in don't count towards the
  // single one expected below.
  const pullLateNews = vi.spyOn(client.syncer.puller, 'pullLateNews')
  await edit(client, id, { triage_status: 'later' })
  await client.sync(1, asksByItself)
  server.controls.changeDocument(email, id, { word_count: 561 })
  await client.sync(3, asksByItself)
  expect(await client.documents.findOne(id)).toMatchObject({ word_count: 561 })
  expect(pullLateNews).toHaveBeenCalledTimes(1)
})

test('news are asked for as long as the server reads articles, also after it was away, and no longer', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  const { surroundings } = client
  const { requestWithAuth } = surroundings
  let isReading = true
  let pulls = 0
  surroundings.requestWithAuth = async (url, init) => {
    // Counts every request, whatever its method. With no change made on the device at the end,
    // zero means that nothing is asked for any more.
    pulls += 1
    const { meta, ...state } = await (await requestWithAuth(url, init)).json()
    return Response.json({ ...state, meta: { ...meta, is_reading_posts: isReading } })
  }
  await client.sync()
  const asksByItself = { isPollDue: false }
  await client.sync(90, asksByItself)
  server.controls.orderFault({ path: '/ombrel/api/state/', status: 503, times: 3 })
  await client.sync(90, asksByItself)
  server.controls.changeDocument(email, id, { word_count: 561 })
  await client.sync(90, asksByItself)
  expect(await client.documents.findOne(id)).toMatchObject({ word_count: 561 })

  isReading = false
  // The device learns only from an answer that reading is over, so these passes may still ask. The
  // count starts from zero after them.
  await client.sync(90, asksByItself)
  pulls = 0
  await client.sync(90, asksByItself)
  expect(pulls).toBe(0)
})

test('every answer is read: a browser holds on to the others until the app is closed', async () => {
  const client = await signIn()
  const { surroundings } = client
  const { requestWithAuth } = surroundings
  const answers: Response[] = []
  surroundings.requestWithAuth = async (url, init) => {
    answers.push(await requestWithAuth(url, init))
    return answers.at(-1)!
  }
  await pinView(client, 'later')
  await client.sync()
  // The set is {true} only if each body was read. It would be empty, and the test would fail, if
  // there had been no answers.
  expect(new Set(answers.map(({ bodyUsed }) => bodyUsed))).toEqual(new Set([true]))
})

test.each([
  ['is sent at the next start', undefined],
  ['gives way to a later one', 'Shorter'],
])('a change that is too large holds nothing up, and %s', async (_, laterNotes) => {
  const device = makeDevice()
  const client = await signIn(device)
  const [id] = (await client.documents.findAllIds()) as [string]
  // The notes alone exceed the limit of 5000 bytes, while title and author fit easily. The single
  // edit must therefore be split down to its fields for those two to arrive.
  const [notes, title, author] = ['n'.repeat(9000), 'Title', 'Author']
  server.controls.orderFault({ ...PUSH, status: 413, moreBytesThan: 5000, times: 'always' })
  await edit(client, id, { title, notes, author })
  await pinView(client, 'later')
  server.controls.changeDocument(email, id, { summary: 'From elsewhere' })
  await client.sync(50)
  expect(server.controls.readDocument(email, id)).toMatchObject({ title, author })
  expect(server.controls.readState(email).home).toEqual({ views: ['later'] })
  // The pull brings the summary but must not replace the unsent notes with the server's.
  expect(await client.documents.findOne(id)).toMatchObject({ notes, summary: 'From elsewhere' })
  expect(client.shownAlerts.map((alert) => alert.title)).toEqual(['A change is too large to sync'])

  if (laterNotes) {
    await edit(client, id, { notes: laterNotes })
    await client.sync()
  }
  await client.close()
  server.controls.clearFaults()
  await (await signIn(device)).sync()
  // 'Shorter' where a later edit was made: the 9000 characters held back before must not overwrite
  // it after the restart.
  expect(server.controls.readDocument(email, id)).toMatchObject({ notes: laterNotes ?? notes })
})

const push = (client: TestClient) => client.sync()

const merge = (client: TestClient) => {
  // Sets the count of stored updates by hand, so that a merge takes place after only one or two
  // changes.
  client.syncer.records.cachedUpdatesStats.updates = 100
  return client.syncer.cachedState.maybeMergeUpdatesIntoCachedState()
}

async function expectBothAfterRestart(device: ReturnType<typeof makeDevice>): Promise<void> {
  const restarted = await start(device)
  // Offline at first, so that the first check sees what the device itself has kept. The later ones
  // show that syncing neither loses nor repeats a pin, as in ['first', 'second', 'second'].
  restarted.goOffline()
  await restarted.setUp()
  expect(restarted.persistent.home).toEqual({ views: ['first', 'second'] })
  restarted.goOnline()
  await restarted.sync()
  expect(restarted.persistent.home).toEqual({ views: ['first', 'second'] })
  expect(server.controls.readState(email).home).toEqual({ views: ['first', 'second'] })
}

test.each([
  ['POST', [0, 1, 11, 21]],
  ['GET', [0, 2, 6, 14]],
])('a failed %s is tried again soon, then less often', async (method, expectedTimes) => {
  const client = await signIn()
  await client.sync()
  const countRequests = () => server.controls.requests().filter((it) => it.method === method).length
  const countBefore = countRequests()
  server.controls.orderFault({ path: '/ombrel/api/state/', method, status: 503, times: 3 })
  if (method === 'POST') {
    await pinView(client, 'a')
  }
  const counts: number[] = []
  for (let second = 0; second < 24; second++) {
    // A poll is due only in the first second, so later GETs are retries.
    await client.sync(1, { isPollDue: second === 0 })
    counts.push(countRequests() - countBefore)
  }
  // Finds the second in which each request was first counted. For GET the times 0, 2, 6 and 14
  // mean pauses of 2, 4 and 8 seconds; for POST the pauses are 1, 10 and 10. The fourth request is
  // the first without a fault.
  expect([1, 2, 3, 4].map((count) => counts.indexOf(count))).toEqual(expectedTimes)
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
    // The step reports that it was reached and then never ends, so whatever should follow it
    // doesn't happen, as in a killed app. For the same reason `act` isn't awaited.
    client.syncer.records[nextStep] = () => {
      resolve()
      return new Promise(() => {})
    }
    act(client)
  })

  await expectBothAfterRestart(device)
})

test('an update that cannot be read does not hold up the others', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  client.goOffline()
  // Written straight into the database, with JSON that breaks off, so parsing it fails.
  await client.database.collections.state_syncing_updates.bulkUpsert(
    [{ id: '0', sentToServer: 0, value: '{"patch": [{"op"' }],
    {},
  )
  await pinView(client, 'first')
  client.goOnline()
  await client.sync()
  expect(server.controls.readState(email).home).toEqual({ views: ['first'] })
})

/** The cached state has no such place. */
const brokenUpdate = {
  id: 'broken',
  update: {
    patch: [{ op: 'add' as const, path: '/settings/defaultPage/x/y', value: 1 }],
    reverse: [],
    timestamp: 1,
  },
}

test("a cached state that cannot take an update gives way to the server's, under what still waits", async () => {
  const device = makeDevice()
  const client = await signIn(device)
  await pinView(client, 'first')
  await client.sync()
  // Stored between the two pins: 'first' is already on the server, 'second' is still waiting. When
  // the merge fails on this update, the server's state can supply only the former, and the latter
  // must be laid over it.
  await client.syncer.records.putUpdates([brokenUpdate], 1)
  await pinView(client, 'second')
  await merge(client)

  await expectBothAfterRestart(device)
})

test('a library whose cached state cannot be rebuilt is downloaded anew', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  await client.syncer.records.putUpdates([brokenUpdate], 1)
  // Nothing was merged before, so this second start is the one that meets the broken update while
  // building its state.
  const restarted = await signIn(device)
  server.controls.setPageSize(1000)
  expect(await readLibrary(restarted)).toEqual(await readServerLibrary())
  expect(await restarted.syncer.records.getAllUpdatesFromDisk(1)).toEqual([])
})
