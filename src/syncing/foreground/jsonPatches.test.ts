/*
 * Checks that JSON patches on documents end in the right database contents and user events, by
 * running them through one client shared by all the tests. The order matters: the table of cases
 * expects the database to hold document `a` or nothing, so the test that adds many documents has
 * to come last.
 */
import { beforeAll, expect, test } from 'vitest'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { makeDevice, startClient, type TestClient } from '#/syncing/testClient.node'

const makeDocument = (id: string, title: string) => ({
  id,
  title,
  category: 'article' as const,
  saved_at: 1_700_000_000_000,
})

let client: TestClient

beforeAll(async () => {
  client = await startClient({
    address: 'http://127.0.0.1:1',
    device: makeDevice(),
    sessionId: 'x',
  })
  // Vitest runs a function returned from `beforeAll` as the clean-up after the tests.
  return () => client.close()
})

/**
 * Two path segments make this a write of the whole document; `retitle` has three and changes one
 * field.
 */
const add = (title: string): JsonPatchOperation => ({
  op: 'add',
  path: '/documents/a',
  value: makeDocument('a', title),
})
const remove: JsonPatchOperation = { op: 'remove', path: '/documents/a' }
const retitle = (title: string, id = 'a'): JsonPatchOperation => ({
  op: 'replace',
  path: `/documents/${id}/title`,
  value: title,
})

// Each row holds a name, a patch and the title expected, undefined meaning that no document is
// left. In 'removed, then added' the last whole write is at index 2, so the two operations before
// it are skipped.
test.each<[string, JsonPatchOperation[], string | undefined]>([
  ['a changed field', [retitle('Changed')], 'Changed'],
  ['fields changed after the document was added', [add('New'), retitle('Newer')], 'Newer'],
  ['removed, then added', [retitle('Lost'), remove, add('Back')], 'Back'],
  ['added, then removed', [add('New'), retitle('Newer'), remove], undefined],
  ['a document that is not there', [retitle('Nobody', 'missing'), retitle('Changed')], 'Changed'],
  [
    'a comparison that the server makes',
    [
      { op: 'test', path: '/documents/a/readingPosition/scrollDepth', value: '<0.5' },
      retitle('Read'),
    ],
    'Read',
  ],
])('%s', async (_name, patch, title) => {
  // Puts `a` back, since the case before may have renamed or deleted it.
  await client.documents.upsert(makeDocument('a', 'Old'), { eventName: 'document-added' })
  // Compared with a copy, because the patch would equal itself even after being modified in place.
  const unchangedPatch = structuredClone(patch)
  await client.applyPatch({
    operations: patch,
    canModifyOperations: false,
    eventName: 'patch-applied',
  })
  expect((await client.documents.findAll()).map((document) => document.title)).toEqual(
    title === undefined ? [] : [title],
  )
  expect(patch).toEqual(unchangedPatch)
})

test('many documents are written in parts, as one action', async () => {
  const ids = Array.from({ length: 250 }, (_, index) => `many-${index}`)
  await client.documents.bulkInsert(
    ids.map((id) => makeDocument(id, 'Old')),
    { eventName: 'documents-added' },
  )
  // Adding the documents may have made events of its own, which must not be counted.
  const eventsBefore = client.userEvents.length
  await client.applyPatch({
    operations: ids.map((id) => retitle('Changed', id)),
    canModifyOperations: true,
    eventName: 'patch-applied',
  })
  const events = client.userEvents.slice(eventsBefore).filter(({ dataUpdates }) => dataUpdates)
  // With no batch size given and one operation per document, 250 documents make parts of 100, 100
  // and 50.
  expect(events.map(({ dataUpdates }) => dataUpdates?.forwardPatch.length)).toEqual([100, 100, 50])
  expect(new Set(events.map(({ correlationId }) => correlationId)).size).toBe(1)
})
