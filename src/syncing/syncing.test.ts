import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sum } from 'lodash-es'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'
import {
  makeDevice,
  startClient,
  type TestClient,
  type TestDevice,
} from '#/syncing/testClient.node'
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
  await tablet.sync(3)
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
async function shareThreeHighlights(device = makeDevice()) {
  const [phone, tablet] = [await signIn(device), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  const children = ['first', 'second', 'third']
  for (const name of children) {
    await add(phone, markText(id, name))
  }
  await edit(phone, id, { children })
  await phone.sync(2)
  await tablet.sync(3)
  return { phone, tablet, id }
}

test('a highlight stays in its document when two clients delete others by their place', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  phone.goOffline()
  await removeHighlight(phone, 'second')
  await removeHighlight(tablet, 'first')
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
  await removeHighlight(phone, 'first')
  await removeHighlight(tablet, 'second')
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

test('a deleted highlight that the server still lists leaves the list', async () => {
  const { phone, id } = await shareThreeHighlights()
  await phone.sync(2)
  server.controls.changeDocument(email, 'second', { deleted_at: Date.now() })
  server.controls.changeDocument(email, id, { title: 'Comes with the next pull' })
  await phone.sync(5)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['first', 'third'])
})

test('a list that changed while its correction was on its way, and changed back, is still put right', async () => {
  const { phone, id } = await shareThreeHighlights()
  await phone.sync(2)
  server.controls.changeDocument(email, 'second', { deleted_at: Date.now() })
  server.controls.changeDocument(email, id, { title: 'Comes with the next pull' })
  await phone.sync(1)
  const { children } = server.controls.readDocument(email, id)!
  server.controls.changeDocument(email, id, { children: ['first'] })
  await phone.syncer.pushAllQueuedUpdates(10_000)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['first'])
  server.controls.changeDocument(email, id, { children })
  await phone.sync(5)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['first', 'third'])
})

const markText = (parent: string, id: string, content = id) =>
  ({ ...makeDocument(id), category: 'highlight', parent, content }) as Document
/** It replaces the one that was there; the app then removes that. */
const writeNote = (client: TestClient, parent: string, id: string) =>
  client.documents.upsertAndModify(
    { ...makeDocument(id), category: 'note', parent, content: id } as Document,
    parent,
    (highlight) => ({ ...highlight, children: [id] }),
    { eventName: 'note-created', userInteraction: 'tap' },
  )

const removeHighlight = async (client: TestClient, id: string, eventName = 'highlight-deleted') => {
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

/** As the app does it: the text, then the deletion of what was taken up. */
async function mergeInto(client: TestClient, id: string, absorbedId: string, content: string) {
  await edit(client, id, { content })
  await removeHighlight(client, absorbedId)
}

test('a highlight stays that one client merges while another undoes the same merge', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(tablet, 'second', { content: 'second first' } as Partial<Document>)
  await syncInTurn(tablet, phone)
  await removeHighlight(tablet, 'first')
  const removal = tablet.lastEvent()!
  await tablet.sync()

  await edit(phone, 'second', { saved_at: Date.now() })
  await removeHighlight(phone, 'first', 'highlights-merged')
  await tablet.undo.undoDocumentAction(removal, 'tap')
  await edit(tablet, 'second', { content: 'second' } as Partial<Document>)
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('first')).toMatchObject({ content: 'first' })
    expect((await documents.findOne(id))?.children).toContain('first')
  }
})

test('a text stays that one client merges again before another has undone all of its merge', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(tablet, 'second', { content: 'second first', saved_at: 2 } as Partial<Document>)
  const extension = tablet.lastEvent()!
  await removeHighlight(tablet, 'first', 'highlights-merged')
  const removal = tablet.lastEvent()!
  await syncInTurn(tablet, phone)
  await tablet.undo.undoDocumentAction(removal, 'tap')
  await syncInTurn(tablet, phone)

  await edit(phone, 'second', { saved_at: 3 })
  await removeHighlight(phone, 'first', 'highlights-merged')
  await tablet.undo.undoDocumentAction(extension, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    const highlights = await documents.findByIds((await documents.findOne(id))!.children!)
    const texts = highlights.map((it) => (it as Highlight).content)
    expect(texts.sort()).toEqual(['second', 'second first', 'third'])
  }
})

/** The server's answer is on its way by then, and tells nothing of it. */
function afterNextPull({ syncer: { puller } }: TestClient, happen: () => unknown): void {
  const pull = puller.pullUncheckedState.bind(puller)
  vi.spyOn(puller, 'pullUncheckedState').mockImplementationOnce(async (...args) => {
    const answer = await pull(...args)
    await happen()
    return answer
  })
}

/** The first has sent and pulled before the second, which knew nothing of it, sends. */
async function syncInTurn(first: TestClient, second: TestClient) {
  for (const client of [first, second, first, second]) {
    await client.sync(7)
  }
}

type Merge = [id: string, absorbedId: string, content: string]

test.each<[string, Merge, Merge, string[]]>([
  [
    'the later one extends what the earlier one took up',
    ['first', 'second', 'first second'],
    ['second', 'third', 'second third'],
    ['first second', 'second third'],
  ],
  [
    'the later one takes up what the earlier one extended',
    ['second', 'third', 'second third'],
    ['first', 'second', 'first second'],
    ['first second', 'second third'],
  ],
  [
    'both extend the same one',
    ['second', 'first', 'first second'],
    ['second', 'third', 'second third'],
    ['first second', 'second third'],
  ],
  [
    'each takes up the other',
    ['first', 'second', 'first second'],
    ['second', 'first', 'first second'],
    ['first second', 'third'],
  ],
])('no text and no note is lost to two merges where %s', async (_, earlier, later, texts) => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await mergeInto(phone, ...earlier)
  await writeNote(phone, earlier[0], 'from-phone')
  await mergeInto(tablet, ...later)
  await writeNote(tablet, later[0], 'from-tablet')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    const highlights = await documents.findByIds((await documents.findOne(id))!.children!)
    expect(highlights.map(({ content }) => content).sort()).toEqual(texts)
    expect(highlights.flatMap(({ children }) => children).sort()).toEqual([
      'from-phone',
      'from-tablet',
    ])
  }
})

test('a highlight that is deleted in full knowledge of its merge stays deleted', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await mergeInto(phone, 'first', 'second', 'first second')
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await tablet.sync(3)
  await remove(tablet, ['first'])
  await syncInTurn(tablet, phone)
  expect(await phone.documents.findByIds(['first', 'second'])).toEqual([])
})

test('a tag that the merging client had not heard of passes to the longer highlight', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  const tags = { late: { name: 'late', created: Date.now() } }
  await edit(tablet, 'second', { tags })
  await mergeInto(phone, 'first', 'second', 'first second')
  await syncInTurn(tablet, phone)
  expect((await tablet.documents.findOne('first'))?.tags).toEqual(tags)
})

test('an undo leaves a note that was written since', async () => {
  const { phone } = await shareThreeHighlights()
  await writeNote(phone, 'first', 'old')
  await writeNote(phone, 'first', 'merged')
  const merge = phone.lastEvent()!
  await writeNote(phone, 'first', 'new')
  await remove(phone, ['merged'])
  await phone.undo.undoDocumentAction(merge, 'tap')
  expect((await phone.documents.findOne('first'))?.children).toEqual(['new', 'old'])
})

test('an undo leaves a highlight that another client has noted since', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await tablet.documents.upsertAndModify(
    markText(id, 'fourth'),
    id,
    (document) => ({ ...document, children: [...document.children!, 'fourth'] }),
    { eventName: 'highlight-created', userInteraction: 'tap' },
  )
  const creation = tablet.lastEvent()!
  await syncInTurn(tablet, phone)
  await writeNote(phone, 'fourth', 'a-thought')
  await syncInTurn(phone, tablet)
  await tablet.undo.undoDocumentAction(creation, 'tap')
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('fourth')
    expect((await documents.findOne('fourth'))?.children).toEqual(['a-thought'])
  }
})

test('an undone deletion leaves what another client has changed since the document came back', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  await remove(phone, [id])
  const deletion = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  await add(tablet, { ...makeDocument(id), notes: 'From the tablet' })
  await syncInTurn(tablet, phone)
  await phone.undo.undoDocumentAction(deletion, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toMatchObject({ notes: 'From the tablet' })
  }
})

test('a redo that brings a document back leaves what another client has changed in it', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  await add(phone, makeDocument('new'))
  const adding = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  await edit(tablet, 'new', { notes: 'From the tablet' })
  await tablet.sync()
  await phone.undo.undoDocumentAction(adding, 'tap')
  await phone.undo.redoDocumentAction(adding, 'tap')
  await syncInTurn(phone, tablet)
  expect(await phone.documents.findOne('new')).toMatchObject({ notes: 'From the tablet' })
})

test('the Trash holds a document as it was last, with highlights that this client never saw', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  await add(phone, markText(id, 'unseen'))
  await edit(phone, id, { children: ['unseen'], notes: 'The last word' })
  await remove(phone, [id, 'unseen'])
  await phone.documents.clearDeleted()
  await syncInTurn(phone, tablet)
  const inTrash = { _deleted: true, 'localOnly.indexFields.triage_status_exists': 1 }
  expect(await tablet.documents.find({ selector: { id, ...inTrash } })).toMatchObject([
    { children: ['unseen'], notes: 'The last word' },
  ])
  expect(await tablet.documents.findIds({ selector: { _deleted: true } })).toContain('unseen')
  expect(await phone.documents.findIds({ selector: { id, ...inTrash } })).toEqual([])
})

test('a document that is moved to the Inbox by who has not heard that there is none now is in Later', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  const locationsOf = (...clients: TestClient[]) =>
    Promise.all(clients.map(async (it) => (await it.documents.findOne(id))?.triage_status))
  tablet.goOffline()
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
  await tablet.syncer.pushAllQueuedUpdates(10_000)
  await syncInTurn(phone, tablet)
  expect(await locationsOf(phone, tablet)).toEqual(['later', 'later'])
  expect(phone.lastEvent()).toBe(change)
})

test('a note on a deleted highlight pushes out none that this client had not heard of', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await writeNote(phone, 'first', 'known')
  await syncInTurn(phone, tablet)
  await writeNote(phone, 'first', 'from-phone')
  await remove(phone, ['first', 'known', 'from-phone'])
  await writeNote(tablet, 'first', 'from-tablet')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne('first'))?.children).toEqual(['from-phone', 'from-tablet'])
  }
})

test('a restore brings back what only another client knew when both deleted the document', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const shared = [id, 'first', 'second', 'third']
  await add(phone, markText(id, 'unseen'))
  await writeNote(phone, 'unseen', 'its-note')
  await writeNote(phone, 'first', 'new-note')
  await edit(phone, id, { children: ['first', 'second', 'third', 'unseen'] })
  await remove(phone, [...shared, 'unseen', 'its-note', 'new-note'])
  await remove(tablet, shared)
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('unseen')
    expect(await documents.findByIds(['unseen', 'its-note', 'new-note'])).toHaveLength(3)
  }
})

test.each([
  ['before', false],
  ['after', false],
  ['after', true],
])(
  'a note that arrives %s the deletion of its highlight keeps it (document in the Trash: %s)',
  async (order, isInTrash) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await removeHighlight(phone, 'first')
    if (isInTrash) {
      await remove(phone, [id, 'second', 'third'])
    }
    await writeNote(tablet, 'first', 'a-thought')
    await (order === 'before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    await phone.sync(3)
    for (const { documents } of [phone, tablet]) {
      const find = (id: string) => documents.findOne({ selector: { id, _deleted: isInTrash } })
      expect((await find(id))?.children).toContain('first')
      expect((await find('first'))?.children).toEqual(['a-thought'])
    }
  },
)

test.each(['before', 'after'])(
  'a merge that arrives %s the deletion of its highlight and document waits in the Trash',
  async (order) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await removeHighlight(phone, 'first')
    await remove(phone, [id, 'second', 'third'])
    await mergeInto(tablet, 'first', 'second', 'first second')
    await (order === 'before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    const inTrash = await tablet.documents.findOne({ selector: { id, _deleted: true } })
    expect(inTrash?.children).toContain('first')
  },
)

test('a note on a highlight deleted elsewhere stays with the document that its writer deletes', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await removeHighlight(phone, 'first')
  await writeNote(tablet, 'first', 'a-thought')
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await syncInTurn(phone, tablet)
  const find = (id: string) => phone.documents.findOne({ selector: { id, _deleted: true } })
  expect((await find(id))?.children).toContain('first')
  expect((await find('first'))?.children).toEqual(['a-thought'])
})

test.each(['before', 'after'])(
  'a tag that arrives %s the deletion of its highlight keeps it',
  async (order) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await removeHighlight(phone, 'first')
    await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
    await (order === 'before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findOne(id))?.children).toContain('first')
      expect(Object.keys((await documents.findOne('first'))!.tags!)).toEqual(['late'])
    }
  },
)

test('a note that has moved to a longer highlight can still be replaced by who knew nothing of that', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await writeNote(phone, 'second', 'old')
  await phone.sync(7)
  await mergeInto(tablet, 'first', 'second', 'first second')
  await tablet.sync(7)
  await writeNote(phone, 'second', 'new')
  await remove(phone, ['old'])
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne('first'))?.children).toEqual(['new'])
  }
})

test.each<[string, (tablet: TestClient) => unknown]>([
  ['an extension', (tablet) => edit(tablet, 'second', { content: 'second third' })],
  [
    'an extension and an undo',
    async (tablet) => {
      await edit(tablet, 'second', { content: 'second third' })
      await remove(tablet, ['a-thought'])
      await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
    },
  ],
  [
    'a restore',
    async (tablet) => {
      await tablet.sync(7)
      await tablet.documents.findAndIncrementalModify(
        { selector: { id: 'second', _deleted: true } },
        (highlight) => ({ ...highlight, _deleted: false }),
        { eventName: 'document-recovered' },
      )
    },
  ],
])(
  'a note that has moved to a longer highlight leaves the old one, which comes back by %s',
  async (_, bringBack) => {
    const { phone, tablet } = await shareThreeHighlights()
    await mergeInto(phone, 'first', 'second', 'first second')
    await phone.sync(7)
    await writeNote(tablet, 'second', 'a-thought')
    const pull = vi.spyOn(tablet.syncer.puller, 'consumeServerToForegroundUpdates')
    pull.mockResolvedValue()
    await tablet.sync()
    pull.mockRestore()
    await phone.sync(7)

    await bringBack(tablet)
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findOne('first'))?.children).toEqual(['a-thought'])
      expect((await documents.findOne('second'))?.children).toEqual([])
    }
  },
)

test('a note that has moved to a highlight that its writer never saw stays for the restore of the document', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'second', 'a-thought')
  await tablet.sync(7)
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await add(phone, markText(id, 'longer', 'first second'))
  await removeHighlight(phone, 'second')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toBeNull()
    expect((await documents.findOne('longer'))?.children).toEqual(['a-thought'])
    expect(await documents.findOne('a-thought')).toMatchObject({ parent: 'longer' })
  }
})

test.each([false, true])(
  'a note that was replaced does not come back with its document (known to who restores it: %s)',
  async (isKnown) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await writeNote(phone, 'first', 'old')
    await syncInTurn(phone, tablet)
    await writeNote(phone, 'first', 'new')
    await remove(phone, ['old'])
    await phone.sync()
    await remove(tablet, [id, 'first', 'second', 'third', 'old'])
    if (isKnown) {
      await tablet.sync(5)
    }
    const deleted = await tablet.documents.findOne({ selector: { id: 'first', _deleted: true } })
    const restoredIds = [id, 'first', 'second', 'third', ...deleted!.children!]
    await tablet.documents.findAndIncrementalModify(
      { selector: { id: { $in: restoredIds }, _deleted: true } },
      (document) => ({ ...document, _deleted: false }),
      { eventName: 'document-recovered' },
    )
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findOne('first'))?.children).toEqual(['new'])
    }
  },
)

test('a note that is being replaced while its document is in the Trash is not listed again', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  await add(phone, markText(id, 'unheard-of'))
  await edit(phone, id, { children: ['unheard-of'] })
  await writeNote(phone, 'unheard-of', 'old')
  await remove(tablet, [id])
  await syncInTurn(phone, tablet)

  await writeNote(phone, 'unheard-of', 'new')
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await tablet.sync(1)
  await remove(phone, ['old'])
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await syncInTurn(tablet, phone)
  expect(server.controls.readDocument(email, 'unheard-of')?.children).toEqual(['new'])
})

test('a note comes back with the undo where another client has put its highlight into the Trash, with a note more', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'first', 'a-thought')
  await syncInTurn(tablet, phone)
  await add(phone, { ...makeDocument('another'), category: 'note', parent: 'first' })
  await edit(phone, 'first', { children: ['a-thought', 'another'] })
  await remove(phone, [id, 'first', 'second', 'third', 'a-thought', 'another'])
  await phone.sync()
  await remove(tablet, ['first', 'a-thought'])
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await syncInTurn(tablet, phone)
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['another', 'a-thought'])
})

test('a highlight that an undo brings back into the Trash keeps the note that waits there', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await removeHighlight(phone, 'first')
  const removal = phone.lastEvent()!
  await phone.sync()
  await writeNote(tablet, 'first', 'a-thought')
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await syncInTurn(tablet, phone)
  await phone.undo.undoDocumentAction(removal, 'tap')
  await syncInTurn(phone, tablet)
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['a-thought'])
})

test('a highlight made right after a restore has its place, though the server listed fewer by then', async () => {
  const { phone, id } = await shareThreeHighlights()
  await remove(phone, [id])
  await add(phone, markText(id, 'brought-back'))
  await phone.sync()
  const children = ['first', 'second', 'third', 'brought-back']
  await phone.documents.findAndIncrementalModify(
    { selector: { id, _deleted: true } },
    (document) => ({ ...document, _deleted: false, children }),
    { eventName: 'document-recovered' },
  )
  await add(phone, markText(id, 'fourth'))
  await edit(phone, id, { children: [...children, 'fourth'] })
  vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await phone.sync()
  expect(server.controls.readDocument(email, id)?.children).toEqual([...children, 'fourth'])
})

test('a highlight that was merged stays away when its document comes out of the Trash', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await remove(tablet, [id, 'first', 'second', 'third'])
  await tablet.sync()
  // It sends everything before it pulls.
  const pull = vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await add(phone, markText(id, 'fourth'))
  await edit(phone, id, { children: ['first', 'second', 'third', 'fourth'] })
  await phone.sync()
  await edit(phone, 'third', { content: 'third fourth' } as Partial<Document>)
  await removeHighlight(phone, 'fourth', 'highlights-merged')
  await phone.sync(3)
  pull.mockRestore()
  await syncInTurn(phone, tablet)
  expect(server.controls.readDocument(email, 'third')).toMatchObject({ content: 'third fourth' })
  expect(server.controls.readDocument(email, 'fourth')).toHaveProperty('deleted_at')
  expect(server.controls.readDocument(email, id)?.children).not.toContain('fourth')
})

test('a highlight that came back and was deleted again in full knowledge stays deleted', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await remove(phone, ['first'])
  await syncInTurn(phone, tablet)
  await add(tablet, markText(id, 'first'))
  await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
  await tablet.sync(7)
  await remove(tablet, ['first'])
  await syncInTurn(tablet, phone)
  expect(await tablet.documents.findByIds(['first'])).toEqual([])
})

test('a note that arrives while its highlight is being deleted brings it back', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'first', 'a-thought')
  await remove(phone, ['first'])
  afterNextPull(phone, () => tablet.sync(2))
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('first')
    expect((await documents.findOne('first'))?.children).toEqual(['a-thought'])
  }
})

test('a highlight stays deleted whose document goes while a pull is between two pages', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await remove(tablet, [id, 'first', 'second', 'third'])
  await edit(phone, 'first', { title: 'Sent' })
  await edit(phone, 'second', { content: 'second and more' } as Partial<Document>)
  server.controls.setPageSize(1)
  const { puller } = phone.syncer
  const fetchPage = puller._fetchServerState.bind(puller)
  const fetching = vi.spyOn(puller, '_fetchServerState').mockImplementation(async (query) => {
    const page = await fetchPage(query)
    if (page.documents['first']?.title === 'Sent') {
      fetching.mockRestore()
      await tablet.sync(2)
    }
    return page
  })
  await syncInTurn(phone, tablet)
  expect(await tablet.documents.findByIds(['first', 'second', 'third'])).toEqual([])
})

test.each<[string, Partial<Document>]>([
  ['a tag', { tags: { late: { name: 'late', created: 1_700_000_000_000 } } }],
  ['more text', { content: 'first and more' } as Partial<Document>],
])('%s that was on its way while its highlight was deleted brings it back', async (_, changes) => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(tablet, 'first', changes)
  await removeHighlight(phone, 'first')
  afterNextPull(tablet, () => phone.sync(3))
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('first')
    expect(await documents.findOne('first')).toMatchObject(changes)
  }
})

test('a highlight that another client has noted keeps its place, also when its deleter pulls no more', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'second', 'a-thought')
  await tablet.sync()
  await removeHighlight(phone, 'second')
  await phone.syncer.pushAllQueuedUpdates(10_000)
  expect(server.controls.readDocument(email, id)?.children).toContain('second')
})

test('a tag that crosses the deletion of its highlight outlives the death of the deleter', async () => {
  const device = makeDevice()
  const { phone, tablet, id } = await shareThreeHighlights(device)
  const tags = { late: { name: 'late', created: Date.now() } }
  await edit(tablet, 'second', { tags })
  await removeHighlight(phone, 'second')
  afterNextPull(phone, () => tablet.syncer.pushAllQueuedUpdates(10_000))
  await phone.syncer.pushAllQueuedUpdates(10_000)
  await phone.close()
  const restarted = await signIn(device)
  await syncInTurn(restarted, tablet)
  for (const { documents } of [restarted, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('second')
    expect(await documents.findOne('second')).toMatchObject({ tags })
  }
})

test('a highlight that is tagged and deleted in one go stays deleted', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  phone.goOffline()
  const tags = { late: { name: 'late', created: Date.now() } }
  await edit(phone, 'first', { tags })
  await edit(phone, 'second', { tags })
  await removeHighlight(phone, 'first')
  phone.goOnline()
  await syncInTurn(phone, tablet)
  expect(await tablet.documents.findByIds(['first'])).toEqual([])
})

test('a highlight that another client brings back and deletes again stays deleted', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await removeHighlight(phone, 'first')
  vi.setSystemTime(Date.now() + 60_000)
  await phone.sync(7, { isPollDue: false })
  await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
  await tablet.sync(7)
  await remove(tablet, ['first'])
  await syncInTurn(tablet, phone)
  expect(await tablet.documents.findByIds(['first'])).toEqual([])
})

test('a change of more documents than one statement can name is looked after too', async () => {
  const { syncer } = await signIn()
  const ids = Array.from({ length: 40_000 }, (_, index) => `document-${index}`)
  expect(await syncer.records.findHighlightIds(ids)).toEqual([])
})

test('many highlights deleted offline take few requests', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  const highlights = Array.from({ length: 30 }, (_, index) => markText(id, `text-${index}`))
  await client.documents.bulkInsert(highlights, { eventName: 'highlights-made' })
  await edit(client, id, { children: highlights.map((it) => it.id) })
  await client.sync(3)
  client.goOffline()
  for (const [index, highlight] of highlights.entries()) {
    await edit(client, id, { children: highlights.slice(index + 1).map((it) => it.id) })
    await remove(client, [highlight.id])
  }
  client.goOnline()
  server.controls.clearLogs()
  expect(await client.syncer.pushAllQueuedUpdates(60_000)).toBe(0)
  expect(server.controls.requests().length).toBeLessThan(20)
})

test('what others have changed is downloaded once, however many pushes it takes until the next pull', async () => {
  const client = await signIn()
  const ids = await client.documents.findAllIds()
  client.goOffline()
  for (const id of ids) {
    server.controls.changeDocument(email, id, { author: 'From elsewhere' })
  }
  for (const id of ids.slice(0, 50)) {
    await edit(client, id, { tags: { late: { name: 'late', created: 1_700_000_000_000 } } })
  }
  client.goOnline()
  const pageSizes: number[] = []
  const { puller } = client.syncer
  const fetchPage = puller._fetchServerState.bind(puller)
  vi.spyOn(puller, '_fetchServerState').mockImplementation(async (query) => {
    const page = await fetchPage(query)
    pageSizes.push(Object.keys(page.documents).length)
    return page
  })
  await client.sync(8)
  expect(sum(pageSizes)).toBeLessThan(2 * ids.length)
  server.controls.setPageSize(1000)
  expect(await readLibrary(client)).toEqual(await readServerLibrary())
})

test('a note in the Trash outlives a merge by a client that had not heard of it', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(phone, 'second', 'a-thought')
  await remove(phone, [id, 'first', 'second', 'third', 'a-thought'])
  await mergeInto(tablet, 'first', 'second', 'first second')
  await syncInTurn(phone, tablet)
  const find = (id: string) => tablet.documents.findOne({ selector: { id, _deleted: true } })
  expect((await find(id))?.children).toContain('second')
  expect((await find('second'))?.children).toEqual(['a-thought'])
})

test('two extensions of one highlight both stay, though its document is in the Trash', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await mergeInto(phone, 'second', 'first', 'first second')
  await remove(phone, [id, 'second', 'third'])
  await mergeInto(tablet, 'second', 'third', 'second third')
  await syncInTurn(phone, tablet)
  const read = (id: string) => server.controls.readDocument(email, id)
  const inTrash = await phone.documents.findOne({ selector: { id, _deleted: true } })
  expect(inTrash!.children!.map((it) => read(it)?.content)).toContain('first second')
})

test('a change of a list is made again where another device got in between', async () => {
  const client = await signIn()
  server.controls.changeState(email, { home: { views: ['a', 'b', 'c'] } })
  await client.sync()
  await client.updateState(({ persistent }) => void persistent.home!.views.splice(1, 1), {
    eventName: 'view-unpinned',
  })
  const unpinning = client.lastEvent()!
  afterNextPull(client, () =>
    server.controls.changeState(email, { home: { views: ['b', 'c', 'd'] } }),
  )
  await client.sync()
  expect(client.persistent.home).toEqual({ views: ['c', 'd'] })
  await client.undo.undoDocumentAction(unpinning, 'tap')
  expect(client.persistent.home).toEqual({ views: ['b', 'c', 'd'] })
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
    expect(await client.syncer.pushAllQueuedUpdates(60_000)).toBe(0)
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

test('a note that a merge replaces goes, also when the request was too large at first', async () => {
  const { phone } = await shareThreeHighlights()
  vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await writeNote(phone, 'first', 'old')
  await writeNote(phone, 'first', 'new')
  await phone.sync()
  server.controls.orderFault({ ...PUSH, status: 413, times: 2 })
  await phone.documents.deleteByIds(['old', 'third'], { eventName: 'highlights-merged' })
  await phone.sync(16)
  expect(server.controls.readDocument(email, 'old')).toHaveProperty('deleted_at')
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['new'])
})

test('changes arrive in the order made although the clock is set back, also between starts', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  const [id] = (await client.documents.findAllIds()) as [string]
  client.goOffline()
  await edit(client, id, { notes: 'first', title: 'first' })
  vi.setSystemTime(Date.now() - 120_000)
  await edit(client, id, { notes: 'second', title: 'second' })
  await client.close()
  const restarted = await start(device)
  restarted.goOffline()
  await restarted.setUp()
  await edit(restarted, id, { notes: 'third' })
  restarted.goOnline()
  await restarted.sync()
  expect(server.controls.readDocument(email, id)).toMatchObject({ notes: 'third', title: 'second' })
})

test.each(['POST', 'GET'])('a %s that is never answered is given up', async (method) => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  const { surroundings } = client
  const { requestWithAuth, requestTimeLimitMs } = surroundings
  await edit(client, id, { title: 'From here' })
  server.controls.changeDocument(email, id, { author: 'From there' })
  surroundings.requestTimeLimitMs = 50
  surroundings.requestWithAuth = (url, init) =>
    init.method === method ? new Promise(() => {}) : requestWithAuth(url, init)
  await client.sync(1)
  Object.assign(surroundings, { requestWithAuth, requestTimeLimitMs })
  await client.sync()
  const both = { title: 'From here', author: 'From there' }
  expect([
    server.controls.readDocument(email, id),
    await client.documents.findOne(id),
  ]).toMatchObject([both, both])
})

test.each([
  ['is sent at the next start', undefined],
  ['gives way to a later one', 'Shorter'],
])('a change that is too large holds nothing up, and %s', async (_, laterNotes) => {
  const device = makeDevice()
  const client = await signIn(device)
  const [id] = (await client.documents.findAllIds()) as [string]
  const [notes, title, author] = ['n'.repeat(9000), 'Title', 'Author']
  server.controls.orderFault({ ...PUSH, status: 413, moreBytesThan: 5000, times: 'always' })
  await edit(client, id, { title, notes, author })
  await pinView(client, 'later')
  server.controls.changeDocument(email, id, { summary: 'From elsewhere' })
  await client.sync(50)
  expect(server.controls.readDocument(email, id)).toMatchObject({ title, author })
  expect(server.controls.readState(email).home).toEqual({ views: ['later'] })
  expect(await client.documents.findOne(id)).toMatchObject({ notes, summary: 'From elsewhere' })
  expect(client.shownAlerts.map((alert) => alert.title)).toEqual(['A change is too large to sync'])

  if (laterNotes) {
    await edit(client, id, { notes: laterNotes })
    await client.sync()
  }
  await client.close()
  server.controls.clearFaults()
  await (await signIn(device)).sync()
  expect(server.controls.readDocument(email, id)).toMatchObject({ notes: laterNotes ?? notes })
})

const push = (client: TestClient) => client.sync()
const merge = (client: TestClient) => {
  client.syncer.records.cachedUpdatesStats.updates = 100
  return client.syncer.cachedState.maybeMergeUpdatesIntoCachedState()
}

async function expectBothAfterRestart(device: ReturnType<typeof makeDevice>): Promise<void> {
  const restarted = await start(device)
  restarted.goOffline()
  await restarted.setUp()
  expect(restarted.persistent.home).toEqual({ views: ['first', 'second'] })
  restarted.goOnline()
  await restarted.sync()
  expect(restarted.persistent.home).toEqual({ views: ['first', 'second'] })
  expect(server.controls.readState(email).home).toEqual({ views: ['first', 'second'] })
}

test('a checksum from the server makes no client download all of its library again', async () => {
  const client = await signIn()
  const { requestWithAuth } = client.surroundings
  client.surroundings.requestWithAuth = async (url, init) => {
    const answer = await (await requestWithAuth(url, init)).json()
    return Response.json({ ...answer, meta: { ...answer.meta, documents_checksum: 'other' } })
  }
  server.controls.clearLogs()
  await client.sync(3)
  const pulls = server.controls.requests().filter(({ method }) => method === 'GET')
  expect(pulls.length).toBeGreaterThan(1)
  expect(pulls.filter(({ path }) => !path.includes('updated_at'))).toEqual([])
})

test('what waits to be sent can be handed over for debugging', async () => {
  const client = await signIn()
  const files: string[][] = []
  const downloadFile = async (...file: string[]) => void files.push(file)
  client.surroundings.foreground = { ...client.surroundings.foreground, downloadFile }
  client.goOffline()
  await pinView(client, 'unsent')
  await client.background.downloadSyncerCacheForDebugging()
  await vi.waitUntil(() => files.length > 0)
  expect(files).toEqual([['debug.json', expect.stringContaining('unsent'), 'text/json']])
})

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

  await expectBothAfterRestart(device)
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

test('a first start that fails can be tried again, and then counts from the beginning', async () => {
  const client = await start()
  const { setUpStateTree } = await import('#/syncing/foreground/startUp/setUpStateTree')
  server.controls.orderFault({ path: '/ombrel/api/state/', skip: 2, status: 500 })
  await setUpStateTree()
  const alert = client.shownAlerts.pop()
  expect(alert?.title).toBe("Your library couldn't be loaded")
  expect(client.state.persistentStateNumberOfDocumentsAdded).toBeGreaterThan(0)

  alert?.buttons.find(({ text }) => text === 'Try again')?.onPress?.()
  await vi.waitUntil(() => client.state.persistentStateLoaded, { timeout: 5000 })
  expect(client.state.persistentStateNumberOfDocumentsAdded).toBe(250)
  expect(await client.documents.countAll()).toBe(250)
})

test('a profile that could not be had at the start comes later', async () => {
  const client = await start()
  const { setUpStateTree } = await import('#/syncing/foreground/startUp/setUpStateTree')
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'], shouldAdvanceTime: true })
  server.controls.orderFault({ path: '/ombrel/api/profile_details/', status: 500 })
  await setUpStateTree()
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(10_000)
    expect(client.state.client.profile).toMatchObject({ email })
  })
  vi.useFakeTimers({ toFake: ['Date'] })
})

const failToStart = (breakClient: (client: TestClient) => void) => async (device: TestDevice) => {
  const client = await start(device)
  const { setUpStateTree } = await import('#/syncing/foreground/startUp/setUpStateTree')
  breakClient(client)
  await setUpStateTree()
  const [button] = client.shownAlerts.pop()!.buttons
  expect(button?.text).toBe('Apply upgrade and restart')
  await button?.onPress?.()
}

async function findUnfitDatabase(device: TestDevice): Promise<void> {
  const path = '#/database/schemas/defineSchema'
  const defineSchema = () => Promise.reject(Object.assign(new Error('schema'), { code: 'DB6' }))
  vi.doMock(path, async (importOriginal) => ({
    ...(await importOriginal<object>()),
    defineSchema,
  }))
  await start(device).finally(() => vi.doUnmock(path))
}

test.each([
  [
    'for no known reason',
    failToStart(({ syncer }) => {
      vi.spyOn(syncer, 'setUpInitialState').mockRejectedValue(new Error('a fault of ours'))
    }),
  ],
  [
    'because of its database',
    failToStart(({ database }) => {
      const error = Object.assign(new Error(), { reason: 'the form changed' })
      vi.spyOn(database, 'initialize').mockRejectedValue(error)
    }),
  ],
  ['with a database that cannot be made to fit', findUnfitDatabase],
])('a start that fails %s loads all anew, and keeps what was not sent', async (_kind, fail) => {
  const device = makeDevice()
  const client = await signIn(device)
  await client.background.getAndSetProfileData()
  client.goOffline()
  await pinView(client, 'unsent')
  await client.close()

  await expect(fail(device)).rejects.toThrow('no app that could start anew')

  const again = await signIn(device)
  await again.background.getAndSetProfileData()
  await again.sync()
  expect(server.controls.readState(email).home).toEqual({ views: ['unsent'] })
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
  await client.syncer.records.putUpdates([brokenUpdate], 1)
  await pinView(client, 'second')
  await merge(client)

  await expectBothAfterRestart(device)
})

test('a library whose cached state cannot be rebuilt is downloaded anew', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  await client.syncer.records.putUpdates([brokenUpdate], 1)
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

test("a device knows of an account's data from the download until the last of it is gone", async () => {
  const { background, sessionIdStore } = await signIn()
  // The profile has not come yet, and may never.
  expect.soft(await background.isAccountOnDevice()).toBe(true)

  await background.getAndSetProfileData()
  const { Cache } = await import('#/database/cache')
  let isKnownMidway: boolean | undefined
  vi.spyOn(Cache, 'clear').mockImplementationOnce(async () => {
    isKnownMidway = await background.isAccountOnDevice()
  })
  await sessionIdStore.clear()
  await background.clearAllLocalData(false)
  expect([isKnownMidway, await background.isAccountOnDevice()]).toEqual([true, false])
})

test('a profile that is on its way at a sign-out leaves nothing; the next person needs no restart', async () => {
  const client = await signIn()
  const { background } = client
  const { accountWork } = await import('#/foundations/accountWork')
  const { keyValueStore } = await import('#/platform/keyValueStore')
  server.controls.orderFault({ path: '/ombrel/api/profile_details/', delayMs: 1000 })
  const profile = background.getAndSetProfileData().catch(({ name }: Error) => name)
  await client.sessionIdStore.clear()
  await background.clearAllLocalData(false)
  expect(await profile).toBe('AccountGoneError')
  expect(await keyValueStore('keptUpdates').keys()).toEqual([])
  await client.close()

  await client.sessionIdStore.set(server.controls.signIn(email))
  accountWork.begin()
  await client.database.initialize()
  await client.setUp()
  await background.getAndSetProfileData()
  await pinView(client, 'new')
  await client.sync()
  expect(server.controls.readState(email).home).toEqual({ views: ['new'] })
})

test('nothing is cleared while changes can neither be sent nor kept, until the person gives them up', async () => {
  const client = await signIn()
  await pinView(client, 'unsent')
  // Without a profile nobody knows whose they are.
  const clearing = client.background.clearAllLocalData(false)
  const answer = async (text: string) => {
    await vi.waitFor(() => expect(client.shownAlerts).toHaveLength(1))
    const [alert] = client.shownAlerts.splice(0)
    alert!.buttons.find((button) => button.text === text)!.onPress!()
  }
  await answer('Try again')
  await vi.waitFor(() => expect(client.shownAlerts).toHaveLength(1))
  expect(await client.documents.countAll()).toBeGreaterThan(0)
  await answer('Discard changes')
  await clearing
  expect(client.database.isInitialized()).toBe(false)
})

test('a library that is gone is asked nothing more, however long the app still runs', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'setInterval'], shouldAdvanceTime: true })
  const { background } = await signIn()
  const { startCrashReporter } = await import('#/platform/crashReporter')
  startCrashReporter({ endpoint: null, release: 'test' })
  const report = vi.spyOn(console, 'error')
  const { contentStores } = await import('#/syncing/background/items/contentStores')
  await background.loadDocumentContentInBackground()
  await contentStores.documentContent.loadAll()
  await background.clearAllLocalData(false)
  contentStores.documentContent.emit(ItemStoreEvent.ReceivedFromServer, {
    items: [{ id: '1', status: 'success', html: '<p>Late</p>' }],
  })
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(report).not.toHaveBeenCalled()
  vi.useFakeTimers({ toFake: ['Date'] })
})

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
