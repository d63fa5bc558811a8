/*
 * Runs undo against a whole client with three documents, "a", "b" and "c", started afresh for each
 * test. Most tests write with an event, undo it by its id and compare titles or children with what
 * was there before. Writes that share a `correlationId` form one action, and that is what an undo
 * takes back, whichever of its events is named. The cases cover writes that are still running,
 * changes made since, failures halfway, and the effects on focus and toasts.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import type { ToastContent } from '#/store/toasts'
import { makeDevice, startClient, type TestClient } from '#/syncing/testClient.node'

const makeDocument = (id: string): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  title: `Title of ${id}`,
  children: [],
  tags: {},
})

let client: TestClient

beforeEach(async () => {
  client = await startClient({
    address: 'http://127.0.0.1:1',
    device: makeDevice(),
    sessionId: 'x',
  })
  await client.documents.bulkInsert(['a', 'b', 'c'].map(makeDocument), {
    eventName: 'documents-added',
    isUndoable: false,
  })
  // Vitest runs a function returned from `beforeEach` after the test, so each client is closed
  // before the next one starts.
  return () => client.close()
})

const readTitles = async () =>
  Object.fromEntries((await client.documents.findAll()).map(({ id, title }) => [id, title]))

/**
 * Gives the id of the event, by which an undo is asked for. Without a `correlationId`, the edit is
 * an action of its own.
 */
async function retitle(id: string, title: string, correlationId?: string): Promise<string> {
  const { userEvent } = await client.documents.findOneAndIncrementalPatch(
    id,
    { title },
    { eventName: 'title-edited', correlationId, userInteraction: 'tap' },
  )
  return userEvent!.id
}

test('an undo takes back what its action writes while it is being undone', async () => {
  const before = await readTitles()
  const eventId = await retitle('a', 'First', 'one-action')
  await retitle('c', 'Third', 'one-action')
  // Not awaited, so this write may end only after the undo has collected its events.
  // `undoDocumentAction` looks for more of the same action after each event that it takes back,
  // and so finds it.
  const lastWrite = retitle('b', 'Second', 'one-action')
  await Promise.all([client.undo.undoDocumentAction(eventId, 'tap'), lastWrite])
  expect(await readTitles()).toEqual(before)
})

test('one undo takes back the whole action, in documents and settings, and tells the server', async () => {
  const before = await readTitles()
  await retitle('a', 'First', 'one-action')
  await retitle('a', 'Second', 'one-action')
  const { userEvent } = await client.documents.deleteByIds(['b'], {
    eventName: 'full-document-deleted',
    correlationId: 'one-action',
  })
  await client.updateState(
    ({ persistent }) => void (persistent.settings.digest = { enabled: true }),
    {
      eventName: 'digest-enabled',
      correlationId: 'one-action',
    },
  )
  const otherId = await retitle('c', 'Another action')

  // The deletion is neither the first nor the last event of the action, yet naming it takes all of
  // them back. As it is a deletion, the focus also goes to its document, "b".
  await client.undo.undoDocumentAction(userEvent!.id, 'click')
  expect(await readTitles()).toEqual({ ...before, c: 'Another action' })
  expect(client.persistent.settings.digest).toEqual({})
  expect(client.state.focusedDocumentId).toBe('b')
  // The edit of "c" belongs to another action and stays at the end of the undo list.
  expect(client.lastEvent()).toBe(otherId)

  const queued = await client.syncer.pusher.getQueuedUpdatesForServer()
  const undoEvents = queued.flatMap(({ update }) =>
    update.eventForServer?.name === 'undo-action' ? [update.eventForServer.correlationId] : [],
  )
  // Two edits of "a", the deletion and the setting make four events. Each is undone by an event of
  // its own under the same `correlationId`.
  expect(undoEvents).toEqual(Array(4).fill('one-action'))
})

test('what was changed in one write is taken back in one, however many documents it concerns', async () => {
  const ids = Array.from({ length: 250 }, (_, index) => `many-${index}`)
  const options = { eventName: 'documents-added', isUndoable: false }
  await client.documents.bulkInsert(ids.map(makeDocument), options)
  const before = await readTitles()
  const { userEvent } = await client.documents.findByIdsAndIncrementalPatch(
    ids,
    { title: 'Edited' },
    { eventName: 'title-edited' },
  )
  await client.undo.undoDocumentAction(userEvent!.id, 'click')
  expect(await readTitles()).toEqual(before)
  const undone = client.userEvents.filter((it) => it.name === 'undo-action' && it.dataUpdates)
  // One write of 250 titles gives one undo event with data. Splitting the operations into batches
  // would give several.
  expect(undone).toHaveLength(1)
})

test('a sheet that is open while a deletion is undone goes on acting on its own document', async () => {
  const { userEvent } = await client.documents.deleteByIds(['b'], {
    eventName: 'full-document-deleted',
  })
  await client.updateState(
    (state) => {
      // The deletion would move the focus to "b", but while `cmdPalette` is open it has to stay on
      // "c".
      state.focusedDocumentId = 'c'
      state.cmdPalette.isOpen = true
    },
    { eventName: 'sheet-opened' },
  )
  await client.undo.undoDocumentAction(userEvent!.id, 'click')
  expect(client.state.focusedDocumentId).toBe('c')
})

test('an undo finds children where a pull has shortened their list meanwhile', async () => {
  const list = async (children: string[], isUndoable: boolean) => {
    const options = { eventName: 'children-listed', isUndoable }
    return client.documents.findOneAndIncrementalPatch('a', { children }, options)
  }
  await list(['x', 'y', 'old'], false)
  const { userEvent } = await list(['x', 'y', 'new'], true)
  // Stands for the pull. The action had put "new" in place of "old" at index 2, which a list of
  // one child no longer has. The undo has to go by the child and not by its position, so ["new"]
  // becomes ["old"].
  await list(['new'], false)
  await client.undo.undoDocumentAction(userEvent!.id, 'click')
  expect((await client.documents.findOne('a'))?.children).toEqual(['old'])
})

test('what could not be undone because of a failure before it can still be undone', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await retitle('a', 'Edited', 'one-action')
  const { userEvent } = await client.updateState(
    ({ persistent }) => void (persistent.integrations = { pocket: { connected: true } }),
    { eventName: 'kindle-connected', correlationId: 'one-action' },
  )
  // The parents of this path don't exist, so applying the patch throws. This event is the newest
  // and is undone first, so the edit of the title hasn't been touched when the undo fails.
  userEvent!.dataUpdates!.reversePatch[0]!.path = '/integrations/missing/deep/deeper'
  await expect(client.undo.undoDocumentAction(userEvent!.id, 'click')).rejects.toThrow()
  expect((await readTitles()).a).toBe('Edited')
  // The edit was put back on the undo list after the failure, so it is now the last event and can
  // be undone by itself.
  await client.undo.undoDocumentAction(client.lastEvent()!, 'click')
  expect((await readTitles()).a).toBe('Title of a')
})

test('an undo removes the toast of what it undoes, not the one that comes meanwhile', async () => {
  const { createToast, toastRef } = await import('#/store/toasts')
  let shown: ToastContent | undefined
  const hide = () => {
    shown = undefined
  }
  // Keeps just the latest toast in `shown`, and hiding clears it whichever toast was meant. A
  // removal that came too late would therefore take "Archived" away.
  toastRef.current = {
    hide,
    show(content) {
      shown = content
      return hide
    },
  }
  const eventId = await retitle('a', 'Edited')
  createToast({ content: 'Edited' })
  const undoing = client.undo.undoDocumentAction(eventId, 'click')
  // The undo has run up to its first wait by now, and the old toast is removed before that point.
  // This one comes while the writes are still under way.
  createToast({ content: 'Archived' })
  await undoing
  expect(shown).toMatchObject({ title: 'Archived' })
})
