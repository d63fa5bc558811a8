/*
 * Checks which change wins when one that waited on a device arrives after another device has
 * changed the same thing: moves, deletions, reading places and the text that is open. Most tests
 * share documents, take a client offline, change both sides with the clock set forward in between,
 * then reconnect and expect the same result on both. The order of edits and clock steps is the
 * very thing under test, so moving a line can turn a case into its opposite. The last two tables
 * skip the clients and hand `listOvertaken` made-up events, which lets them set times and patches
 * exactly.
 */
import { describe, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { serverClock } from '#/foundations/serverClock'
import type { UserEvent } from '#/foundations/stateTypes'
import { listOvertaken } from '#/syncing/background/twoDevices/listOvertaken'
import { recoverDocumentEventName } from '#/syncing/steeringEvents'
import { makeDevice, type TestClient } from '#/syncing/testClient.node'
import {
  add,
  edit,
  markText,
  PUSH,
  remove,
  server,
  setUpDevices,
  shareDocuments,
  shareThreeHighlights,
  signIn,
  start,
  syncInTurn,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

const HOUR_MS = 3_600_000

/**
 * Counts from where the mocked clock stands, so calls add up: two of them put it 96 hours ahead.
 */
const passTime = () => vi.setSystemTime(Date.now() + 48 * HOUR_MS)

/**
 * The status and the time of the move have to change together, as later moves are weighed against
 * `last_status_update`.
 */
const move = (client: TestClient, id: string, triage_status: string) =>
  edit(client, id, { triage_status, last_status_update: Date.now() } as Partial<Document>)

// The last column is what becomes of 'other', which the tablet never touches: there the action on
// the whole list has to hold.
test.each<[string, (phone: TestClient, ids: string[]) => unknown, object | null]>([
  [
    'moved',
    (phone, ids) => Promise.all(ids.map((id) => move(phone, id, 'archive'))),
    expect.objectContaining({ triage_status: 'archive' }),
  ],
  ['deleted', (phone, ids) => remove(phone, ids, 'delete-all-documents-in-list'), null],
])(
  'a move that waited for a connection holds where another device has %s a whole list since',
  async (_, takeList, other) => {
    const ids = ['chosen', 'other']
    const { phone, tablet } = await shareDocuments(ids)
    tablet.goOffline()
    await move(tablet, 'chosen', 'later')
    passTime()
    await takeList(phone, ids)
    await phone.sync(3)
    tablet.goOnline()
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      // The move is 48 hours older than the action on the list and wins all the same, because
      // somebody picked this document by itself, while the list merely included it.
      expect(await documents.findOne('chosen')).toMatchObject({ triage_status: 'later' })
      expect(await documents.findOne('other')).toEqual(other)
    }
  },
)

test('a move that waited for a connection holds where who moved a whole list since took the document for one in its place', async () => {
  const ids = ['chosen', 'other']
  const { phone, tablet } = await shareDocuments(ids)
  await move(phone, 'chosen', 'later')
  await syncInTurn(phone, tablet)
  // Signs in while 'chosen' is in 'later' and does not sync again before it moves the list, so it
  // misses the move to the Archive.
  const laptop = await signIn()
  await move(phone, 'chosen', 'archive')
  await syncInTurn(phone, tablet)
  tablet.goOffline()
  await move(tablet, 'chosen', 'new')
  passTime()
  // For 'chosen' the laptop writes the status that it believes is there already, so only the time
  // changes for this document.
  await laptop.documents.findByIdsAndIncrementalModify(
    ids,
    (it) => ({ ...it, triage_status: 'later', last_status_update: Date.now() }) as Document,
    { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
  )
  await laptop.sync(3)
  // The laptop's action did not really move 'chosen', so the phone's 'archive' stands. The newer
  // time that the action wrote must not make the tablet's waiting move look overtaken either.
  expect(await laptop.documents.findOne('chosen')).toMatchObject({ triage_status: 'archive' })
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  expect(await phone.documents.findOne('chosen')).toMatchObject({ triage_status: 'new' })
})

test('who has moved a list without a connection, and taken that back, brings nothing back that was deleted', async () => {
  const ids = ['undone', 'other']
  const { phone, tablet } = await shareDocuments(ids)
  tablet.goOffline()
  await tablet.documents.findByIdsAndIncrementalModify(
    ids,
    (it) => ({ ...it, triage_status: 'later', last_status_update: Date.now() }) as Document,
    { eventName: 'move-all-docs-to-new-status', userInteraction: 'tap' },
  )
  // Now two events wait, the move and its undo, which cancel each other out. Unlike a move that
  // stands, they are no reason to bring back what the phone deletes afterwards.
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  passTime()
  await remove(phone, ids)
  await phone.sync(3)
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(ids)).toEqual([])
  }
})

test.each([true, false])(
  'who has moved a document without a connection, and taken that back, leaves it where another device has put it (%s: before)',
  async (isBefore) => {
    const { phone, tablet } = await shareDocuments(['a'])
    const moveElsewhere = async () => {
      await move(phone, 'a', 'later')
      await phone.sync(3)
    }
    tablet.goOffline()
    // Together with its counterpart below, this runs `moveElsewhere` exactly once: before the
    // tablet's move if `isBefore`, otherwise after the undo. Where it is skipped, `await` just
    // gets a boolean.
    await (isBefore && moveElsewhere())
    await move(tablet, 'a', 'archive')
    await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
    await (isBefore || moveElsewhere())
    tablet.goOnline()
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      // The tablet's undo returns to the status it knew, which is not 'later' in either case. Sent
      // as an ordinary move, it would undo the phone's work.
      expect(await documents.findOne('a')).toMatchObject({ triage_status: 'later' })
    }
  },
)

test('where a text was left without a connection holds, unless another device has opened it since', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  // Each call is two days after whatever came before, so the order of the calls is the order in
  // which the text was read. Opening and scrolling are separate edits.
  const readTo = async (client: TestClient, scrollDepth: number) => {
    passTime()
    await edit(client, id, { lastOpenedAt: Date.now() })
    await edit(client, id, { currentScrollPosition: { scrollDepth, serializedPosition: null } })
  }
  // Ends a round: the phone sends its state first, so the tablet comes back to a server that
  // already has it. The rounds share one document, so each starts from the place that the last one
  // settled on.
  const expectPlace = async (scrollDepth: number) => {
    await phone.sync(3)
    passTime()
    tablet.goOnline()
    await syncInTurn(tablet, phone)
    for (const { documents } of [phone, tablet]) {
      expect(await documents.findOne(id)).toMatchObject({ currentScrollPosition: { scrollDepth } })
    }
  }
  tablet.goOffline()
  await readTo(tablet, 0.2)
  await readTo(phone, 0.4)
  // The phone has opened the text and read on after the tablet, so the tablet's 0.2 arrives too
  // late.
  await expectPlace(0.4)

  tablet.goOffline()
  await readTo(phone, 0.5)
  await readTo(tablet, 0.3)
  // The other way round: the tablet was the last to read, so its 0.3 holds, though it is sent
  // later and lies further up than 0.5.
  await expectPlace(0.3)

  // Somebody who only opens it, or marks it as seen, has not read on.
  tablet.goOffline()
  await readTo(tablet, 0.6)
  await readTo(tablet, 0.7)
  passTime()
  await edit(phone, id, { lastOpenedAt: Date.now() })
  await expectPlace(0.7)
})

test('where a text was left last holds, also where another device has passed the same place without a connection before', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const leftAt = (scrollDepth: number): Partial<Document> => ({
    currentScrollPosition: { scrollDepth, serializedPosition: null },
  })
  tablet.goOffline()
  await edit(tablet, id, { lastOpenedAt: Date.now() })
  // More than one request holds.
  for (let page = 1; page <= 15; page++) {
    await edit(tablet, id, leftAt(page / 20))
  }
  passTime()
  // 12 / 20 is exactly what the tablet wrote on its twelfth step, so equal values don't prove that
  // the place is the tablet's own. Taken for that, it would be replaced by the tablet's last one,
  // 15 / 20, which is two days older.
  await edit(phone, id, { ...leftAt(12 / 20), lastOpenedAt: Date.now() })
  await phone.sync(3)
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toMatchObject(leftAt(12 / 20))
  }
})

test('what was opened without a connection is gone on with, unless somebody has opened another text since', async () => {
  const { phone, tablet } = await shareDocuments(['a', 'b', 'c'])
  // Opening changes two things: the persistent state, which says what to go on with, and
  // `lastOpenedAt` of the document. The rounds below tell them apart, as marking a text as seen
  // changes only the second.
  const open = async (client: TestClient, id: string) => {
    passTime()
    const options = { eventName: 'set-currently-reading-doc', userInteraction: 'tap' }
    await client.updateState(({ persistent }) => {
      Object.assign(persistent, { currentlyReadingId: id, currentlyReadingListQuery: id })
    }, options)
    await edit(client, id, { lastOpenedAt: Date.now() })
  }
  const expectToContinue = async (id: string) => {
    await phone.sync(3)
    passTime()
    tablet.goOnline()
    await syncInTurn(tablet, phone)
    for (const { persistent } of [phone, tablet]) {
      expect(persistent).toMatchObject({ currentlyReadingId: id, currentlyReadingListQuery: id })
    }
  }
  tablet.goOffline()
  await open(tablet, 'a')
  await open(phone, 'b')
  await expectToContinue('b')

  tablet.goOffline()
  await open(phone, 'b')
  // The tablet passes through the same text that the phone has open before it goes on to 'a'. That
  // the two agree for a moment must not make its last step count as overtaken.
  await open(tablet, 'b')
  await open(tablet, 'a')
  await expectToContinue('a')

  // Who marks a text as seen doesn't read it.
  tablet.goOffline()
  await open(tablet, 'b')
  passTime()
  await edit(phone, 'c', { lastOpenedAt: Date.now() })
  await expectToContinue('b')
})

test.each([
  ['noted down', false],
  ['stored', true],
])(
  'a place that the last run had only %s gives way to where another device, yet unheard of, has read since',
  async (_, isStored) => {
    // Kept outside the client, so that a second run can start on the same device after the first
    // is closed.
    const device = makeDevice()
    const { phone, tablet, id } = await shareThreeHighlights(device)
    const leftAt = (scrollDepth: number): Partial<Document> => ({
      currentScrollPosition: { scrollDepth, serializedPosition: null },
    })
    // The time at which the place was left, one second before the tablet reads on. Both cases have
    // to be judged by it, not by when the next run sends the place.
    const madeAt = Date.now()
    if (isStored) {
      await edit(phone, id, leftAt(0.1))
    }
    await phone.close()
    vi.setSystemTime(madeAt + 1000)
    await edit(tablet, id, { ...leftAt(1), lastOpenedAt: Date.now() })
    await tablet.sync(3)
    const nextRun = await start(device)
    // In this case the place gets written only in the next run, after the tablet's. The `madeAt`
    // option carries its real age; without it, the place would pass for the newest.
    if (!isStored) {
      const options = { eventName: 'place-saved', userInteraction: 'scroll', madeAt }
      await nextRun.documents.findOneAndIncrementalPatch(id, leftAt(0.1), options)
    }
    // Comes after the patch, so the old place is already there when this run first hears of the
    // tablet's reading.
    await nextRun.setUp()
    await syncInTurn(nextRun, tablet)
    for (const { documents } of [nextRun, tablet]) {
      expect(await documents.findOne(id)).toMatchObject(leftAt(1))
    }
  },
)

test('where another device has listened on holds against who has scrolled without a connection before', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const heardAt = (trackPos: number): Partial<Document> => ({
    ttsPosition: { paraIndex: 1, trackPos, word: 'map' },
  })
  await edit(tablet, id, heardAt(1))
  await syncInTurn(tablet, phone)
  tablet.goOffline()
  // Scrolling by hand also clears the listening position. This waiting edit therefore holds a
  // removal, which would wipe out the phone's later `trackPos` of 2 if it were applied on arrival.
  await edit(tablet, id, {
    currentScrollPosition: { scrollDepth: 0.1, serializedPosition: null },
    ttsPosition: undefined,
  } as Partial<Document>)
  passTime()
  await edit(phone, id, { ...heardAt(2), lastOpenedAt: Date.now() })
  await phone.sync(3)
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toMatchObject(heardAt(2))
  }
})

test('a move that waited for a connection holds where an unsubscription has left the post in the Archive since, but no deletion', async () => {
  const { phone, tablet } = await shareDocuments(['post', 'deleted'])
  tablet.goOffline()
  await move(tablet, 'post', 'later')
  await remove(tablet, ['deleted'])
  passTime()
  const now = Date.now()
  // What leaving a feed writes, all with one time. This `last_status_update` is two days newer
  // than the tablet's move, so going by time alone would let the Archive win.
  const left = { saved_from_feed_at: now, last_status_update: now, shows_in_feed: false }
  for (const id of ['post', 'deleted']) {
    await edit(phone, id, { ...left, triage_status: 'archive' } as Partial<Document>)
  }
  await phone.sync(3)
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('post')).toMatchObject({ triage_status: 'later' })
    // A waiting deletion gets no such preference: the document stays, in the Archive, where a
    // chosen move would have held.
    expect(await documents.findOne('deleted')).toMatchObject({ triage_status: 'archive' })
  }
})

test('a move that waited for a connection gives way to a later one, though the clock was ahead once', async () => {
  const { phone, tablet } = await shareDocuments(['doc'])
  const now = Date.now()
  vi.setSystemTime(now + 48 * HOUR_MS)
  // Leaves a time on the document that lies 48 hours ahead once the clock is put right.
  await move(phone, 'doc', 'later')
  vi.setSystemTime(now)
  await syncInTurn(phone, tablet)
  phone.goOffline()
  // Made at `now`, two minutes before the tablet's move to the Archive, and sent two minutes after
  // it. It has to lose to that move, whatever the stray time from two days ahead suggests.
  await move(phone, 'doc', 'new')
  vi.setSystemTime(now + 120_000)
  await move(tablet, 'doc', 'archive')
  await tablet.sync(3)
  vi.setSystemTime(now + 240_000)
  phone.goOnline()
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne('doc')).toMatchObject({ triage_status: 'archive' })
  }
})

test('a move that waited for a connection leaves a document where somebody has moved it since', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  tablet.goOffline()
  await move(tablet, id, 'new')
  // Kept for the undo further down, when the move has long given way to the phone's.
  const swipe = tablet.lastEvent()!
  passTime()
  await move(phone, id, 'later')
  await phone.sync(3)
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  const expectLater = async () => {
    for (const { documents } of [phone, tablet]) {
      expect(await documents.findOne(id)).toMatchObject({ triage_status: 'later' })
    }
  }
  await expectLater()
  // The move had no lasting effect, so taking it back must have none either: returning to the
  // status before the swipe would override 'later'.
  await tablet.undo.undoDocumentAction(swipe, 'tap')
  await syncInTurn(tablet, phone)
  await expectLater()

  // The other way round, the one without a connection was the last.
  tablet.goOffline()
  await move(phone, id, 'new')
  passTime()
  await move(tablet, id, 'later')
  await move(tablet, id, 'archive')
  passTime()
  await phone.sync(3)
  tablet.goOnline()
  // Cuts the connection after a push, so the tablet gets no word of whether its moves arrived.
  // Trying again must not make it take its own earlier move for somebody else's.
  server.controls.orderFault({ ...PUSH, dropConnection: 'after' })
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toMatchObject({ triage_status: 'archive' })
  }
})

// After the title and event name, a row gives what happens to the clock, whether a new tag alone
// saves the document, and whether the deletion is sent before the other change is made. A tag
// saves it only from the deletion of a whole list.
describe.each([
  ['that waited for a connection', 'full-document-deleted', passTime, false, false],
  ['of its whole list', 'delete-all-documents-in-list', () => {}, true, false],
  ['of its whole list, sent first,', 'delete-all-documents-in-list', () => {}, true, true],
])('a deletion %s', (_deletion, eventName, wait, sparesTagged, isSentFirst) => {
  test.each<[string, boolean, (phone: TestClient, id: string) => unknown]>([
    ['moved', true, (phone, id) => move(phone, id, 'later')],
    ['noted', true, (phone, id) => edit(phone, id, { notes: 'To keep' })],
    [
      'tagged',
      sparesTagged,
      (phone, id) => edit(phone, id, { tags: { late: { name: 'late', created: Date.now() } } }),
    ],
    [
      'highlighted',
      true,
      async (phone, id) => {
        await add(phone, markText(id, 'fourth'))
        await edit(phone, id, { children: ['first', 'second', 'third', 'fourth'] })
      },
    ],
    ['given a note on a highlight', true, (phone) => writeNote(phone, 'second', 'a-thought')],
    ['only opened', false, (phone, id) => edit(phone, id, { lastOpenedAt: Date.now() })],
  ])('meets a document that was %s since', async (...row) => {
    const [, stays, change] = row
    const { phone, tablet, id } = await shareThreeHighlights()
    // Another document that goes in the same deletion and that nobody changes afterwards. It has
    // to be gone in each case, which shows that sparing one document does not cancel the whole
    // action.
    const otherId = (await tablet.documents.findAllIds()).find((it) => it !== id)!
    tablet.goOffline()
    await remove(tablet, [id, 'first', 'second', 'third', otherId], eventName)
    wait()
    // The phone does not sync here, so it makes its change without knowing that the document is
    // already deleted on the server.
    if (isSentFirst) {
      tablet.goOnline()
      await tablet.sync(3)
    }
    await change(phone, id)
    const listChildren = async ({ documents }: TestClient) =>
      (await documents.find({ selector: { parent: id }, sort: [{ id: 'asc' }] })).map((it) => it.id)
    // Recorded after the change and before the phone syncs, so this is what has to survive, a
    // fourth highlight included.
    const [document, children] = [await phone.documents.findOne(id), await listChildren(phone)]
    await phone.sync(3)
    tablet.goOnline()
    await syncInTurn(tablet, phone)
    for (const client of [phone, tablet]) {
      const { triage_status, notes, children: listed } = document!
      // `notes` is compared only where the change wrote some; otherwise the spread adds nothing to
      // the expectation.
      expect(await client.documents.findOne(id)).toEqual(
        stays
          ? expect.objectContaining({ triage_status, children: listed, ...(notes && { notes }) })
          : null,
      )
      // Highlights share the fate of their document: either the whole list comes back or none of
      // it.
      expect(await listChildren(client)).toEqual(stays ? children : [])
      expect(await client.documents.findOne(otherId)).toBeNull()
    }
  })
})

test('a document stays deleted that was chosen for that, or of which others have only renamed a tag since', async () => {
  const ids = ['chosen', 'tagged', 'other']
  const { phone, tablet } = await shareDocuments(ids)
  // Tagged and synced before the deletion, so the later renaming is the only thing that happens to
  // this document afterwards. Unlike a tag newly given, that doesn't save it.
  await edit(phone, 'tagged', { tags: { recipes: { name: 'recipes', created: Date.now() } } })
  await syncInTurn(phone, tablet)
  await remove(phone, ['chosen'], 'full-document-deleted')
  await phone.sync(3)
  passTime()
  await remove(phone, ['tagged', 'other'], 'delete-all-documents-in-list')
  await phone.sync(3)
  // This deletion named the one document and was sent before the note was written, so the note
  // comes too late. After the deletion of a whole list, the same note would have kept the
  // document.
  await edit(tablet, 'chosen', { notes: 'Too late' })
  await tablet.renameTag({ prevTagName: 'recipes', newTagName: 'food', options: {} })
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findByIds(ids)).toEqual([])
  }
})

test('a document stays whose deletion was undone without a connection, while another device had it in hand', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await edit(phone, id, { notes: 'To keep' })
  await syncInTurn(phone, tablet)
  phone.goOffline()
  await remove(phone, [id, 'first', 'second', 'third'], 'full-document-deleted')
  // The deletion and its undo wait together and have to be judged together: if the tablet's new
  // title held back the undo but not the deletion, the document would be gone.
  await phone.undo.undoDocumentAction(phone.lastEvent()!, 'tap')
  await edit(tablet, id, { title: 'Named meanwhile' })
  await tablet.sync(3)
  passTime()
  phone.goOnline()
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect(await documents.findOne(id)).toMatchObject({ notes: 'To keep' })
  }
})

test('a document that was highlighted since keeps its highlights where its restore was undone without a connection', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const ids = [id, 'first', 'second', 'third']
  tablet.goOffline()
  await remove(tablet, ids, 'full-document-deleted')
  await tablet.documents.findAndIncrementalModify(
    { selector: { id: { $in: ids }, _deleted: true } },
    (document) => ({ ...document, _deleted: false }),
    { eventName: recoverDocumentEventName, userInteraction: 'tap' },
  )
  // Three events wait now, deletion, restore and undo of the restore, which amount to a deletion.
  // The highlight that the phone adds later outweighs them, as it would a plain one.
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  passTime()
  await add(phone, markText(id, 'fourth'))
  await edit(phone, id, { children: ['first', 'second', 'third', 'fourth'] })
  await phone.sync(3)
  tablet.goOnline()
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    const found = await documents.findByIds([...ids, 'fourth'])
    // Both sides are sorted because only the set matters: the document, its three old highlights
    // and the new one.
    expect(found.map((it) => it.id).sort()).toEqual([...ids, 'fourth'].sort())
  }
})

// All in hours: `lag` is how far the device's clock is behind the server's, `age` how long ago the
// move was made, and `movedAgo` how long ago the document was moved by server time. Negative
// values mean a fast clock or a time still to come.
test.each([
  ['made just now, with a clock that is slow', { lag: 3, age: 0, movedAgo: 1 }, false],
  ['made after the other, with a clock that is slow', { lag: 3, age: 1, movedAgo: 2 }, false],
  ['made before the other, with a clock that is fast', { lag: -3, age: 2, movedAgo: 1 }, true],
  ['older than one from a clock that is fast', { lag: 0, age: 2, movedAgo: -1 }, false],
])('a move that was %s', (_, { lag, age, movedAgo }, isOvertaken) => {
  const now = Date.now() + 1000 * HOUR_MS
  serverClock.set(now)
  vi.setSystemTime(now - lag * HOUR_MS)
  // Read by the device's clock. In the first row this gives `now - 3h`, which looks older than the
  // other move at `now - 1h`, yet it was made just now. In the third it gives `now + 1h`, which
  // looks newer, yet it was made two hours ago and is overtaken.
  const madeAt = Date.now() - age * HOUR_MS
  const path = '/documents/doc/last_status_update'
  const forwardPatch = [{ op: 'replace', path, value: madeAt }]
  const event = { timestamp: madeAt, dataUpdates: { forwardPatch, reversePatch: [] } }
  // In the last row this lies an hour ahead of the server, a time at which nobody can have moved
  // it yet, so it does not overtake a move from two hours ago.
  const document = { id: 'doc', last_status_update: now - movedAgo * HOUR_MS } as Document
  const known = { deletedCopies: {}, deletions: new Map() }
  const overtaken = listOvertaken(event as unknown as UserEvent, { doc: document }, known)
  expect(overtaken).toEqual(isOvertaken ? ['doc'] : [])
})

test.each([
  ['a note', { op: 'add', path: '/documents/new', value: { id: 'new', category: 'note' } }],
  ['a longer highlight', { op: 'replace', path: '/documents/new/content', value: 'Both' }],
])(
  '%s takes the place of another one, whatever others have written on a document that is deleted later',
  (_name, operation) => {
    const now = Date.now() + 1000 * HOUR_MS
    serverClock.set(now)
    vi.setSystemTime(now)
    // Adding or extending 'new' and removing 'old' in one event is a replacement, not a deletion
    // that others could have overtaken.
    const forwardPatch = [operation, { op: 'remove', path: '/documents/old' }]
    const event = { timestamp: now - HOUR_MS, dataUpdates: { forwardPatch, reversePatch: [] } }
    const document = { id: 'doc', notes: 'To keep' } as Document
    // The deleted copy has no notes while the present document has some, which is how a document
    // looks that was changed after its deletion. The event never names 'doc', so this must not
    // count against it.
    const known = { deletedCopies: { doc: { id: 'doc' } as Document }, deletions: new Map() }
    expect(listOvertaken(event as unknown as UserEvent, { doc: document }, known)).toEqual([])
  },
)
