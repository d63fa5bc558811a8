/*
 * Sends patches to a test server as an app would, then pulls the state and compares it with what
 * should be left. Each test stores its records first, so that the later operations meet stored
 * data. The table covers single patches on one document; the tests after it cover restoring by
 * event name, and changes to records that are gone.
 */
import { expect, test, vi } from 'vitest'
import { provideTestServer, TestClient } from '../testClient'
import type { PatchOperation } from './patchJson'

const host = provideTestServer()

/**
 * `category` and `saved_at` must be there, or the server refuses the value as no document. The
 * depth of 0.4 lies between the limits that the cases use: "<0.5" holds and "<0.3" doesn't.
 */
const start = {
  id: 'doc',
  category: 'article',
  saved_at: 1,
  title: 'Title',
  children: ['a', 'b'],
  readingPosition: { scrollDepth: 0.4 },
  source_specific_data: {},
}

/** The title changes with each event, so that its survival shows. */
const cases: [name: string, patch: PatchOperation[], expected: object | undefined][] = [
  [
    'makes missing parents and reads "/" in a name',
    [{ op: 'add', path: '/documents/doc/tags/this~1that~0', value: { name: 'this/that~' } }],
    { tags: { 'this/that~': { name: 'this/that~' } } },
  ],
  [
    'inserts into, replaces in and removes from lists',
    [
      { op: 'add', path: '/documents/doc/children/0', value: 'first' },
      { op: 'add', path: '/documents/doc/children/-', value: 'last' },
      { op: 'replace', path: '/documents/doc/children/1', value: 'A' },
      { op: 'remove', path: '/documents/doc/children/2' },
    ],
    { children: ['first', 'A', 'last'] },
  ],
  [
    'leaves out what does not fit and goes on',
    [
      { op: 'remove', path: '/documents/doc/nothing/here' },
      { op: 'add', path: '/documents/doc/title/deeper', value: 1 },
      { op: 'add', path: '/documents/unknown/title', value: 'Nobody' },
      { op: 'add', path: '/documents/doc/__proto__/polluted', value: true },
      { op: 'replace', path: '/documents', value: {} },
      { op: 'replace', path: '/documents/doc', value: 'no document' },
      { op: 'add', path: '/constructor/name', value: 'Object' },
      { op: 'add' } as PatchOperation,
      null as unknown as PatchOperation,
      { op: 'replace', path: '/documents/doc/author', value: 'Added' },
    ],
    { title: 'Title', author: 'Added' },
  ],
  [
    'has no place past the end of a list, and makes no record in the place of a list',
    [
      { op: 'add', path: '/documents/doc/children/3', value: 'far' },
      { op: 'replace', path: '/documents/doc/children/2', value: 'far' },
      { op: 'add', path: '/documents/doc/source_specific_data/epub/toc/0', value: 'Chapter' },
      { op: 'add', path: '/documents/doc/tags/2024', value: { name: '2024' } },
    ],
    { tags: { 2024: { name: '2024' } } },
  ],
  [
    'goes on when a compared depth holds',
    [
      { op: 'test', path: '/documents/doc/readingPosition/scrollDepth', value: '<0.5' },
      { op: 'replace', path: '/documents/doc/title', value: 'Read on' },
    ],
    { title: 'Read on' },
  ],
  [
    'skips the event when it does not',
    [
      { op: 'test', path: '/documents/doc/readingPosition/scrollDepth', value: '<0.3' },
      { op: 'replace', path: '/documents/doc/title', value: 'Lost the place' },
    ],
    { title: 'Title' },
  ],
  [
    'takes a text that begins with "<" for no limit',
    [
      { op: 'add', path: '/documents/doc/notes', value: '<3' },
      { op: 'test', path: '/documents/doc/notes', value: '<3' },
      { op: 'add', path: '/documents/doc/notes', value: '<3 this' },
    ],
    { notes: '<3 this' },
  ],
  ['deletes a document', [{ op: 'remove', path: '/documents/doc' }], undefined],
  [
    'restores a deleted one',
    [
      { op: 'remove', path: '/documents/doc' },
      { op: 'add', path: '/documents/doc', value: { ...start, deleted_at: 5 } },
    ],
    start,
  ],
]

// `expected` holds just the members that differ from `start`; undefined means that the document is
// gone from the pull.
test.each(cases)('%s', async (_, patch, expected) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const client = new TestClient(host.server)
  await client.push([{ op: 'add', path: '/documents/doc', value: start }])
  // Operations that don't fit, even a null one, are left out one at a time, and the request still
  // succeeds.
  expect((await client.push(patch)).status).toBe(200)
  const { documents } = await client.pull()
  // This also shows that adding a title to an unknown id has made no second document.
  expect(Object.keys(documents)).toEqual(expected ? ['doc'] : [])
  if (expected) {
    // The spread replaces whole members. For the lists, `children` goes from a, b to first, a, b,
    // last; then index 1 becomes A and index 2, the b, is removed, which leaves first, A, last. As
    // the whole document is compared, a stray member from a misfit would fail here.
    expect(documents['doc']).toEqual({ ...start, ...expected })
  }
  // A write that got through `__proto__` would show in any new object.
  expect({}).not.toHaveProperty('polluted')
})

test.each(['undo-action', 'document-recovered'])(
  '"%s" brings a document back with what other devices did to it',
  async (name) => {
    const client = new TestClient(host.server)
    // Removing only sets `deleted_at`, so the record with its note stays in the library for the
    // restoring event to find.
    await client.push(
      [{ op: 'add', path: '/documents/doc', value: start }],
      [{ op: 'add', path: '/documents/doc/notes', value: 'From the tablet' }],
      [{ op: 'remove', path: '/documents/doc' }],
    )
    // This device never saw the note. Were its value stored as it stands, the note would be lost.
    const forwardPatch = [{ op: 'add', path: '/documents/doc', value: start }]
    // Posted by hand because the event's name decides here: it makes an `add` of the whole
    // document take the server's record instead of the value sent.
    await client.post('/ombrel/api/state/update/', {
      events: [{ id: name, name, dataUpdates: { forwardPatch } }],
    })
    expect((await client.pull()).documents['doc']).toEqual({ ...start, notes: 'From the tablet' })
  },
)

test.each(['filteredViews', 'rssFeeds'])('a change makes no part of gone %s', async (name) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const client = new TestClient(host.server)
  // The last operation has no record to change. Carrying it out would leave one with nothing but a
  // name, while the two before it must stand.
  await client.push([
    { op: 'add', path: `/${name}/kept`, value: { name: 'Old' } },
    { op: 'replace', path: `/${name}/kept/name`, value: 'New' },
    { op: 'replace', path: `/${name}/gone/name`, value: 'New' },
  ])
  const state = await client.pull()
  expect(state).toHaveProperty([name, 'kept'], { name: 'New' })
  expect(state).not.toHaveProperty([name, 'gone'])
})
