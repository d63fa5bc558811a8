/*
 * Deletes, undoes and recovers parts of a small tree: a document with two highlights, the first of
 * which has a note. The tree is built anew before each test. Links run both ways, from `children`
 * down and from `parent` up, and several tests make the two disagree to show which one decides.
 * The checks therefore look at which ids are present as well as at the order within `children`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { flushTagCounts } from '#/database/tags/globalTagCounts'
import { onUserEventQueued } from '#/database/upperRoomCalls'
import { deleteDocumentForUser } from '#/documents/documentActions'
import { createHighlight } from '#/documents/highlights/highlights'
import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { DocumentDoesNotExistError, recoverDocument } from '#/documents/remove/recoverDocument'
import { deleteDocumentById, deleteDocumentsById } from '#/documents/remove/remove'
import { removeTag } from '#/documents/tags/tags'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { globalState } from '#/store/state/globalState'
import type { TtsState } from '#/store/state/stateTree'
import { undoDocumentAction } from '#/syncing/foreground/undo'

/**
 * `presentIds` answers in this order, so the expected lists have to keep to it.
 */
const IDS = ['doc', 'highlight-1', 'highlight-2', 'note']
/**
 * Without `shouldDeleteChildren`, a deletion takes only the document it names; what hangs on it
 * stays.
 */
const deletion = { eventName: 'test-deletion' }

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments(
    { id: 'doc', children: ['highlight-1', 'highlight-2'] },
    { id: 'highlight-1', category: 'highlight', parent: 'doc', children: ['note'] },
    { id: 'highlight-2', category: 'highlight', parent: 'doc' },
    { id: 'note', category: 'note', parent: 'highlight-1' },
  )
})

/**
 * Reads each id on its own; one that is not found adds nothing to the list instead of leaving a
 * gap.
 */
const presentIds = async () => {
  const docs = await Promise.all(IDS.map((id) => library.getDocument(id)))
  return docs.flatMap((doc) => doc?.id ?? [])
}

test('a document goes with its highlights and notes, and one undo brings all back', async () => {
  // The entry in `transientDocumentsData` has to go along with the document, or it would stay in
  // the store for an id that is deleted.
  globalState.setState({ transientDocumentsData: { doc: createInitialTransientDocumentData() } })
  await deleteDocumentForUser('doc', { userInteraction: 'tap' })
  expect(await presentIds()).toEqual([])
  expect(globalState.getState().transientDocumentsData).toEqual({})

  await library.pressToastButton()
  expect(await presentIds()).toEqual(IDS)
  expect((await library.getDocument('doc'))?.children).toEqual(['highlight-1', 'highlight-2'])
})

test('a highlight leaves the list of its document in one step, and comes back to its place', async () => {
  const onTransaction = vi.fn()
  onUserEventQueued.register(onTransaction)
  const { userEvent } = await deleteDocumentById('highlight-1', { ...deletion })
  // Deleting the highlight and taking it off the parent's list must form one user event, because
  // the undo below is given only that one id.
  expect(onTransaction).toHaveBeenCalledTimes(1)
  expect((await library.getDocument('doc'))?.children).toEqual(['highlight-2'])
  await undoDocumentAction(userEvent!.id, 'click')
  // The order matters: highlight-1 returns to the front and is not appended behind highlight-2.
  expect((await library.getDocument('doc'))?.children).toEqual(['highlight-1', 'highlight-2'])
})

// 'stray' names highlight-1 as its parent, but highlight-1 still lists only 'note'. It can be
// found through `parent` alone.
test('a highlight goes with a note that an edit which was cut short left unlisted', async () => {
  await library.addDocuments({ id: 'stray', category: 'note', parent: 'highlight-1' })
  await deleteDocumentById('highlight-1', { ...deletion, shouldDeleteChildren: true })
  expect(await library.getDocument('stray')).toBeFalsy()
})

// Both highlights list the note here, but its `parent` is still highlight-1, which lives on. Being
// listed by highlight-2 is not enough for the note to be deleted with it.
test('a highlight leaves a note that has moved to another one', async () => {
  await library.addDocuments({
    ...{ id: 'highlight-2', category: 'highlight', parent: 'doc' },
    children: ['note'],
  })
  await deleteDocumentById('highlight-2', { ...deletion, shouldDeleteChildren: true })
  expect(await presentIds()).toEqual(['doc', 'highlight-1', 'note'])
})

// The counterpart to the test above: highlight-1 lists the note, while the parent it names is not
// in the library. Nothing else holds the note, so it goes with the document.
test('a document goes with a note that still names the highlight from which it has moved', async () => {
  await library.addDocuments({ id: 'note', category: 'note', parent: 'deleted-highlight' })
  await deleteDocumentById('doc', { ...deletion, shouldDeleteChildren: true })
  expect(await presentIds()).toEqual([])
})

test('highlights that outlived their document can be deleted', async () => {
  await deleteDocumentById('doc', { ...deletion })
  // The parent is already gone and 'missing' was never there; neither may make the call fail. The
  // note goes with highlight-1, which leaves highlight-2.
  await deleteDocumentsById(['highlight-1', 'missing'], { ...deletion, shouldDeleteChildren: true })
  expect(await presentIds()).toEqual(['highlight-2'])
})

test('the document that is read aloud falls silent', async () => {
  // Only `setTimeout` is faked, as it delays the stop by 50 ms; the other timers stay real.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const stop = vi.fn()
  stopTextToSpeech.register(stop)
  globalState.setState({ tts: { playingDocId: 'doc' } as TtsState })
  library.setPersistentState({ currentlyReadingId: 'doc' })
  await deleteDocumentById('highlight-2', { ...deletion })
  await deleteDocumentById('doc', { ...deletion })
  // Deleting the highlight asks for no stop, since its id is not the one playing. Deleting the
  // document does, but only after the delay, so that the write ends first.
  expect(stop).not.toHaveBeenCalled()
  // The async variant also lets promises settle between timers; `currentlyReadingId` is cleared
  // only after the awaited stop.
  await vi.advanceTimersByTimeAsync(50)
  expect(stop).toHaveBeenCalledTimes(1)
  expect(globalState.getState().persistent.currentlyReadingId).toBeNull()
  vi.useRealTimers()
})

test('the trash gives back a document with all that hung on it', async () => {
  await deleteDocumentForUser('doc', { userInteraction: 'tap' })
  const openDocument = vi.fn()
  await recoverDocument('doc', openDocument)
  expect(await presentIds()).toEqual(IDS)
  expect(library.toasts.at(-1)).toBe('Document restored')
  await library.pressToastButton()
  expect(openDocument).toHaveBeenCalledWith(expect.objectContaining({ id: 'doc' }))

  // The document is no longer deleted, so the lookup finds nothing. That error is thrown ahead of
  // the `try` block and reaches the caller instead of becoming a toast.
  await expect(recoverDocument('doc', openDocument)).rejects.toThrow(DocumentDoesNotExistError)
})

test('the trash gives back what an undo had restored below a document that lay there', async () => {
  const { userEvent } = await deleteDocumentById('highlight-1', { ...deletion })
  await deleteDocumentForUser('doc', { userInteraction: 'tap' })
  await deleteDocumentById('note', { ...deletion })
  // highlight-1 returns while its document is still in the Trash, so the document goes on listing
  // only highlight-2.
  await undoDocumentAction(userEvent!.id, 'click')
  await recoverDocument('doc', () => {})
  // highlight-1 is found through its `parent` and joined on behind the listed ones, hence the
  // changed order. The note comes back because highlight-1 lists it.
  expect((await library.getDocument('doc'))?.children).toEqual(['highlight-2', 'highlight-1'])
  expect(await presentIds()).toEqual(IDS)
})

test('a highlight that is made in an open document after its deletion elsewhere comes back with it', async () => {
  await deleteDocumentForUser('doc', { userInteraction: 'tap' })
  const details = { parent: 'doc', content: 'Text', html: 'Text', markdown: 'Text' }
  // The parent is in the Trash by now, so its list does not gain 'late'; recovering adds it by way
  // of `parent`.
  await createHighlight({ id: 'late', ...details }, {}, { userInteraction: 'tap' })
  await recoverDocument('doc', () => {})
  expect((await library.getDocument('doc'))?.children).toContain('late')
})

test('a tag that came back from the trash with its document goes with its last use', async () => {
  const tags = { fiction: { name: 'Fiction', created: 1_700_000_000_000 } }
  await library.addDocuments({ id: 'novel', tags })
  // Flushes first, so that the counts read are those after the last change.
  const countTags = async () => {
    await flushTagCounts(database)
    const stored = await database.collections.global_tags.findAll()
    return stored.map(({ name, totalCount }) => [name, totalCount])
  }
  expect(await countTags()).toEqual([['Fiction', 1]])
  await deleteDocumentForUser('novel', { userInteraction: 'tap' })
  expect(await countTags()).toEqual([])
  await recoverDocument('novel', () => {})
  expect(await countTags()).toEqual([['Fiction', 1]])
  // The count has to be back at 1 after the recovery for this removal to bring it to 0, at which
  // the tag itself disappears.
  await removeTag('novel', 'Fiction', { userInteraction: 'tap' })
  expect(await countTags()).toEqual([])
})
