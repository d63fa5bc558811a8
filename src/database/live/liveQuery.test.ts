/*
 * Checks live queries against the database: the tests fill a library, listen, write, and compare
 * what the listener was told with known values or a fresh query. `follow` collects the results of
 * one query, and `settled` waits for its run, so that changes are taken in before the comparison.
 * Documents get `saved_at` from their index, so d0 is the oldest and places in a list can be
 * worked out.
 */
import { expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { makeLiveCount } from '#/database/live/liveCount'
import { type LiveQuery, type LiveQueryRun, whenQueriesRest } from '#/database/live/liveQuery'
import { type LiveRecords, makeLiveFind, makeLiveFindByIds } from '#/database/live/liveRecords'
import { getStorage } from '#/database/live/storedQueries'
import type { StoredDocument } from '#/database/rawCollection'
import { makeDocument, startTestLibrary } from '#/database/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'

startTestLibrary()

const options = { eventName: 'test' }
const getDocuments = () => database.getInstance().collections.documents!

/**
 * Puts the latest `saved_at` first: of 45 documents and a limit of 20, d44 to d25 are shown.
 */
const newest = {
  selector: { triage_status: 'new' },
  sort: [{ 'localOnly.indexFields.saved_at_desc': 'asc' as const }],
}

/** The latest answer of a live query, once it has settled. */
function follow<Result, Run extends LiveQueryRun<Result>>(liveQuery: {
  listen: LiveQuery<Result>['listen']
}) {
  const results: Result[] = []
  const run = liveQuery.listen({
    onResult: (result) => results.push(result),
    onError: (error) => {
      throw error
    },
  }) as Run
  return {
    results,
    run,
    // `update` joins a run that is under way or starts one, and resolves after the waiting changes
    // are applied. An unchanged answer is not told again, so the last result may be an earlier
    // one.
    async settled() {
      await run.update()
      return results.at(-1)!
    },
  }
}

const followRecords = (...args: Parameters<typeof makeLiveFind>) =>
  follow<StoredDocument[], LiveQueryRun<StoredDocument[], LiveRecords>>(makeLiveFind(...args))

const idsOf = (records: { id?: string }[]) => records.map(({ id }) => id)

const addDocuments = (count: number) =>
  database.collections.documents.bulkInsert(
    Array.from({ length: count }, (_, index) =>
      makeDocument(`d${index}`, { saved_at: 1_700_000_000_000 + index }),
    ),
    options,
  )

test('after any changes the answers are those that a new query gives', async () => {
  const { documents } = database.collections
  await addDocuments(60)
  // With 60 documents, 40 + 30 runs past the end, while the buffer and the missing limit take
  // other ways through `LiveRecords`.
  const ranges = [
    { limit: 10 },
    { limit: 10, limitBuffer: 5 },
    { skip: 10, limit: 10 },
    { skip: 40, limit: 30 },
    {},
  ]
  const lists = ranges.map(({ limitBuffer, ...range }) => ({
    range,
    list: followRecords(getDocuments(), { ...newest, ...range }, { limitBuffer }),
  }))
  const total = follow<number, LiveQueryRun<number>>(
    makeLiveCount(getDocuments(), { selector: newest.selector }),
  )

  // Always the same "random" changes, so that a failure can be looked into.
  let seed = 1
  // The product stays far below 2 ** 53, so the steps are exact. The seed 1 becomes 48271, and
  // 48271 % 4 = 3, so the first step picks 1 + 3 = 4 ids.
  const random = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % limit
  }
  // d60 to d69 are not there at first, so changes also meet ids without a record, and upserts can
  // add them.
  const randomIds = () => Array.from({ length: 1 + random(4) }, () => `d${random(70)}`)
  const change: ((document: Document) => Document)[] = [
    (document) => ({ ...document, triage_status: 'archive' }),
    (document) => ({ ...document, triage_status: 'new' }),
    (document) => ({ ...document, saved_at: 1_700_000_000_000 + random(60) }),
    (document) => ({ ...document, title: `Title ${random(1000)}` }),
  ]
  const writes: Promise<unknown>[] = []
  for (let step = 0; step < 150; step++) {
    const ids = randomIds()
    const kind = random(6)
    const write =
      kind === 4
        ? documents.deleteByIds(ids, options)
        : kind === 5
          ? documents.bulkUpsert(
              ids.map((id) => makeDocument(id, { saved_at: 1_700_000_000_000 + random(60) })),
              options,
            )
          : documents.findByIdsAndIncrementalModify(ids, change[kind]!, {
              ...options,
              logLevelIfNothingFound: 'off',
            })
    writes.push(write)
    // Sometimes the next change comes before the answers have taken in the last one.
    if (random(3) > 0) {
      await write
    }
    if (step % 5 === 0) {
      // Writes that were not awaited have to be done first, or the live answer and the fresh query
      // could be of different moments.
      await Promise.all(writes)
      for (const { range, list } of lists) {
        expect(idsOf(await list.settled()), JSON.stringify({ step, range })).toEqual(
          idsOf(await documents.find({ ...newest, ...range })),
        )
      }
      expect(await total.settled()).toBe(await documents.count(newest))
    }
  }
  for (const { run } of [...lists.map(({ list }) => list), total]) {
    run.stop()
  }
})

test('a list grows by what is missing, also while it changes', async () => {
  const { documents } = database.collections
  await addDocuments(45)
  const list = followRecords(getDocuments(), { ...newest, limit: 20 })
  expect(await list.settled()).toHaveLength(20)
  expect(list.run.answer.isAtEnd).toBe(false)

  const storage = getStorage(getDocuments())
  // Bound before the spy replaces the method, so that the mock can still reach the real one.
  const query = storage.query.bind(storage)
  // Deletes after the list has asked for more but before the storage answers. The answer then
  // holds changes that the list hasn't applied, so `take` drops it and a reload follows, which the
  // one-time mock no longer catches.
  vi.spyOn(storage, 'query').mockImplementationOnce(async (prepared) => {
    await documents.deleteByIds(['d40', 'd41', 'd3'], options)
    return query(prepared)
  })
  // Nothing is asked yet: `settled` calls `update`, which finds 20 of 60 rows. After the deletions
  // 45 - 3 = 42 remain, fewer than 60, so the end is reached.
  list.run.answer.limit = 60

  expect(idsOf(await list.settled())).toEqual(idsOf(await documents.find(newest)))
  expect(list.run.answer.isAtEnd).toBe(true)
  list.run.stop()
})

test('records found by id follow their changes', async () => {
  const { documents } = database.collections
  await addDocuments(3)
  const found = follow<StoredDocument[], LiveQueryRun<StoredDocument[]>>(
    makeLiveFindByIds(getDocuments(), ['d1', 'd5']),
  )
  expect(idsOf(await found.settled())).toEqual(['d1'])
  await documents.insert(makeDocument('d5'), options)
  await documents.deleteByIds(['d1', 'd2'], options)
  expect(idsOf(await found.settled())).toEqual(['d5'])
  found.run.stop()
})

test('saving a reading position in a deep list of a large library asks nothing again', async () => {
  const { documents } = database.collections
  await addDocuments(20_000)
  const lists = [
    followRecords(getDocuments(), { ...newest, limit: 2000 }, { limitBuffer: 10 }),
    ...Array.from({ length: 20 }, (_, page) =>
      followRecords(getDocuments(), { ...newest, skip: page * 20, limit: 20 }),
    ),
  ]
  const [before] = await Promise.all(lists.map((list) => list.settled()))
  const query = vi.spyOn(getStorage(getDocuments()), 'query')

  await documents.findOneAndIncrementalModify(
    'd19000',
    (document) => ({ ...document, readingPosition: { scrollDepth: 0.5 } }),
    options,
  )

  const after = await lists[0]!.settled()
  // Compares objects, not contents, so records that were needlessly replaced would show up. d19000
  // stands at index 999, inside the 2000 shown but behind the 20 * 20 = 400 rows of the pages.
  expect(after.filter((record, index) => record !== before![index])).toMatchObject([
    { id: 'd19000', readingPosition: { scrollDepth: 0.5 } },
  ])
  expect(query).not.toHaveBeenCalled()
  // The record is on none of the pages, so they have no news.
  expect(lists.slice(1).every(({ results }) => results.length === 1)).toBe(true)
  expect(await documents.count(newest)).toBe(20_000)
  for (const { run } of lists) {
    run.stop()
  }
})

test('a burst of changes reaches the listener in one go', async () => {
  const { documents } = database.collections
  await addDocuments(30)
  const list = followRecords(getDocuments(), { ...newest, limit: 20 }, { limitBuffer: 10 })
  await list.settled()
  await Promise.all(
    ['d1', 'd15', 'd20', 'd25'].map((id) =>
      documents.findOneAndIncrementalPatch(id, { title: 'New' }, options),
    ),
  )
  await vi.waitFor(() => expect(list.results.length).toBeGreaterThan(1))
  expect(list.results).toHaveLength(2)
  // d1 is at index 28, in the buffer beyond the limit of 20, so only the other three are shown.
  expect(list.results[1]!.filter(({ title }) => title === 'New')).toHaveLength(3)
  list.run.stop()
})

test('the deleted records lose those that come back', async () => {
  const { documents } = database.collections
  await addDocuments(3)
  const deleted = { selector: { _deleted: true } }
  const list = followRecords(getDocuments(), deleted)
  const count = follow<number, LiveQueryRun<number>>(makeLiveCount(getDocuments(), deleted))
  await documents.deleteByIds(['d0', 'd1'], options)
  expect(await list.settled()).toHaveLength(2)

  await documents.findAndIncrementalModify(
    { selector: { id: 'd0', _deleted: true } },
    (document) => ({ ...document, _deleted: false }),
    options,
  )
  // d0 matched only while it was deleted. `completeRestoration` gives an event without a previous
  // record a deleted one, so that both answers see d0 leave: the count goes 2 - 1 = 1.
  expect(idsOf(await list.settled())).toEqual(['d1'])
  expect(await count.settled()).toBe(1)
})

test('the queries rest once a list has its rows, and what it asks for next', async () => {
  await addDocuments(3)
  const answers: string[] = []
  const listen = (name: string, liveQuery: LiveQuery, onResult = () => {}) =>
    liveQuery.listen({
      onResult() {
        answers.push(name)
        onResult()
      },
      onError: () => {},
    })
  listen('rows', makeLiveFind(getDocuments(), newest) as unknown as LiveQuery, () => {
    // 10 ms after the rows is within the `DRAWING_MS` that `whenQueriesRest` waits before it looks
    // again, so the count is waited for as well.
    setTimeout(() => listen('count', makeLiveCount(getDocuments(), newest) as LiveQuery), 10)
  })
  await whenQueriesRest()
  expect(answers).toEqual(['rows', 'count'])
})
