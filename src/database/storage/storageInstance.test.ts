/*
 * Drives the SQLite storage through RxDB's storage interface: conflicting writes, purging,
 * queries, attachments, closing and failures. Each test starts with a new database name, held in
 * the shared `name`, so opening twice within a test reaches the same data. Faults come from
 * `withMeddling`, which steps in before a statement reaches the database and can throw or hang
 * there. The last test uses this to stop the app after each number of statements in turn.
 */
import {
  createRevision,
  type EventBulk,
  fillWithDefaultSettings,
  getDefaultRxDocumentMeta,
  type RxDocumentData,
} from 'rxdb'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { forgetConnection } from '#/database/storage/connection'
import { SQLiteStorage } from '#/database/storage/sqliteStorage'
import { reportFailures } from '#/database/storage/statementObserver'
import type { SQLiteStorageInstance } from '#/database/storage/storageInstance'
import { withMiddleware } from '#/database/writes/writeMiddleware'
import { serverClock } from '#/foundations/serverClock'
import { captureException } from '#/platform/crashReporter'
import * as platformSqlite from '#/platform/sqlite'
import type { Sqlite, SqliteDatabase } from '#/platform/sqlite/types'

vi.mock('#/platform/crashReporter')

let name: string

interface Note {
  id: string
  text: string
  rank: number
}

const schema = fillWithDefaultSettings<Note>({
  version: 0,
  primaryKey: 'id',
  type: 'object',
  properties: {
    id: { type: 'string', maxLength: 20 },
    text: { type: 'string' },
    rank: { type: 'integer', minimum: 0, maximum: 1000, multipleOf: 1 },
  },
  indexes: ['rank'],
})

/** Calls `meddle` before every statement. */
function withMeddling(meddle: (sql: string) => unknown): Sqlite & { closeAll(): Promise<unknown> } {
  // Holds the databases themselves, so that `closeAll` can close them even when a statement hangs
  // in `meddle` and the connection can no longer finish.
  const opened: SqliteDatabase[] = []
  return {
    ...platformSqlite,
    async openDatabase(file) {
      const database = await platformSqlite.openDatabase(file)
      opened.push(database)
      return {
        ...database,
        async all(sql, params) {
          // If `meddle` throws or never settles, the statement doesn't reach the database.
          await meddle(sql)
          return database.all(sql, params)
        },
        async run(sql, params) {
          await meddle(sql)
          return database.run(sql, params)
        },
      }
    },
    closeAll: () => Promise.all(opened.map((database) => database.close())),
  }
}

const makeStorage = (sqlite: Sqlite = platformSqlite) =>
  new SQLiteStorage({ sqlite, observe: reportFailures })

const makeParams = (extraSchema: Partial<typeof schema> = {}) => ({
  databaseInstanceToken: 'test',
  databaseName: name,
  collectionName: 'notes',
  schema: { ...schema, ...extraSchema },
  options: {},
  multiInstance: false,
  devMode: false,
})

const open = (
  sqlite?: Sqlite,
  extraSchema?: Partial<typeof schema>,
): Promise<SQLiteStorageInstance> =>
  makeStorage(sqlite).createStorageInstance<Note>(makeParams(extraSchema))

/**
 * `previous` matters only for the revision, which is counted up from that of the earlier version.
 * The caller still has to name that version in the row it writes.
 */
const makeNote = (index: number, previous?: RxDocumentData<Note>): RxDocumentData<Note> => ({
  id: `note-${index}`,
  text: `The text of ${index}`,
  rank: index,
  _deleted: false,
  _attachments: {},
  _meta: { ...getDefaultRxDocumentMeta(), lwt: Date.now() },
  _rev: createRevision('test', previous),
})

const range = (length: number, start = 0) => Array.from({ length }, (_, index) => start + index)
const makeRows = (indexes: number[]) => indexes.map((index) => ({ document: makeNote(index) }))

const count = async (storage: SQLiteStorageInstance, selector = {}) =>
  (await storage.count({ query: { selector, sort: [{ id: 'asc' }], skip: 0 } })).count

/**
 * Never set back, so no two tests of this file share a name.
 */
let lastName = 0
const startNewFile = () => {
  name = `storage-${++lastName}`
}

beforeEach(startNewFile)

test('a long write is announced in parts and reports the rows that others were faster with', async () => {
  const storage = await open()
  const bulks: EventBulk<unknown, unknown>[] = []
  storage.changeStream().subscribe((bulk) => bulks.push(bulk))
  await storage.bulkWrite(makeRows([5, 300, 449]), 'test')
  // Emptied in place, because the listener goes on pushing to this same array.
  bulks.length = 0

  const { error } = await storage.bulkWrite(makeRows(range(450)), 'test')

  expect(error.map(({ status, documentId }) => [status, documentId])).toEqual([
    [409, 'note-5'],
    [409, 'note-300'],
    [409, 'note-449'],
  ])
  // Of 450 rows three are refused, which leaves 447 events: 198 + 198 + 51. The three stored
  // before bring the count back to 450.
  expect(bulks.map(({ events }) => events.length)).toEqual([198, 198, 51])
  expect(await count(storage)).toBe(450)
})

test('one write may hold more records than SQLite takes parameters', async () => {
  const storage = await open()
  // Even with a single parameter for each record, 33,000 would exceed the 32,766 that SQLite
  // accepts by default.
  await storage.bulkWrite(makeRows(range(33_000)), 'test')
  expect(await count(storage)).toBe(33_000)
})

test('a change counts only on top of the version that is stored', async () => {
  const storage = await open()
  const first = makeNote(1)
  const second = { ...makeNote(1, first), text: 'second' }
  await storage.bulkWrite([{ document: first }], 'test')
  await storage.bulkWrite([{ previous: first, document: second }], 'test')

  // This change is built on `first`, but `second` is stored by now. The conflict hands back the
  // stored version, and the late text is dropped.
  const { error } = await storage.bulkWrite(
    [{ previous: first, document: { ...makeNote(1, first), text: 'late' } }],
    'test',
  )

  expect(error).toMatchObject([{ status: 409, documentInDb: { text: 'second' } }])
  expect(await storage.findDocumentsById(['note-1'], false)).toMatchObject([{ text: 'second' }])
})

test('deleted records stay until they are old enough to be purged', async () => {
  const storage = await open()
  const [kept, recent, old] = range(3).map((index) => makeNote(index))
  // The age of a deletion is told by `lwt`, which is set freely here, so no test has to wait.
  const remove = (note: RxDocumentData<Note>, lwt: number) => ({
    previous: note,
    document: { ...note, _deleted: true, _meta: { lwt }, _rev: createRevision('test', note) },
  })
  await storage.bulkWrite([{ document: kept! }, { document: recent! }, { document: old! }], 'test')
  await storage.bulkWrite([remove(recent!, Date.now()), remove(old!, Date.now() - 5000)], 'test')

  const getStoredIds = async () =>
    (await storage.findDocumentsById(['note-0', 'note-1', 'note-2'], true)).map(({ id }) => id)
  expect(await getStoredIds()).toHaveLength(3)
  // The deletion from 5000 ms ago is past the 1000 ms and goes, while the recent one stays. With 0
  // that one goes too, but never `note-0`, which isn't deleted.
  await storage.cleanup(1000)
  expect(await getStoredIds()).toEqual(['note-0', 'note-1'])
  await storage.cleanup(0)
  expect(await getStoredIds()).toEqual(['note-0'])
})

const DAY_MS = 86_400_000

// The two numbers shift the time written at the deletion and the device's clock at the cleanup. By
// these alone the deletion would seem 40 or 5000 days old, both more than the 31 days after which
// it may be purged.
test.each([
  ['runs ahead for a moment', 0, 40 * DAY_MS],
  ['was not set yet at the deletion', -5000 * DAY_MS, 0],
])(
  'what was deleted today stays, also on a device whose clock %s',
  async (_, atDeletion, atCleanup) => {
    const today = Date.now()
    serverClock.set(today)
    const storage = await withMiddleware(makeStorage()).createStorageInstance(makeParams())
    const document = { ...makeNote(1), _deleted: true, _meta: { lwt: today + atDeletion } }
    await storage.bulkWrite([{ document }], 'test')
    // Only `Date` is faked; timers keep running, so that whatever waits for them still goes on.
    vi.useFakeTimers({ now: today + atCleanup, toFake: ['Date'] })
    await storage.cleanup(31 * DAY_MS)
    vi.useRealTimers()
    expect(await storage.findDocumentsById(['note-1'], true)).toHaveLength(1)
  },
)

test('what hangs on a deleted record is purged no sooner than that', async () => {
  const storage = await open()
  const [document, highlight, note, other] = range(4).map((index) => makeNote(index))
  const remove = (record: object, age: number, parent?: { id: string }) => ({
    document: {
      ...(record as RxDocumentData<Note>),
      ...(parent && { parent: parent.id }),
      _deleted: true,
      _meta: { lwt: Date.now() - age },
    },
  })
  // The note hangs on the highlight and the highlight on the document, which was deleted just now.
  // So the first cleanup spares all three despite the age of two of them. The fourth names a
  // parent that isn't stored, and is purged.
  const rows = [
    remove(document!, 1),
    remove(highlight!, 5000, document),
    remove(note!, 5000, highlight),
    remove(other!, 5000, makeNote(9)),
  ]
  await storage.bulkWrite(rows, 'test')
  const countStored = async () =>
    (await storage.findDocumentsById(['note-0', 'note-1', 'note-2', 'note-3'], true)).length
  await storage.cleanup(1000)
  expect(await countStored()).toBe(3)
  await storage.cleanup(0)
  expect(await countStored()).toBe(0)
})

test('records that SQL cannot select are found all the same, and paged', async () => {
  const storage = await open()
  await storage.bulkWrite(makeRows(range(170)), 'test')
  // `$mod` has no SQL here, so records are tested in memory, and skip and limit must count matches
  // rather than rows. The matches are 0, 10, up to 160, which makes 17; skipping ten starts at
  // 100.
  const { documents } = await storage.query({
    query: {
      selector: { rank: { $mod: [10, 0] } },
      sort: [{ rank: 'asc' }],
      skip: 10,
      limit: 5,
    },
  })
  expect(documents.map(({ rank }) => rank)).toEqual([100, 110, 120, 130, 140])
  expect(await count(storage, { rank: { $mod: [10, 0] } })).toBe(17)
})

test('attachments are kept beside their record and go with it', async () => {
  const storage = await open(platformSqlite, { attachments: {} })
  const attach = (text: string) => ({
    picture: { data: new Blob([text]), digest: text, length: text.length, type: 'image/png' },
  })
  const readPicture = async () => (await storage.getAttachmentData('note-1', 'picture')).text()

  const first = { ...makeNote(1), _attachments: attach('one') }
  await storage.bulkWrite([{ document: first }], 'test')
  expect(await readPicture()).toBe('one')

  const [stored] = await storage.findDocumentsById(['note-1'], false)
  // The record itself keeps only the description of the picture; the data has to be asked for
  // separately.
  expect(stored!._attachments.picture).toEqual({ digest: 'one', length: 3, type: 'image/png' })
  const second = { ...makeNote(1, stored), _attachments: attach('two') }
  await storage.bulkWrite([{ previous: stored!, document: second }], 'test')
  expect(await readPicture()).toBe('two')

  const [changed] = await storage.findDocumentsById(['note-1'], false)
  // `makeNote` gives an empty `_attachments`, so the deleted version no longer names the picture.
  const deleted = { ...makeNote(1, changed), _deleted: true }
  await storage.bulkWrite([{ previous: changed!, document: deleted }], 'test')
  await expect(readPicture()).rejects.toThrow('no such attachment')
})

test('a collection that is removed leaves nothing behind for the next of its name', async () => {
  const storage = await open()
  await storage.bulkWrite(makeRows([1]), 'test')
  await storage.remove()
  await expect(storage.remove()).rejects.toThrow('closed already')
  // Asks for deleted records too, so that a leftover marked as deleted would also show.
  expect(await (await open()).findDocumentsById(['note-1'], true)).toEqual([])
})

test('what is asked for before the end is still done, later requests are refused', async () => {
  const storage = await open()
  // Deliberately not awaited: the write is still under way when `close` is called.
  const write = storage.bulkWrite(makeRows([1]), 'test')
  const closing = storage.close()
  await expect(write).resolves.toEqual({ error: [] })
  // Closing again gives the same promise instead of closing twice.
  expect(storage.close()).toBe(closing)
  await closing
  await expect(storage.bulkWrite(makeRows([2]), 'late')).rejects.toThrow(
    'already closed notes-0 context: late',
  )
  expect(await count(await open())).toBe(1)
})

describe('when a statement fails', () => {
  // The fault is armed by `breakNext`, after opening and the first write have succeeded. It
  // strikes once and disarms itself before throwing, so the rollback and the next attempt go
  // through.
  const makeStorageWithFault = async (faultySql: RegExp) => {
    let isFaulty = false
    const storage = await open(
      withMeddling((sql) => {
        if (isFaulty && faultySql.test(sql)) {
          isFaulty = false
          throw new Error('disk I/O error')
        }
      }),
    )
    await storage.bulkWrite(makeRows([1]), 'test')
    return { storage, breakNext: () => (isFaulty = true) }
  }

  // The four patterns break a write at its reading, inserting, changing and committing.
  test.each([/^SELECT id, revision/, /^INSERT/, /^UPDATE/, /^COMMIT/])(
    '%s: nothing of the write is stored or announced, and the next one works',
    async (faultySql) => {
      const { storage, breakNext } = await makeStorageWithFault(faultySql)
      const [stored] = await storage.findDocumentsById(['note-1'], false)
      const announced = vi.fn()
      storage.changeStream().subscribe(announced)
      breakNext()
      const rows = [
        ...makeRows(range(250, 100)),
        { previous: stored!, document: { ...makeNote(1, stored), text: 'changed' } },
      ]

      await expect(storage.bulkWrite(rows, 'test')).rejects.toThrow('disk I/O error')

      expect(announced).not.toHaveBeenCalled()
      // `note-100` is missing and `note-1` is as it was, so neither the inserts nor the change
      // left a trace.
      expect(await storage.findDocumentsById(['note-1', 'note-100'], true)).toEqual([stored])
      await storage.bulkWrite(rows, 'test')
      // The repeated rows still fit, since their `previous` is still what is stored: 250 new notes
      // and the changed one make 251.
      expect(await count(storage)).toBe(251)
    },
  )

  test('the report holds the statement, but nobody’s texts', async () => {
    const { storage, breakNext } = await makeStorageWithFault(/^INSERT/)
    // The mock is shared by the whole file and would still hold the failures of earlier tests.
    vi.mocked(captureException).mockClear()
    breakNext()
    await expect(storage.bulkWrite(makeRows([2]), 'test')).rejects.toThrow()

    const [[error, extra]] = vi.mocked(captureException).mock.calls as [[Error, object]]
    expect(error.message).toBe('disk I/O error')
    expect(extra).toMatchObject({
      method: 'bulkWrite',
      query: expect.stringContaining('INSERT INTO "notes-0"'),
    })
    expect(JSON.stringify(extra)).not.toContain('The text of')
  })

  test('a query fails instead of answering nothing', async () => {
    const { storage, breakNext } = await makeStorageWithFault(/^SELECT COUNT/)
    breakNext()
    await expect(count(storage)).rejects.toThrow('disk I/O error')
  })
})

test('the app may be killed between any two statements: each write is there whole or not at all', async () => {
  /** Answers whether the app lived through it all. */
  const runUntilKilled = async (lastStatement: number): Promise<boolean> => {
    let statements = 0
    let kill = () => {}
    const killed = new Promise<boolean>((resolve) => {
      kill = () => resolve(false)
    })
    const sqlite = withMeddling(async () => {
      // With `lastStatement` at 2 the third statement hangs for good, as do those after it.
      // Nothing gets to clean up, not even a rollback, just as in a killed process.
      if (++statements > lastStatement) {
        kill()
        await new Promise<never>(() => {})
      }
    })
    const live = async () => {
      const storage = await open(sqlite)
      await storage.bulkWrite(makeRows(range(250)), 'test')
      const stored = await storage.findDocumentsById(['note-0', 'note-1'], false)
      const changed = stored.map((note) => ({
        previous: note,
        document: { ...note, text: 'changed', _rev: createRevision('test', note) },
      }))
      await storage.bulkWrite(changed, 'test')
      return true
    }
    // After a kill `live` never settles, so the race ends through `killed`.
    const hasSurvived = await Promise.race([live(), killed])
    // The stuck connection would otherwise still be registered under this name, and opening the
    // file through the plain binding would throw.
    forgetConnection(name)
    await sqlite.closeAll()
    return hasSurvived
  }

  // Each round lets one more statement through, on a new file, until a run gets to its end. That
  // way the cut falls once before each statement.
  for (let lastStatement = 0, hasSurvived = false; !hasSurvived; lastStatement++) {
    startNewFile()
    hasSurvived = await runUntilKilled(lastStatement)

    const storage = await open()
    // The first write holds 250 records and the second changes two, so a count in between, such as
    // 200 or 1, would mean half a write.
    expect([0, 250]).toContain(await count(storage))
    expect([0, 2]).toContain(await count(storage, { text: 'changed' }))
    // The file must also still take writes, not merely be readable.
    expect(await storage.bulkWrite(makeRows([900]), 'test')).toEqual({ error: [] })
    await storage.close()
  }
})
