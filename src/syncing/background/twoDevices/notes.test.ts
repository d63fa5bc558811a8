/*
 * Plays through what becomes of the notes on a highlight when two clients change it without
 * knowing of each other: one writes or replaces a note while the other deletes, undoes or
 * restores. Each test changes the clients locally, then exchanges the changes, mostly with
 * `syncInTurn`, whose argument order decides who goes first. What counts in the end is the
 * `children` list of the highlight or its document, read on the clients or from the copy on the
 * server. An event that is undone later has to be taken from `lastEvent()` before the same client
 * does anything else.
 */
import { expect, test, vi } from 'vitest'
import { recoverDocumentEventName } from '#/syncing/steeringEvents'
import {
  add,
  afterNextPull,
  edit,
  email,
  makeDocument,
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

test('a note that is replaced during a slow pull is not listed again', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  await edit(client, id, { children: ['old'] })
  // Bound before the spy takes its place, so that the mock can call the real method and not
  // itself.
  const { puller } = client.syncer
  const pull = puller.pullLatestStateFromCloud.bind(puller)
  // The edit falls between the arrival of the answer and its use, so what was pulled is already
  // older than the local `['new']`. Only the first pull is slowed down like this; the later ones
  // of the same sync run as usual.
  vi.spyOn(puller, 'pullLatestStateFromCloud').mockImplementationOnce(async (...args) => {
    const answer = await pull(...args)
    await edit(client, id, { children: ['new'] })
    return answer
  })
  await client.sync(5)
  expect(server.controls.readDocument(email, id)?.children).toEqual(['new'])
})

test('an undo leaves a note that was written since', async () => {
  const { phone } = await shareThreeHighlights()
  await writeNote(phone, 'first', 'old')
  await writeNote(phone, 'first', 'merged')
  // Taken here because the next note and the removal are actions of their own, after which this
  // would no longer be the last event.
  const merge = phone.lastEvent()!
  await writeNote(phone, 'first', 'new')
  await remove(phone, ['merged'])
  await phone.undo.undoDocumentAction(merge, 'tap')
  // Just going back to the list from before the merge would give `['old']` and lose 'new', which
  // the event knows nothing of.
  expect((await phone.documents.findOne('first'))?.children).toEqual(['new', 'old'])
})

test('an undo leaves a highlight that another client has noted since', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  // Stores the highlight and lists it in its document under one event, so that a single undo would
  // take back both.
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

test('a note on a deleted highlight pushes out none that this client had not heard of', async () => {
  const { phone, tablet } = await shareThreeHighlights()
  await writeNote(phone, 'first', 'known')
  await syncInTurn(phone, tablet)
  await writeNote(phone, 'first', 'from-phone')
  await remove(phone, ['first', 'known', 'from-phone'])
  await writeNote(tablet, 'first', 'from-tablet')
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    // The tablet knew of 'known' when it wrote its own note in its place, so that one goes. It had
    // not heard of 'from-phone', so that one must stay, although the phone had deleted it together
    // with the highlight.
    expect((await documents.findOne('first'))?.children).toEqual(['from-phone', 'from-tablet'])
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
    // Whoever syncs first is heard first: with 'before', the note is on its way before the phone
    // has sent its deletion.
    await (order === 'before' ? syncInTurn(tablet, phone) : syncInTurn(phone, tablet))
    await phone.sync(3)
    for (const { documents } of [phone, tablet]) {
      // The same check reads live copies or those in the Trash. With `isInTrash`, the late note
      // has to join its highlight there, without bringing the document out.
      const find = (id: string) => documents.findOne({ selector: { id, _deleted: isInTrash } })
      expect((await find(id))?.children).toContain('first')
      expect((await find('first'))?.children).toEqual(['a-thought'])
    }
  },
)

test('a note on a highlight deleted elsewhere stays with the document that its writer deletes', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await removeHighlight(phone, 'first')
  await writeNote(tablet, 'first', 'a-thought')
  // The tablet has not heard that 'first' is gone, so it deletes the highlight along with the
  // document, as part of it.
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await syncInTurn(phone, tablet)
  const find = (id: string) => phone.documents.findOne({ selector: { id, _deleted: true } })
  expect((await find(id))?.children).toContain('first')
  expect((await find('first'))?.children).toEqual(['a-thought'])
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
    // Without this sync the tablet restores from what it knew before the replacement, when 'first'
    // still had 'old'.
    if (isKnown) {
      await tablet.sync(5)
    }
    const deleted = await tablet.documents.findOne({ selector: { id: 'first', _deleted: true } })
    // The notes to restore are read from the tablet's own deleted copy, so they can differ between
    // the two cases, while the outcome may not.
    const restoredIds = [id, 'first', 'second', 'third', ...deleted!.children!]
    await tablet.documents.findAndIncrementalModify(
      { selector: { id: { $in: restoredIds }, _deleted: true } },
      (document) => ({ ...document, _deleted: false }),
      { eventName: recoverDocumentEventName },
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
  // The tablet hears of this highlight only now, after it has deleted the document that the
  // highlight belongs to.
  await syncInTurn(phone, tablet)

  await writeNote(phone, 'unheard-of', 'new')
  await phone.syncer.pushAllQueuedUpdates(10_000)
  // The tablet syncs halfway through the replacement: 'new' has been sent, but 'old' is not
  // removed yet. Should it take both for notes to keep, 'old' would be listed again.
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
  // The tablet has not synced since the phone added 'another', so its event only knows
  // 'a-thought'. Writing back that list as it stands would drop the other note.
  await tablet.undo.undoDocumentAction(tablet.lastEvent()!, 'tap')
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await syncInTurn(tablet, phone)
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['a-thought', 'another'])
})

test('a highlight that an undo brings back into the Trash keeps the note that waits there', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await removeHighlight(phone, 'first')
  const removal = phone.lastEvent()!
  await phone.sync()
  await writeNote(tablet, 'first', 'a-thought')
  await remove(tablet, [id, 'first', 'second', 'third', 'a-thought'])
  await syncInTurn(tablet, phone)
  // The phone has learned by now that the document is in the Trash with a note on 'first'. The
  // undo returns the highlight from a time before that note, and still must not empty its list.
  await phone.undo.undoDocumentAction(removal, 'tap')
  await syncInTurn(phone, tablet)
  expect(server.controls.readDocument(email, 'first')?.children).toEqual(['a-thought'])
})

test('a note that arrives while its highlight is being deleted brings it back', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'first', 'a-thought')
  await remove(phone, ['first'])
  // Lets the tablet's note reach the server just after the phone has pulled, so the phone goes on
  // with its deletion from an answer that lacks the note.
  afterNextPull(phone, () => tablet.sync(2))
  await syncInTurn(phone, tablet)
  for (const { documents } of [phone, tablet]) {
    expect((await documents.findOne(id))?.children).toContain('first')
    expect((await documents.findOne('first'))?.children).toEqual(['a-thought'])
  }
})

test('a highlight that another client has noted keeps its place, also when its deleter pulls no more', async () => {
  const { phone, tablet, id } = await shareThreeHighlights()
  await writeNote(tablet, 'second', 'a-thought')
  await tablet.sync()
  await removeHighlight(phone, 'second')
  // Pushes without a full sync, so the place in the list has to be right on the server at once and
  // can't wait for a later correction by the phone.
  await phone.syncer.pushAllQueuedUpdates(10_000)
  expect(server.controls.readDocument(email, id)?.children).toContain('second')
})
