/*
 * Sends a late note and tag for a deleted highlight through fitToServer, then applies the result
 * to a server's copy to see that both arrive. The two cases differ in whether the highlight's
 * whole record is taken over.
 */
import { applyPatch, type Operation } from 'fast-json-patch'
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { fitToServer } from '#/syncing/background/twoDevices/fitToServer'
import { ServerState } from '#/syncing/background/twoDevices/ServerState'

const make = (id: string, fields: object): Document => ({ id, saved_at: 1, ...fields }) as Document

test.each([
  ['keeps its own form of the highlight', true],
  ['takes the form that is sent', false],
])('a note joins a highlight that comes back, though the server %s', (_, isOwnFormKept) => {
  const highlight = make('h', { category: 'highlight', parent: 'doc', content: 'x', children: [] })
  const tag = { name: 'late', created: 1 }
  // The tags are added as a whole record because the highlight has none yet: JSON Patch can't add
  // a member to a missing parent.
  const forwardPatch: JsonPatchOperation[] = [
    { op: 'add', path: '/documents/h/children/0', value: 'note' },
    { op: 'add', path: '/documents/h/tags', value: { late: tag } },
  ]
  const event = {
    id: 'event',
    name: 'lost-links-restored',
    dataUpdates: { forwardPatch, reversePatch: [], itemsUpdated: [] },
  }
  const documents = {
    doc: make('doc', { category: 'article', children: [] }),
    h: { ...highlight, deleted_at: 1 },
  }
  const { dataUpdates } = fitToServer(event as never, new ServerState({ documents } as never))
  // Without the operation on the whole record, the note can only arrive through one that names the
  // list of children itself.
  const patch = dataUpdates!.forwardPatch.filter(
    ({ path }) => !(isOwnFormKept && path === '/documents/h'),
  )
  const server = { documents: { doc: { children: [] }, h: highlight } }
  const { newDocument } = applyPatch(server, patch as Operation[])
  expect(newDocument.documents.h).toMatchObject({ children: ['note'], tags: { late: tag } })
})
