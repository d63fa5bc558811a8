/*
 * Runs the collection operations on a test library and checks what they store, what they answer
 * and which changes they hand to `recordUserEvent`. That function is a mock, so a test reads the
 * patches from its last call, or clears it after the setup to look at later events alone. Several
 * tests start a second write from inside a mutation function, to show that the first one then
 * works on the newer record.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { makeDocument, recordUserEvent, startTestLibrary } from '#/database/testLibrary'
import { convertQueryToDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchPair } from '#/foundations/stateTypes'

startTestLibrary()

// Failures are what several of these tests are about.
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

const options = { eventName: 'test' }
const collections = database.collections

/**
 * Reads the latest event alone, and fails if nothing has been recorded since the mock was last
 * cleared.
 */
const lastPatches = (): JsonPatchPair => recordUserEvent.mock.lastCall![0].jsonPatchOperations

describe('reads', () => {
  test('records come back plain, by id in the order asked for', async () => {
    const { documents } = collections
    await documents.bulkInsert(
      [makeDocument('a', { is_virtual: true }), makeDocument('b'), makeDocument('c')],
      options,
    )
    // The id 'b' is asked for twice, at the first and the last place. It comes back once, behind
    // 'a', and the missing id leaves no gap.
    const found = await documents.findByIds(['b', 'a', 'missing', 'b'])
    expect(found.map(({ id }) => id)).toEqual(['a', 'b'])
    expect(found[0]).toMatchObject({
      is_virtual: true,
      localOnly: { indexFields: { triage_status_exists: true } },
    })
    // Fields that start with an underscore belong to the storage and must not leak into plain
    // records.
    expect(Object.keys(found[0]!).filter((key) => key.startsWith('_'))).toEqual([])
    expect(await documents.findOne('missing')).toBeNull()
    expect(await documents.findOne({ selector: { is_virtual: true } })).toMatchObject({ id: 'a' })
    // Three records match; a limit of 1 and a skip of 1 would leave one if they counted.
    expect(await documents.count({ selector: {}, limit: 1, skip: 1 })).toBe(3)
    // The cast gets past the type checker to reach the check at run time.
    await expect(documents.find(undefined as never)).rejects.toThrow('No parameters given')
  })

  test('a folder’s digest holds the posts of more feeds than SQLite takes alternatives', async () => {
    const { documents } = collections
    const ofFeed = (id: string) => ({ source_specific_data: { rss_feed: id } })
    await documents.bulkInsert(
      [makeDocument('a', ofFeed('feed-7')), makeDocument('b', ofFeed('other'))],
      options,
    )
    // SQLite by default allows an expression depth of 1000, which 1100 conditions joined one by
    // one with OR would pass. Only 'feed-7' is among the stored feeds, so 'a' alone must be found.
    const feeds = Array.from({ length: 1100 }, (_, index) => `rssSource:"feed-${index}"`)
    const { mangoQuery } = convertQueryToDatabaseQuery({
      query: feeds.join(' OR '),
      seenStatusChangedAtThreshold: 5,
      isDigestView: true,
    })
    expect(await documents.findIds(mangoQuery!)).toEqual(['a'])
  })

  test('operations work when they are handed on alone', async () => {
    // Taken out of the object, the functions have no `this` to rely on.
    const { findAllIds, countAll } = collections.documents
    expect([await findAllIds(), await countAll()]).toEqual([[], 0])
  })
})

describe('writes', () => {
  test('changes become patches on the synced state that can be taken back', async () => {
    const { documents } = collections
    await documents.insert(
      makeDocument('a', { content: 'never synced', tags: {}, is_virtual: true }),
      options,
    )
    const added = makeDocument('a', { tags: {}, is_virtual: true })
    expect(lastPatches()).toMatchObject({
      forward: [{ op: 'add', path: '/documents/a', value: added }],
      reverse: [{ op: 'remove', path: '/documents/a' }],
    })

    await documents.findOneAndIncrementalPatch(
      'a',
      {
        tags: { 'a/b': { name: 'a/b', created: 1_700_000_000_000 } },
        lastSeenStatusUpdateAt: null,
      },
      options,
    )
    // A JSON pointer writes a slash inside a key as ~1, so the tag 'a/b' isn't read as two levels
    // of the path.
    const path = '/documents/a/tags/a~1b'
    // Arrays must match in length here, so setting `lastSeenStatusUpdateAt` to null may not add an
    // operation of its own, and the new tag must be added by itself instead of replacing all tags.
    expect(lastPatches()).toMatchObject({
      forward: [{ op: 'add', path, value: { name: 'a/b', created: 1_700_000_000_000 } }],
      reverse: [{ op: 'remove', path }],
    })

    await documents.deleteByIds(['a'], options)
    // The way back has to carry the record itself, as its path alone couldn't restore it.
    expect(lastPatches()).toMatchObject({
      forward: [{ op: 'remove', path: '/documents/a' }],
      reverse: [{ op: 'add', path: '/documents/a', value: { id: 'a', is_virtual: true } }],
    })
  })

  test('a change is stored with its way to the server, or not at all', async () => {
    const { documents, state_syncing_updates: queue } = collections
    const event = { id: 'event-a', name: 'test', timestamp: 1, dataUpdates: { forwardPatch: [] } }
    // The mock queues the event while the insert is still going on, as the recording of an event
    // may do, so that the document and its queue entry are stored by the same write.
    recordUserEvent.mockImplementationOnce((given) => given.queueStateUpdateFromForeground(event))
    await documents.insert(makeDocument('a'), options)
    expect(await queue.findAll()).toMatchObject([{ id: 'event-a', sentToServer: 0 }])

    // An error while the event is recorded must take the document back too: 'b' may not stay
    // behind without its event.
    recordUserEvent.mockImplementationOnce(() => {
      throw new Error('no event')
    })
    await expect(documents.insert(makeDocument('b'), options)).rejects.toThrow('no event')
    expect(await documents.findAllIds()).toEqual(['a'])
  })

  test('the text of a highlight is synced', async () => {
    await collections.documents.insert(
      makeDocument('h', { category: 'highlight', content: 'marked', parent: 'a' }),
      options,
    )
    expect(lastPatches().forward[0]!.value).toMatchObject({ content: 'marked' })
  })

  test('each write is credited with its own changes, also when they overlap', async () => {
    const { documents } = collections
    await documents.bulkInsert([makeDocument('a'), makeDocument('b')], options)
    recordUserEvent.mockClear()

    // The first and the third write meet on the same record, where a patch made from a stale copy
    // would undo the other's field or claim it as its own.
    await Promise.all([
      documents.findOneAndIncrementalPatch('a', { title: 'A' }, { eventName: 'a' }),
      documents.findOneAndIncrementalPatch('b', { title: 'B' }, { eventName: 'b' }),
      documents.findOneAndIncrementalPatch('a', { author: 'A' }, { eventName: 'c' }),
    ])

    const changes = recordUserEvent.mock.calls.map(([{ eventName, jsonPatchOperations }]) => [
      eventName,
      jsonPatchOperations.forward.map(({ path }: { path: string }) => path),
    ])
    // Sorted, because overlapping writes may finish in any order.
    expect(changes.sort()).toEqual([
      ['a', ['/documents/a/title']],
      ['b', ['/documents/b/title']],
      ['c', ['/documents/a/author']],
    ])
    expect(await documents.findOne('a')).toMatchObject({ title: 'A', author: 'A' })
  })

  test('many changes of one record all count', async () => {
    const { documents } = collections
    await documents.insert(makeDocument('a', { word_count: 0 }), options)
    // Counts up from the record it is given. If two of the twenty calls started from the same
    // number and both were stored, one step would be lost and the sum would stay below 20.
    const addWord = (document: Document) => ({ ...document, word_count: document.word_count! + 1 })
    await Promise.all(
      Array.from({ length: 20 }, () =>
        documents.findOneAndIncrementalModify('a', addWord, options),
      ),
    )
    expect(await documents.findOne('a')).toMatchObject({ word_count: 20 })
  })

  test('a local change made while server patches are applied is kept', async () => {
    const { documents } = collections
    await documents.insert(makeDocument('a'), options)
    let isFirst = true
    await documents.findByIdsAndBulkUpsert(
      ['a'],
      async (found) => {
        // Only the first call interferes; doing it on each call would make every attempt outdated
        // again. The first call gets a record without notes, the local patch is then faster, and
        // the second call gets the record with 'mine' and adds the title to it.
        if (isFirst) {
          isFirst = false
          await documents.findOneAndIncrementalPatch('a', { notes: 'mine' }, options)
        }
        return found.map((document) => ({ ...document, title: 'from the server' }))
      },
      options,
    )
    expect(await documents.findOne('a')).toMatchObject({ notes: 'mine', title: 'from the server' })
  })

  test('a record and the change that goes with it are stored together, or neither', async () => {
    const { documents } = collections
    await documents.insert(makeDocument('a', { children: [] }), options)
    recordUserEvent.mockClear()
    let isFirst = true
    // Gets in its own way once: 'faster' is stored before the link to 'b', so the function has to
    // run again on children that already hold 'faster'.
    const link = async (parent: Document) => {
      if (isFirst) {
        isFirst = false
        await documents.findOneAndIncrementalPatch('a', { children: ['faster'] }, options)
        // Forgets the event of the interfering patch, so that the count below covers the combined
        // write alone.
        recordUserEvent.mockClear()
      }
      return { ...parent, children: [...parent.children!, 'b'] }
    }
    await documents.upsertAndModify(makeDocument('b'), 'a', link, options)
    expect(await documents.findOne('a')).toMatchObject({ children: ['faster', 'b'] })
    expect(recordUserEvent).toHaveBeenCalledTimes(1)

    // An id of 27 characters is too long for the schema.
    const invalid = makeDocument('c'.repeat(27))
    await expect(documents.upsertAndModify(invalid, 'a', link, options)).rejects.toThrow('schema')
    // The other record is missing here as well, yet the error has to name the refused item, by its
    // status. A link that had been stored despite either refusal would show as a further 'b' among
    // the children of 'a'.
    await expect(documents.upsertAndModify(invalid, 'x', link, options)).rejects.toThrow('422')
    expect(await documents.findOne('a')).toMatchObject({ children: ['faster', 'b'] })
  })

  test('when one change of several fails, nothing changes and nothing is recorded', async () => {
    const { documents } = collections
    await documents.bulkInsert([makeDocument('a'), makeDocument('b')], options)
    recordUserEvent.mockClear()
    // The change to 'a' succeeds by itself, so the count of 0 shows that it isn't stored without
    // the one to 'b'.
    const change = (document: Document) => {
      if (document.id === 'b') {
        throw new Error('not this one')
      }
      return { ...document, title: 'changed' }
    }
    await expect(
      documents.findByIdsAndIncrementalModify(['a', 'b'], change, options),
    ).rejects.toThrow('not this one')
    expect(await documents.count({ selector: { title: 'changed' } })).toBe(0)
    expect(recordUserEvent).not.toHaveBeenCalled()
  })

  test('what a partly refused insert has stored still reaches the server', async () => {
    const { documents } = collections
    await documents.insert(makeDocument('a'), options)
    recordUserEvent.mockClear()
    // Only 'a' exists already. The call fails, but 'b' has been stored and stays, so its patch
    // must be recorded in spite of the error.
    await expect(
      documents.bulkInsert([makeDocument('a'), makeDocument('b')], options),
    ).rejects.toThrow('some documents not inserted')
    expect(lastPatches().forward.map(({ path }) => path)).toEqual(['/documents/b'])
  })

  test('a record that breaks its schema is refused', async () => {
    await expect(
      collections.documents.insert(makeDocument('a'.repeat(27)), options),
    ).rejects.toThrow('status 422')
  })

  test('deleted records can be found and brought back', async () => {
    const { documents } = collections
    await documents.insert(makeDocument('a', { children: ['h'] }), options)
    await documents.deleteByIds(['a'], options)
    // The selector asks for deleted records by name, and 'b' never existed, so 'a' is the only
    // target. Setting `_deleted` to false brings it back.
    const { queryResult } = await documents.findAndIncrementalModify(
      { selector: { id: { $in: ['a', 'b'] }, _deleted: true } },
      (document) => ({ ...document, _deleted: false }),
      options,
    )
    expect(queryResult).toMatchObject([{ id: 'a', children: ['h'] }])
    expect(await documents.findOne('a')).not.toBeNull()
    // For the synced state the record was gone, so its return is an addition of the whole record,
    // not a change of one field.
    expect(lastPatches().forward).toMatchObject([{ op: 'add', path: '/documents/a' }])
  })

  // With 'a' and 'c' deleted, the first query drops 'b' because it is still alive. The second
  // drops 'c' because its alternative doesn't ask for deleted records; that the other alternative
  // does must not count for it.
  test.each([
    [
      'beside other conditions',
      { $and: [{ _deleted: true }, { $or: [{ id: 'a' }, { id: 'b' }] }] },
    ],
    ['as one of several alternatives', { $or: [{ _deleted: true, id: 'a' }, { id: 'c' }] }],
  ])('deleted records are found where a query asks for them %s', async (_, selector) => {
    const { documents } = collections
    await documents.bulkInsert(
      ['a', 'b', 'c'].map((id) => makeDocument(id)),
      options,
    )
    await documents.deleteByIds(['a', 'c'], options)
    expect(await documents.findIds({ selector })).toEqual(['a'])
  })

  test('a missing target is a failure only for those who count on it', async () => {
    const { documents } = collections
    const change = (document: Document) => document
    // Turns off the log message, which leaves the answer null as the only sign; the error message
    // added below makes the same case a rejection.
    const silently = { ...options, logLevelIfNothingFound: 'off' as const }
    expect(await documents.findOneAndIncrementalModify('x', change, silently)).toMatchObject({
      queryResult: null,
    })
    await expect(
      documents.findOneAndIncrementalModify('x', change, {
        ...silently,
        errorMessageIfNothingFound: 'no document x',
      }),
    ).rejects.toThrow('no document x')
  })

  test('bookkeeping is stored as it is, without user events', async () => {
    const result = await collections.state_syncing_updates.insert(
      { id: 'u', sentToServer: 0, value: '{}' },
      {},
    )
    expect(result).toEqual({
      queryResult: { id: 'u', sentToServer: 0, value: '{}' },
      userEvent: undefined,
    })
    // The same holds for documents when the caller skips the side effects, even though an event
    // name is given.
    await collections.documents.insert(makeDocument('a'), {
      ...options,
      dangerouslySkipSideEffects: true,
    })
    expect(recordUserEvent).not.toHaveBeenCalled()
  })
})
