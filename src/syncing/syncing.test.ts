import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/nonSyncingProperties'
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
beforeEach(() => server.controls.reset())

const openClients: TestClient[] = []
afterEach(async () => {
  await Promise.all(openClients.splice(0).map((client) => client.close()))
})

async function start(device = makeDevice()): Promise<TestClient> {
  const sessionId = server.controls.signIn(email)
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
  client.updateState(
    ({ persistent }) => {
      persistent.home ??= { views: [] }
      persistent.home.views.push(id)
    },
    { eventName: 'view-pinned', userInteraction: 'tap' },
  )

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
  await edit(phone, a, { title: 'Named on the phone', tags: { x: { name: 'x', created: 1_700_000_000_000 } } })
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
