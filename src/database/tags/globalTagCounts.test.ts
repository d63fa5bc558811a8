/*
 * Runs writes of documents against a real test database and compares the rows of `global_tags`
 * afterwards. The counts arrive through the change events of the documents, so the tests call no
 * counting function but the flush. They cover adding, respelling and removing tags, names that are
 * hard to handle, a failed save and malformed stored data.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { withDatabaseFile } from '#/database/databaseFile'
import { getStorage } from '#/database/live/storedQueries'
import { flushTagCounts } from '#/database/tags/globalTagCounts'
import { makeDocument, startTestLibrary } from '#/database/testLibrary'
import type { DocumentTags } from '#/foundations/documents/documentTypes'

startTestLibrary()

const { collections } = database
const options = { eventName: 'test' }

/**
 * Keys are lower case while `name` keeps its spelling: 'Reading' is stored under `reading`.
 */
const tagged = (...names: string[]): { tags: DocumentTags } => ({
  tags: Object.fromEntries(
    names.map((name) => [name.toLowerCase(), { name, created: 1_700_000_000_000 }]),
  ),
})

/** By name: how many records have the tag, how many of them are documents, how many highlights. */
async function getCounts(): Promise<Record<string, number[]>> {
  // Saves at once what would otherwise wait for the timer.
  await flushTagCounts(database)
  const tags = await collections.global_tags.findAll()
  return Object.fromEntries(
    tags.map((tag) => [
      tag.name,
      [tag.totalCount, tag.firstClassDocumentsCount, tag.highlightsCount],
    ]),
  )
}

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The shared setup empties the documents with plain SQL, which sends no change events, so the
  // counts of the test before would remain.
  await collections.global_tags.deleteAll({})
})

test('counts follow the tags of documents and highlights', async () => {
  const { documents } = collections
  await documents.bulkInsert(
    [
      makeDocument('a', tagged('Reading', 'old')),
      makeDocument('b', tagged('Reading')),
      makeDocument('h', { category: 'highlight', ...tagged('Reading') }),
    ],
    options,
  )
  expect(await getCounts()).toEqual({ Reading: [3, 2, 1], old: [1, 1, 0] })

  // The key `reading` stays and its name differs, so the spelling changes and the count doesn't.
  // `old` falls to 0 and its row is deleted.
  await documents.findOneAndIncrementalPatch('a', tagged('READING'), options)
  expect(await getCounts()).toEqual({ READING: [3, 2, 1] })

  // Both removed records spell the tag 'Reading'; removals must not bring that spelling back.
  await documents.deleteByIds(['h', 'b'], options)
  expect(await getCounts()).toEqual({ READING: [1, 1, 0] })
})

test('a name that every object knows is counted too', async () => {
  // The key is `constructor`, which even an empty object inherits. A lookup that includes
  // inherited keys would take the tag for an old one.
  await collections.documents.insert(makeDocument('a', tagged('Constructor')), options)
  expect(await getCounts()).toEqual({ Constructor: [1, 1, 0] })
})

test('a tag that cannot be kept does not hold up the others', async () => {
  await collections.documents.insert(makeDocument('a', tagged('|odd', 'even')), options)
  expect(await getCounts()).toEqual({ even: [1, 1, 0] })
})

test('counts that could not be saved are saved with the next ones', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const storage = getStorage(database.getInstance().collections.global_tags!)
  await collections.documents.insert(makeDocument('a', tagged('news')), options)
  // Fails one query on the storage of the tags. The flush still resolves, as it catches the error
  // and puts the change back.
  vi.spyOn(storage, 'query').mockRejectedValueOnce(new Error('disk I/O error'))
  await flushTagCounts(database)

  await collections.documents.insert(makeDocument('b', tagged('news')), options)
  // The 1 that was put back and the 1 of the second document meet in one entry.
  expect(await getCounts()).toEqual({ news: [2, 2, 0] })
})

test('what an earlier version has stored of a malformed document is left out', async () => {
  await collections.documents.insert(makeDocument('a', tagged('news', 'old')), options)
  const { tableName } = getStorage(database.getInstance().collections.documents!)
  // Changes the row in the file itself, past the collection and its checks.
  await withDatabaseFile((connection) =>
    connection.transaction((run) =>
      run({
        query: `UPDATE "${tableName}" SET data = JSON_SET(data, '$.tags.old', NULL, '$.title', JSON('{}'));`,
        method: 'test',
      }),
    ),
  )
  const stored = await collections.documents.findOne('a')
  expect([stored?.title, Object.keys(stored!.tags!)]).toEqual([undefined, ['news']])
  await collections.documents.findOneAndIncrementalPatch('a', tagged('new'), options)
  // Looks at `new` alone and leaves open what remains of the other tags.
  expect(await getCounts()).toMatchObject({ new: [1, 1, 0] })
})
