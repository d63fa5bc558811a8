/*
 * Runs the write functions on a small library and checks both what is stored and how many events
 * come out. Each test starts with documents a and b, and their titles show which writes took
 * effect.
 */
import { beforeEach, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { patchDocuments, updateDocument, updateDocuments } from '#/documents/updateDocument'

const options = { eventName: 'test-write', userInteraction: 'tap' }

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'a', title: 'A' }, { id: 'b', title: 'B' })
})
const titles = () =>
  Promise.all(['a', 'b'].map(async (id) => (await library.getDocument(id))?.title))

test('several documents change in one event, each once, whatever is missing', async () => {
  // The id a stands twice, yet its title gets one exclamation mark, and the missing id neither
  // fails the write nor stops b.
  await updateDocuments(['a', 'missing', 'b', 'a'], (doc) => void (doc.title += '!'), options)
  expect(await titles()).toEqual(['A!', 'B!'])
  await patchDocuments(['b', 'missing'], { title: 'Patched' }, options)
  expect(await titles()).toEqual(['A!', 'Patched'])
  // This mutator returns a new object instead of editing the one it gets. With it, three writes
  // have made three events.
  await updateDocument('a', (doc) => ({ ...doc, title: 'Replaced' }), options)
  expect(await titles()).toEqual(['Replaced', 'Patched'])
  expect(library.sentEvents).toHaveLength(3)
})

test('a write that finds nothing fails by the name of its event, unless it may find nothing', async () => {
  const keep = () => {}
  // False takes the place of the default message, so the promise resolves with null or an empty
  // list instead of rejecting.
  const mayFindNothing = { ...options, errorMessageIfNothingFound: false as const }
  await expect(updateDocument('x', keep, options)).rejects.toThrow(
    'updateDocument: no document found (eventName: test-write, docIdOrQuery: "x")',
  )
  await expect(patchDocuments(['x'], {}, options)).rejects.toThrow(
    'patchDocuments: no documents found (eventName: test-write)',
  )
  expect(await updateDocument('x', keep, mayFindNothing)).toMatchObject({ queryResult: null })
  expect(await updateDocuments([], keep, mayFindNothing)).toMatchObject({ queryResult: [] })
  expect(library.sentEvents).toEqual([])
})

test('a write that is refused for one document changes none', async () => {
  const change = updateDocuments(
    ['a', 'b'],
    (doc) => {
      // Document a precedes b in the list, so this shows that an accepted change isn't stored when
      // a later one throws.
      if (doc.id === 'b') {
        throw new Error('not this one')
      }
      doc.title = 'Changed'
    },
    options,
  )
  await expect(change).rejects.toThrow('not this one')
  expect(await titles()).toEqual(['A', 'B'])
})
