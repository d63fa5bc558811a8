/*
 * Gives syncing tests one server and any number of simulated devices that write to it, together
 * with readers that bring both sides into a comparable shape. `setUpDevices` has to be called
 * while a test file loads, because its hooks fill `server` and `email`, which the other helpers
 * read when they run. Clients made through `start` are closed after their test. An edit is first
 * written on its own client; another client learns of it only once the writer has run passes with
 * `sync` and then has run some itself.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeDevice, startClient, type TestClient } from '#/syncing/testClient.node'
import { type RunningServer, startServer } from '../../server/startServer'

/**
 * Assigned in `beforeAll`, so it can be read inside tests and hooks, but not while the test file
 * loads.
 */
export let server: RunningServer

export let email: string

const openClients: TestClient[] = []

/** Called first by each file of tests: a server for all of them, and clients that end with their test. */
export function setUpDevices({ documents = 250 } = {}): void {
  const dataFolder = mkdtempSync(join(tmpdir(), 'ombrel-syncing-'))
  beforeAll(async () => {
    // Only `Date` is faked: real timers keep firing, so requests and waits finish, while the clock
    // moves just where `sync` sets it.
    vi.useFakeTimers({ toFake: ['Date'] })
    server = await startServer({ port: 0, dataFolder, library: { documents }, pageSize: 100 })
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
    // `pinView` pushes to `home.views` without a check, so the list must exist before a client
    // loads its state.
    server.controls.changeState(email, { home: { views: [] } })
  })
  afterEach(async () => {
    // `splice(0)` empties the list as it hands the clients over, so none is closed again after the
    // next test.
    await Promise.all(openClients.splice(0).map((client) => client.close()))
  })
}

/**
 * Defaults are made anew for each call: without arguments, two clients share neither device nor
 * session. Pass the device of a closed client to start again with what it kept. The initial state
 * is not loaded until `setUp`.
 */
export async function start(
  device = makeDevice(),
  sessionId = server.controls.signIn(email),
): Promise<TestClient> {
  const client = await startClient({ address: server.address, device, sessionId })
  openClients.push(client)
  return client
}

export async function signIn(device = makeDevice()): Promise<TestClient> {
  const client = await start(device)
  await client.setUp()
  return client
}

/** All that syncs, as the device has it. */
export async function readLibrary(client: TestClient) {
  const documents = await client.documents.findAll()
  return {
    ...client.persistent,
    documents: Object.fromEntries(
      documents.map((document) => [document.id, removeNonSyncingProperties(document)]),
    ),
  }
}

/** The same, as the server has it. */
export async function readServerLibrary() {
  const response = await fetch(`${server.address}/ombrel/api/state/?schemaVersion=10`, {
    headers: { MOBILESESSION: server.controls.signIn(email) },
  })
  const { meta, ...library } = await response.json()
  // A further page would mean that the answer holds only part of the library, and comparisons
  // would mislead.
  expect(meta.pagination_next_start_id).toBeUndefined()
  return library
}

/** What a person does: each is one write, recorded, queued and undoable. */
export const edit = (client: TestClient, id: string, changes: Partial<Document>) =>
  client.documents.findOneAndIncrementalPatch(id, changes, {
    eventName: 'document-edited',
    userInteraction: 'tap',
  })

export const add = (client: TestClient, document: Document) =>
  client.documents.incrementalUpsert(document, {
    eventName: 'document-added',
    userInteraction: 'tap',
  })

export const remove = (client: TestClient, ids: string[], eventName = 'documents-removed') =>
  client.documents.deleteByIds(ids, { eventName, userInteraction: 'tap' })

export const pinView = (client: TestClient, id: string) =>
  client.updateState(({ persistent }) => void persistent.home!.views.push(id), {
    eventName: 'view-pinned',
    userInteraction: 'tap',
  })

export const makeDocument = (id: string): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  title: `Saved as ${id}`,
  triage_status: 'new',
  children: [],
  tags: {},
})

/** Two clients that both know these documents. */
export async function shareDocuments(ids: string[]) {
  // The awaits run one after the other, and must: `startClient` puts the device and address in
  // globals of the process, which two simultaneous starts would overwrite for each other.
  const [phone, tablet] = [await signIn(), await signIn()]
  for (const id of ids) {
    await add(phone, makeDocument(id))
  }
  await syncInTurn(phone, tablet)
  return { phone, tablet }
}

/** Two clients that both know a document with the highlights "first", "second" and "third". */
export async function shareThreeHighlights(device = makeDevice()) {
  const [phone, tablet] = [await signIn(device), await signIn()]
  // Takes whichever id comes first, so the server needs at least one document.
  const [id] = (await phone.documents.findAllIds()) as [string]
  const children = ['first', 'second', 'third']
  for (const name of children) {
    await add(phone, markText(id, name))
  }
  // The parent lists the highlights only after they exist, so its `children` never name a missing
  // document.
  await edit(phone, id, { children })
  await phone.sync(2)
  await tablet.sync(3)
  return { phone, tablet, id }
}

export const markText = (parent: string, id: string, content = id) =>
  ({ ...makeDocument(id), category: 'highlight', parent, content }) as Document

/** It replaces the one that was there. */
export const writeNote = async (client: TestClient, parent: string, id: string) =>
  client.documents.upsertAndModify(
    { ...makeDocument(id), category: 'note', parent, content: id } as Document,
    parent,
    (highlight) => ({ ...highlight, children: [id] }),
    { eventName: 'note-created', userInteraction: 'tap' },
    (await client.documents.findOne(parent))?.children,
  )

export const removeHighlight = async (
  client: TestClient,
  id: string,
  eventName = 'highlight-deleted',
) => {
  // The parent is read before the deletion, which takes its id away with the highlight. Removing
  // "second" then leaves the parent with "first" and "third".
  const { parent } = (await client.documents.findOne(id))!
  const unlist = (document: Document) => ({
    ...document,
    children: document.children!.filter((it) => it !== id),
  })
  return client.documents.deleteAndModify([id], [parent!], unlist, {
    eventName,
    userInteraction: 'tap',
  })
}

/** The server's answer is on its way by then, and tells nothing of it. */
export function afterNextPull({ syncer: { puller } }: TestClient, happen: () => unknown): void {
  // Bound before the spy takes its place, this still reaches the real method. The replacement
  // serves one pull; later ones go straight through.
  const pull = puller.pullUncheckedState.bind(puller)
  vi.spyOn(puller, 'pullUncheckedState').mockImplementationOnce(async (...args) => {
    const answer = await pull(...args)
    await happen()
    return answer
  })
}

/** The first has sent and pulled before the second, which knew nothing of it, sends. */
export async function syncInTurn(first: TestClient, second: TestClient) {
  // The second round brings the first client what the other sent in round one. The faked clock is
  // shared, so these 28 passes move it on by about 28 seconds for both.
  for (const client of [first, second, first, second]) {
    await client.sync(7)
  }
}

export const PUSH = { method: 'POST', path: '/ombrel/api/state/update/' }
