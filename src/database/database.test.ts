import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Database } from '#/database/database'
import { wipeNodeDevice } from '#/platform/nodeDevice'

vi.mock('#/platform/crashReporter')

const options = { eventName: 'test' }

const started: Database[] = []

afterEach(() => Promise.all(started.splice(0).map((database) => database.destroyInstance())))

/** Loads the app's modules anew, on a device that keeps its data. */
async function startApp() {
  vi.resetModules()
  const { database } = await import('#/database/database')
  started.push(database)
  const upperRooms = await import('#/database/upperRoomCalls')
  const overlay: boolean[] = []
  upperRooms.setActiveSchemaMigration.register((isActive) => overlay.push(isActive))
  upperRooms.handleStateUpdateSideEffects.register(async () => ({}))
  const sqlite = await import('#/platform/sqlite')
  const { Cache } = await import('#/database/cache')
  const { makeDocument } = await import('#/database/testLibrary')
  const { flushTagCounts } = await import('#/database/tags/globalTagCounts')
  return { database, overlay, sqlite, Cache, makeDocument, flushTagCounts }
}

async function countTagsAfterStart() {
  const { database, flushTagCounts } = await startApp()
  await database.initialize()
  await flushTagCounts(database)
  return database.collections.global_tags.findAll()
}

const update = (id: string, sentToServer: 0 | 1 = 0) => ({
  id,
  sentToServer,
  value: `{"of":"${id}"}`,
})

// The first load of all modules takes longer than a test may.
beforeAll(startApp, 60_000)
beforeEach(wipeNodeDevice)

test('everybody shares one initialisation', async () => {
  const { database, overlay } = await startApp()
  expect(() => database.collections.documents).toThrow('not initialized')
  expect(() => database.getInstance()).toThrow('Database not initialized')
  const [first, second] = await Promise.all([database.initialize(), database.initialize()])
  expect(first).toBe(second)
  expect(database.isInitialized()).toBe(true)
  expect(() => database.collections['books' as never]).toThrow('books')
  expect(overlay).toEqual([false])
})

test('the library opens on an engine without cryptography, such as that of the phone', async () => {
  vi.doMock('#/platform/sha256', () => ({ sha256: async (text: string) => `hash of ${text}` }))
  vi.stubGlobal('crypto', undefined)
  try {
    const { database, makeDocument } = await startApp()
    await database.initialize()
    await database.collections.documents.insert(makeDocument('a'), options)
    expect(await database.collections.documents.countAll()).toBe(1)
  } finally {
    vi.unstubAllGlobals()
    vi.doUnmock('#/platform/sha256')
  }
})

test('a failure stays until the app restarts', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { database, sqlite } = await startApp()
  const file = await sqlite.openDatabase('sqlite')
  await file.run('CREATE VIEW "_rxdb_internal-0" AS SELECT 1 AS id, 1 AS revision')
  const failure = await database.initialize().catch((error) => error)
  expect(failure).toBeInstanceOf(Error)
  await expect(database.initialize()).rejects.toBe(failure)
  expect(database.isInitialized()).toBe(false)
})

test('who hears of the writes can change', async () => {
  const { database, makeDocument } = await startApp()
  await database.initialize()
  const heard: string[] = []
  database.assignOptions({
    handleStateUpdateSideEffects: async ({ eventName }) => {
      heard.push(eventName)
      return {}
    },
  })
  await database.collections.documents.insert(makeDocument('a'), options)
  expect(heard).toEqual(['test'])
})

test('the library is there again after a restart, and gone after it was cleared', async () => {
  const { database, makeDocument } = await startApp()
  await database.initialize()
  await database.collections.documents.insert(makeDocument('a'), options)
  await database.destroyInstance()

  const { database: restarted, sqlite } = await startApp()
  await restarted.initialize()
  expect(await restarted.collections.documents.findAllIds()).toEqual(['a'])
  await restarted.clear()
  expect(restarted.isInitialized()).toBe(false)
  expect(await sqlite.databaseExists('sqlite')).toBe(false)

  await restarted.initialize()
  expect(await restarted.collections.documents.countAll()).toBe(0)
})

test('tags that were not yet counted when the app was killed are counted at the next start', async () => {
  const tags = { news: { name: 'News', created: 1_700_000_000_000 } }
  const { database, makeDocument, flushTagCounts } = await startApp()
  await database.initialize()
  const { documents, global_tags: globalTags } = database.collections
  await documents.insert(makeDocument('a', { tags }), options)
  await flushTagCounts(database)
  await documents.insert(makeDocument('b', { tags }), options)
  await documents.insert(makeDocument('h', { category: 'highlight', tags }), options)
  expect(await globalTags.findAll()).toMatchObject([{ id: 'news', totalCount: 1 }])
  await database.destroyInstance()

  expect(await countTagsAfterStart()).toMatchObject([
    { id: 'news', name: 'News', totalCount: 3, firstClassDocumentsCount: 2, highlightsCount: 1 },
  ])
})

test('wrong counts of tags that an earlier version has left are put right at a start', async () => {
  const tags = { news: { name: 'News', created: 1_700_000_000_000 } }
  const { database, Cache, makeDocument, flushTagCounts } = await startApp()
  await database.initialize()
  const { documents, global_tags: globalTags } = database.collections
  await documents.insert(makeDocument('a', { tags }), options)
  await flushTagCounts(database)
  const [news] = await globalTags.findAll()
  await globalTags.bulkUpsert(
    [
      { ...news!, totalCount: 2 },
      { ...news!, id: 'gone', name: 'Gone' },
    ],
    {},
  )
  await Cache.clear()
  await database.destroyInstance()

  expect(await countTagsAfterStart()).toMatchObject([{ id: 'news', totalCount: 1 }])
})

test('a version with more fields keeps the library, and stores the new ones', async () => {
  vi.doMock('#/database/schemas/documentsSchema', async (importOriginal) => {
    const actual = await importOriginal<typeof import('#/database/schemas/documentsSchema')>()
    const earlier = actual.documentsSchema.getSchema()
    delete earlier.documents.schema.properties.site_name
    return { ...actual, documentsSchema: { ...actual.documentsSchema, getSchema: () => earlier } }
  })
  try {
    const { database, makeDocument } = await startApp()
    await database.initialize()
    const fields = { title: 'Before', site_name: 'not known yet' }
    await database.collections.documents.insert(makeDocument('a', fields), options)
    await database.collections.state_syncing_updates.insert(update('u1'), {})
    await database.destroyInstance()
  } finally {
    vi.doUnmock('#/database/schemas/documentsSchema')
  }

  // The second start finds the schema that the first has noted.
  for (const start of ['first', 'second']) {
    const { database, overlay, makeDocument } = await startApp()
    await database.initialize()
    const { documents, state_syncing_updates: updates } = database.collections
    expect(await documents.findOne('a')).toMatchObject({ title: 'Before' })
    expect(await updates.findAll()).toEqual([update('u1')])
    await documents.insert(makeDocument(start, { site_name: 'Tidewater' }), options)
    expect(await documents.findOne(start)).toMatchObject({ site_name: 'Tidewater' })
    expect(overlay).toEqual([false])
    await database.destroyInstance()
  }
})

describe('tables that this version cannot read are made anew, with the unsent changes', () => {
  const edits: [string, string][] = [
    [
      'a collection with other indexes',
      `UPDATE "_rxdb_internal-0" SET data = json_set(data, '$.data.schemaHash', 'other', '$.data.schema.indexes', json('[]'))
       WHERE id = 'collection|documents-0'`,
    ],
    [
      'a file of an older platform',
      `UPDATE "_rxdb_internal-0" SET data = json_set(data, '$.data.rxdbVersion', '15.2.0')
       WHERE id = 'storage-token|storageToken'`,
    ],
    [
      'a file from before versions were noted',
      `UPDATE "_rxdb_internal-0" SET data = json_remove(data, '$.data.rxdbVersion')
       WHERE id = 'storage-token|storageToken'`,
    ],
  ]

  test.each(edits)('%s', async (_name, edit) => {
    const { database, makeDocument, sqlite } = await startApp()
    await database.initialize()
    await database.collections.documents.insert(makeDocument('a'), options)
    await database.collections.state_syncing_updates.bulkInsert([update('u1'), update('u2')], {})
    await database.destroyInstance()
    const file = await sqlite.openDatabase('sqlite')
    await file.run(edit)
    await file.close()

    const { database: updated, overlay, Cache } = await startApp()
    await updated.initialize()

    expect(await updated.collections.documents.countAll()).toBe(0)
    expect(await updated.collections.state_syncing_updates.findAll()).toEqual([
      update('u1'),
      update('u2'),
    ])
    expect(overlay).toEqual([true, false])
    expect(await Cache.keys()).not.toContainEqual(expect.stringContaining('__migration__'))
  })

  test.each([
    ['documents', 0, 1],
    ['documents', 1, 0],
    ['state_syncing_updates', 0, 1],
    ['state_syncing_updates', 1, 0],
  ] as const)('%s of version %i, opened by version %i', async (name, stored, current) => {
    const startVersion = async (version: number) => {
      const app = await startApp()
      const { schema } = await import('#/database/schemas/defineSchema')
      schema[name].schema.version = version
      await app.database.initialize()
      return app
    }
    const { database, makeDocument } = await startVersion(stored)
    await database.collections.documents.insert(makeDocument('a'), options)
    await database.collections.state_syncing_updates.insert(update('u1'), {})
    await database.destroyInstance()

    const { database: updated, overlay } = await startVersion(current)
    expect(await updated.collections.documents.countAll()).toBe(0)
    expect(await updated.collections.state_syncing_updates.findAll()).toEqual([update('u1')])
    expect(overlay).toEqual([true, false])
  })

  test('or left alone while there is no room for the unsent changes', async () => {
    const { database, sqlite } = await startApp()
    await database.initialize()
    await database.collections.state_syncing_updates.insert(update('u1'), {})
    await database.destroyInstance()
    const file = await sqlite.openDatabase('sqlite')
    await file.run(edits[0]![1])
    await file.close()

    const { database: full, Cache } = await startApp()
    const { DiskFullError } = await import('#/platform/sqlite/errors')
    vi.spyOn(Cache, 'setItem').mockRejectedValue(new DiskFullError('full'))
    const onSchemaConflictError = () => Promise.reject(new Error('All would be cleared'))
    await expect(full.initialize({ onSchemaConflictError })).rejects.toThrow(DiskFullError)

    const { database: updated } = await startApp()
    await updated.initialize()
    expect(await updated.collections.state_syncing_updates.findAll()).toEqual([update('u1')])
  })

  test('also when the app was killed after the tables were dropped', async () => {
    const { Cache, database } = await startApp()
    await Cache.setItem('__migration__-state_syncing_updates', JSON.stringify([update('u1')]))
    await Cache.setItem('__migration__-started', 1)
    await database.initialize()
    expect(await database.collections.state_syncing_updates.findAll()).toEqual([update('u1')])
    expect(await Cache.keys()).not.toContainEqual(expect.stringContaining('__migration__'))
  })
})

test('a damaged file is made anew at the next start, with the unsent changes that can still be read', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { database, makeDocument, sqlite } = await startApp()
  const { onFailedOperation } = await import('#/database/upperRoomCalls')
  const heard: string[] = []
  onFailedOperation.register((error) => heard.push((error as Error).name))
  await database.initialize()
  const { documents, state_syncing_updates: updates } = database.collections
  const ids = Array.from({ length: 99 }, (_, index) => `${index + 100}`)
  const value = JSON.stringify({ text: 'long '.repeat(200) })
  await documents.bulkInsert(
    ids.map((id) => makeDocument(id)),
    options,
  )
  await updates.bulkInsert(
    ids.map((id) => ({ ...update(id), value })),
    {},
  )
  const file = await sqlite.openDatabase('sqlite')
  for (const table of ['documents-0', 'state_syncing_updates-0']) {
    await file.run(
      `UPDATE sqlite_dbpage SET data = unhex(replace(hex(zeroblob(length(data))), '00', 'FF')) WHERE pgno =
        (SELECT pageno FROM dbstat WHERE name = ? AND pagetype = 'leaf' ORDER BY path LIMIT 1 OFFSET 3)`,
      [table],
    )
  }
  await expect(documents.findAll()).rejects.toThrow('malformed')
  expect(heard).toEqual(['DiskImageMalformedError'])
  const { replaceAtNextStart } = await import('#/database/migration/storageMigration')
  await replaceAtNextStart()
  await database.destroyInstance()

  const { database: updated, Cache } = await startApp()
  const { tellOfLostChanges } = await import('#/database/upperRoomCalls')
  const tell = vi.fn(async () => {})
  tellOfLostChanges.register(tell)
  await updated.initialize()
  expect(await updated.collections.documents.countAll()).toBe(0)
  const left = (await updated.collections.state_syncing_updates.findAll()).map(({ id }) => id)
  expect(left.length).toBeGreaterThan(80)
  expect([left[0], left.at(-1)]).toEqual([ids[0], ids.at(-1)])
  expect(tell).toHaveBeenCalledTimes(1)
  expect(await Cache.keys()).not.toContainEqual(expect.stringContaining('__migration__'))
})

test('the state that earlier versions cached moves into the database, as far as it still counts', async () => {
  const { Cache, database } = await startApp()
  const legacyCache = Cache.createInstance({ name: 'stateSyncing' })
  await legacyCache.setItem('update:A(server=false)', { of: 'A' })
  await legacyCache.setItem('update:B(server=true)', { of: 'B' })
  await legacyCache.setItem('update:C', { of: 'C' })
  await legacyCache.setItem('stateFetchMeta', 'meta')
  await legacyCache.setItem('persistentStateBlob', { documents: { a: { summary: 'long' } } })

  await database.initialize()

  const { state_syncing_updates, state_syncing_key_value_pairs } = database.collections
  expect(await state_syncing_updates.findAll()).toEqual([update('A')])
  expect(await state_syncing_key_value_pairs.findAll()).toEqual([
    { id: 'stateFetchMeta', value: 'meta' },
  ])
  expect(await legacyCache.keys()).toEqual([])
})
