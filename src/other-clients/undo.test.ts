/*
 * Runs undo and redo against signed-in test clients with real document changes between them. The
 * first two tests compare stored documents after a chain of edits, undos and redos, one of them
 * across two synced devices. The last steps a fake clock to measure how long an undo is offered.
 */
import { expect, test, vi } from 'vitest'
import {
  add,
  edit,
  makeDocument,
  setUpDevices,
  signIn,
  syncInTurn,
} from '#/syncing/testDevices.node'

setUpDevices({ documents: 3 })

test('the last undo can be taken back until something else happens', async () => {
  const client = await signIn()
  const { redoLastDocumentAction, undoLastDocumentAction } = await import('#/other-clients/undo')
  const [a, b] = (await client.documents.findAllIds()) as [string, string]
  const before = await client.documents.findOne(a)
  await edit(client, a, { title: 'Edited' })
  await undoLastDocumentAction('keypress')
  await redoLastDocumentAction('keypress')
  expect(await client.documents.findOne(a)).toMatchObject({ title: 'Edited' })

  await undoLastDocumentAction('keypress')
  await edit(client, b, { title: 'Something else' })
  // The newest event is now the edit of the other document, so this redo changes nothing and the
  // old title stays.
  await redoLastDocumentAction('keypress')
  expect(await client.documents.findOne(a)).toMatchObject({ title: before?.title })
})

test('a redo that brings a document back leaves what another client has changed in it', async () => {
  const phone = await signIn()
  const { redoDocumentAction } = await import('#/other-clients/undo')
  const tablet = await signIn()
  await add(phone, makeDocument('new'))
  const adding = phone.lastEvent()!
  await syncInTurn(phone, tablet)
  await edit(tablet, 'new', { notes: 'From the tablet' })
  // Sends the tablet's note off before the phone undoes its adding of the document.
  await tablet.sync()
  await phone.undo.undoDocumentAction(adding, 'tap')
  await redoDocumentAction(adding, 'tap')
  await syncInTurn(phone, tablet)
  expect(await phone.documents.findOne('new')).toMatchObject({ notes: 'From the tablet' })
})

test('an action is offered for undo for five seconds after the last time that it was', async () => {
  const client = await signIn()
  const { setCanUndoAction } = await import('#/other-clients/undo')
  // Fakes just the two functions that the offer's timer uses and leaves the other timers real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await setCanUndoAction(true)
  vi.advanceTimersByTime(3000)
  await setCanUndoAction(true)
  // This is 7999 ms after the first call, whose own timer would have ended the offer at 5000.
  vi.advanceTimersByTime(4999)
  expect(client.state.canUndoAction).toBe(true)
  vi.advanceTimersByTime(1)
  expect(client.state.canUndoAction).toBe(false)
  vi.useFakeTimers({ toFake: ['Date'] })
})
