import { beforeEach, describe, expect, test } from 'vitest'
import { markDocumentAsOpened, toggleDocumentOpened } from '#/documents/documentActions'
import { iterateThroughDocumentsInBatches } from '#/documents/stateGetters'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { updateDocument, updateDocuments } from '#/documents/updateDocument'

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

test('seen is what was opened once; opening it again keeps the first time', async () => {
  await library.addDocuments({ id: 'doc', firstOpenedAt: 1_000_000_000_000 })
  await markDocumentAsOpened('doc')
  expect(await library.getDocument('doc')).toMatchObject({ firstOpenedAt: 1_000_000_000_000 })
  await toggleDocumentOpened('doc')
  const doc = await library.getDocument('doc')
  expect(doc).not.toHaveProperty('firstOpenedAt')
  expect(doc).not.toHaveProperty('lastOpenedAt')
  await toggleDocumentOpened('missing')
})

test('a walk through the library visits each document once, in batches', async () => {
  const ids = Array.from({ length: 12 }, (_, index) => `doc-${String(index).padStart(2, '0')}`)
  await library.addDocuments(...ids.map((id) => ({ id })), { id: 'fed', triage_status: 'feed' })
  const batches: string[][] = []
  await iterateThroughDocumentsInBatches(
    { 'localOnly.indexFields.triage_status_is_feed': false },
    (batch) => void batches.push(batch.map(({ id }) => id)),
    { batchSize: 5 },
  )
  expect(batches.map(({ length }) => length)).toEqual([5, 5, 2])
  expect(batches.flat()).toEqual(ids)
})

describe('writes', () => {
  const options = { eventName: 'test-write', userInteraction: 'tap' }
  beforeEach(() => library.addDocuments({ id: 'a', title: 'A' }, { id: 'b', title: 'B' }))
  const titles = () =>
    Promise.all(['a', 'b'].map(async (id) => (await library.getDocument(id))?.title))

  test('several documents change in one event, each once, whatever is missing', async () => {
    await updateDocuments(['a', 'missing', 'b', 'a'], (doc) => void (doc.title += '!'), options)
    expect(await titles()).toEqual(['A!', 'B!'])
    await updateDocument('a', (doc) => ({ ...doc, title: 'Replaced' }), options)
    expect(await titles()).toEqual(['Replaced', 'B!'])
    expect(library.sentEvents).toHaveLength(2)
  })

  test('a write that finds nothing fails by the name of its event, unless it may find nothing', async () => {
    const keep = () => {}
    const mayFindNothing = { ...options, errorMessageIfNothingFound: false as const }
    await expect(updateDocument('x', keep, options)).rejects.toThrow(
      'updateDocument: no document found (eventName: test-write, docIdOrQuery: "x")',
    )
    expect(await updateDocument('x', keep, mayFindNothing)).toMatchObject({ queryResult: null })
    expect(await updateDocuments([], keep, mayFindNothing)).toMatchObject({ queryResult: [] })
    expect(library.sentEvents).toEqual([])
  })

  test('a write that is refused for one document changes none', async () => {
    const change = updateDocuments(
      ['a', 'b'],
      (doc) => {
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
})
