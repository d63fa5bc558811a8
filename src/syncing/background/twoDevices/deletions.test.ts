/*
 * Checks which deletions hold and which give way when two devices, or a device and the server,
 * disagree about a document, its highlights and its notes. The tests bring about a certain timing:
 * they take a device offline, limit its rounds of syncing, hook a change in after a pull, or
 * replace the puller's method so that a device sends without hearing anything. Some read the
 * server's copy directly, because a later pull could put right what the push got wrong. A replaced
 * pull has to be restored before a test can expect that device to learn of others' changes.
 */
import { expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { recoverDocumentEventName } from '#/syncing/steeringEvents'
import { makeDevice } from '#/syncing/testClient.node'
import {
  add,
  afterNextPull,
  edit,
  email,
  markText,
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

test('a highlight stays in its document when two clients delete others by their place', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  phone.goOffline()
  // The phone removes place 1 of first, second, third. By the time that is sent, the tablet has
  // removed "first", and place 1 of what remains is "third". Taken literally, the phone's change
  // would drop the wrong highlight.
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

test('a highlight that stays since another device has tagged it keeps its note', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(phone, 'second', 'note')
  await syncInTurn(phone, tablet)
  await edit(tablet, 'second', { tags: { salt: { name: 'salt', created: Date.now() } } })
  const unlist = (document: Document) => ({ ...document, children: ['first', 'third'] })
  // Deletes the highlight with its note and takes the highlight off the list in one call. The tag
  // on the tablet speaks for "second" alone, so the note has to be kept on account of its
  // highlight.
  await phone.documents.deleteAndModify(['second', 'note'], [id], unlist, {
    eventName: 'highlight-deleted',
    userInteraction: 'tap',
  })
  await syncInTurn(tablet, phone)
  for (const client of [phone, tablet]) {
    expect(await client.documents.findAllIds()).toEqual(expect.arrayContaining(['second', 'note']))
  }
})

test('a highlight that was deleted before its document leaves the list, though others have gone on with that', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  phone.goOffline()
  await removeHighlight(phone, 'second')
  await phone.sync()
  await remove(phone, [id, 'first', 'third'])
  await add(tablet, markText(id, 'fourth'))
  // The tablet has not heard of the deletion, so its list still names "second" next to the new
  // "fourth".
  await edit(tablet, id, { children: ['first', 'second', 'third', 'fourth'] })
  await tablet.sync(5)
  vi.setSystemTime(Date.now() + 120_000)
  phone.goOnline()
  // Before a pull can put the list right.
  const pull = vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await phone.sync(3)
  // Pulls work again from here; without them the phone could not get back the document that it has
  // deleted itself.
  pull.mockRestore()
  // The new highlight keeps the document alive against the phone's deletion, but the earlier
  // deletion of "second" stands: of the four in the tablet's list, three remain. This has to be
  // right on the server before the phone has pulled.
  expect(server.controls.readDocument(email, id)?.children).toEqual(['first', 'third', 'fourth'])
  await syncInTurn(phone, tablet)
  for (const client of [phone, tablet]) {
    expect((await client.documents.findOne(id))?.children).toEqual(['first', 'third', 'fourth'])
    expect(await client.documents.findAllIds()).not.toContain('second')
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
  // The phone has still not pulled, so its push and the tablet's rounds must have been enough to
  // take both deleted highlights off the list.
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
  // Changes the server's copy directly. The list of the document goes on naming "second", and the
  // phone has no event of its own from which it could know of the deletion.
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
  // Kept so that the very same list, with "second" in it, can be put back further down.
  const { children } = server.controls.readDocument(email, id)!
  server.controls.changeDocument(email, id, { children: ['first'] })
  await phone.syncer.pushAllQueuedUpdates(10_000)
  // The list became shorter after the phone had worked out its correction. Applied to this list,
  // the correction must not remove "first" or add anything.
  expect(server.controls.readDocument(email, id)?.children).toEqual(['first'])
  server.controls.changeDocument(email, id, { children })
  // The wrong list is back as it was. A client that considered its correction done after the first
  // attempt would leave "second" in it.
  await phone.sync(5)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['first', 'third'])
})

test('the Trash holds a document as it was last, with highlights that this client never saw', async () => {
  const [phone, tablet] = [await signIn(), await signIn()]
  const [id] = (await phone.documents.findAllIds()) as [string]
  await add(phone, markText(id, 'unseen'))
  await edit(phone, id, { children: ['unseen'], notes: 'The last word' })
  await remove(phone, [id, 'unseen'])
  // The phone empties its Trash before it has sent anything. Afterwards the tablet has the
  // document in its Trash, with a highlight that it never saw alive, while the phone's Trash stays
  // empty.
  await phone.documents.clearDeleted()
  await syncInTurn(phone, tablet)
  const inTrash = { _deleted: true, 'localOnly.indexFields.triage_status_exists': 1 }
  expect(await tablet.documents.find({ selector: { id, ...inTrash } })).toMatchObject([
    { children: ['unseen'], notes: 'The last word' },
  ])
  expect(await tablet.documents.findIds({ selector: { _deleted: true } })).toContain('unseen')
  expect(await phone.documents.findIds({ selector: { id, ...inTrash } })).toEqual([])
})

test('a restore brings back what only another client knew when both deleted the document', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  const shared = [id, 'first', 'second', 'third']
  await add(phone, markText(id, 'unseen'))
  await writeNote(phone, 'unseen', 'its-note')
  await writeNote(phone, 'first', 'new-note')
  await edit(phone, id, { children: ['first', 'second', 'third', 'unseen'] })
  // The tablet knows just the four `shared` ids. `completeRestore` reaches the others by walking
  // the lists of children: the document leads to "unseen" and that to "its-note", while "first",
  // which is restored anyway, leads to "new-note".
  await remove(phone, [...shared, 'unseen', 'its-note', 'new-note'])
  await remove(tablet, shared)
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('unseen')
    expect(await documents.findByIds(['unseen', 'its-note', 'new-note'])).toHaveLength(3)
  }
})

test.each(['before', 'after'])(
  'a tag that arrives %s the deletion of its highlight keeps it',
  async (order) => {
    const { phone, tablet, id } = await shareThreeHighlights()
    await removeHighlight(phone, 'first')
    await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
    // Both changes exist before the first sync, so the two cases differ solely in which device
    // goes first.
    await (order === 'before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    for (const { documents } of [phone, tablet]) {
      expect((await documents.findOne(id))?.children).toContain('first')
      expect(Object.keys((await documents.findOne('first'))!.tags!)).toEqual(['late'])
    }
  },
)

test('a highlight made right after a restore has its place, though the server listed fewer by then', async () => {
  const { phone, id } = await shareThreeHighlights()
  await remove(phone, [id])
  // Made while the document is in the Trash and not entered in its list, so the server still lists
  // three highlights when the restore names four.
  await add(phone, markText(id, 'brought-back'))
  await phone.sync()
  const children = ['first', 'second', 'third', 'brought-back']
  await phone.documents.findAndIncrementalModify(
    { selector: { id, _deleted: true } },
    (document) => ({ ...document, _deleted: false, children }),
    { eventName: recoverDocumentEventName },
  )
  // On the phone this one has place 4, behind four others, but the server's own list has just
  // three. That is why `sendChildLists` sends the whole list along with the restore, before later
  // changes refer to places in it.
  await add(phone, markText(id, 'fourth'))
  await edit(phone, id, { children: [...children, 'fourth'] })
  vi.spyOn(phone.syncer.puller, 'consumeServerToForegroundUpdates').mockResolvedValue()
  await phone.sync()
  expect(server.controls.readDocument(email, id)?.children).toEqual([...children, 'fourth'])
})

test('a highlight that came back and was deleted again in full knowledge stays deleted', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await remove(phone, ['first'])
  await syncInTurn(phone, tablet)
  await add(tablet, markText(id, 'first'))
  await edit(tablet, 'first', { tags: { late: { name: 'late', created: Date.now() } } })
  // The tablet sends the tag and hears how things stand, so the deletion that follows is made in
  // knowledge of it. A tag that was already known must not bring the highlight back.
  await tablet.sync(7)
  await remove(tablet, ['first'])
  await syncInTurn(tablet, phone)
  expect(await tablet.documents.findByIds(['first'])).toEqual([])
})

test('a highlight stays deleted whose document goes while a pull is between two pages', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await remove(tablet, [id, 'first', 'second', 'third'])
  await edit(phone, 'first', { title: 'Sent' })
  await edit(phone, 'second', { content: 'second and more' } as Partial<Document>)
  server.controls.setPageSize(1)
  const { puller } = phone.syncer
  // Bound before the spy is put in place. Fetched later, it would be the replacement itself, which
  // would then call itself without end.
  const fetchPage = puller._fetchServerState.bind(puller)
  const fetching = vi.spyOn(puller, '_fetchServerState').mockImplementation(async (query) => {
    const page = await fetchPage(query)
    // The phone's own edit in a page shows that the pull is under way. With one document per page,
    // the tablet's deletion then falls between this page and the next.
    if (page.documents['first']?.title === 'Sent') {
      // Restored first, so that the deletion is hooked in once and the remaining pages are fetched
      // as usual.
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
  // The tablet has pulled before the phone's deletion arrives, so it sends its change without
  // knowing that the highlight is gone.
  afterNextPull(tablet, () => phone.sync(3))
  await syncInTurn(tablet, phone)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('first')
    expect(await documents.findOne('first')).toMatchObject(changes)
  }
})

test('a tag that crosses the deletion of its highlight outlives the death of the deleter', async () => {
  const device = makeDevice()
  // The device is made here and passed in, so that signing in again with it below continues with
  // what the closed client has left there.
  const { phone, tablet, id } = await shareThreeHighlights(device)
  const tags = { late: { name: 'late', created: Date.now() } }
  await edit(tablet, 'second', { tags })
  await removeHighlight(phone, 'second')
  // The tag arrives after the phone has pulled and before its deletion is through. The phone is
  // closed right after the push, so the restarted client has to notice the tag and bring the
  // highlight back.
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
  // Tagged as well but not deleted. The tag on "first" comes from the same device that deletes it
  // and therefore is no sign that somebody else still wants it.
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
  // The tag brings the highlight back at first, as the tablet had not heard of the deletion when
  // it set it. Only with these rounds behind it does the tablet delete the highlight knowingly.
  await tablet.sync(7)
  await remove(tablet, ['first'])
  await syncInTurn(tablet, phone)
  expect(await tablet.documents.findByIds(['first'])).toEqual([])
})

test('a change of more documents than one statement can name is looked after too', async () => {
  const { syncer } = await signIn()
  // None of these ids exists, so the empty result is no surprise. What counts is that a query with
  // so many of them does not fail.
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
  // Each pass changes the list and deletes a highlight, which makes 60 changes for the 30
  // highlights. The list shrinks from the front, from 29 entries after the first pass to none
  // after the last.
  for (const [index, highlight] of highlights.entries()) {
    await edit(client, id, { children: highlights.slice(index + 1).map((it) => it.id) })
    await remove(client, [highlight.id])
  }
  client.goOnline()
  // Forgets the requests made so far, so that the limit of fewer than 20 applies to the 60 waiting
  // changes alone. One request for each change would far exceed it.
  server.controls.clearLogs()
  expect(await client.syncer.pushAllQueuedUpdates(60_000)).toBe(0)
  expect(server.controls.requests().length).toBeLessThan(20)
})
