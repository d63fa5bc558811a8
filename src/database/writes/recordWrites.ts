import {
  type BulkWriteRow,
  clone,
  fillObjectDataBeforeInsert,
  getWrittenDocumentsFromBulkWriteResponse,
  type RxStorageWriteError,
} from 'rxdb'
import { getStorage } from '#/database/live/storedQueries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { OvertakenError } from '#/database/storage/storageInstance'
import { ulid } from '#/foundations/ulid'

// biome-ignore lint/suspicious/noExplicitAny: errors of any collection
export type WriteError = RxStorageWriteError<any>

export interface WriteOutcome {
  written: StoredDocument[]
  writeErrors: WriteError[]
}

export interface WriteTarget {
  rawCollection: RawCollection
  /** What the storage knows the write by. */
  context?: string
}

type Row = BulkWriteRow<Record<string, unknown>>

const CONFLICT = 409

const getPrimaryPath = (rawCollection: RawCollection) => rawCollection.schema.primaryPath as string

/**
 * Stores the rows in one transaction. A row that another write overtook is made again from what is
 * stored by then; without a way to do so it is an error.
 */
async function writeRows(
  target: WriteTarget,
  rows: Row[],
  remakeRow?: (current: StoredDocument) => Promise<Row | undefined> | Row | undefined,
): Promise<WriteOutcome> {
  if (rows.length === 0) {
    return { written: [], writeErrors: [] }
  }
  const { rawCollection, context = 'ombrel-write' } = target
  const response = await rawCollection.storageInstance.bulkWrite(rows, context)
  const written = getWrittenDocumentsFromBulkWriteResponse(
    getPrimaryPath(rawCollection),
    rows,
    response,
  )
  const overtaken: StoredDocument[] = []
  const writeErrors: WriteError[] = []
  for (const error of response.error) {
    if (remakeRow && error.status === CONFLICT) {
      overtaken.push(error.documentInDb)
    } else {
      writeErrors.push(error)
    }
  }
  if (!remakeRow || overtaken.length === 0) {
    return { written, writeErrors }
  }
  const remadeRows = await Promise.all(overtaken.map(remakeRow))
  const rest = await writeRows(
    target,
    remadeRows.filter((row) => row !== undefined),
    remakeRow,
  )
  return {
    written: [...written, ...rest.written],
    writeErrors: [...writeErrors, ...rest.writeErrors],
  }
}

/** The caller may go on changing its record; what is stored must not change with it. */
const makeNewDocument = (rawCollection: RawCollection, record: object) =>
  fillObjectDataBeforeInsert(rawCollection.schema, clone(record))

export const insertRecords = (
  target: WriteTarget,
  records: readonly object[],
): Promise<WriteOutcome> =>
  writeRows(
    target,
    records.map((record) => ({ document: makeNewDocument(target.rawCollection, record) })),
  )

const idOf = (rawCollection: RawCollection, record: object) =>
  (record as Record<string, string>)[getPrimaryPath(rawCollection)]!

const byId = (rawCollection: RawCollection, stored: readonly StoredDocument[]) =>
  new Map(stored.map((document) => [idOf(rawCollection, document), document]))

/** Puts a whole record in the place of what is stored under its id, if anything is. */
function makeReplacement(
  rawCollection: RawCollection,
  record: object,
  stored: Map<string, StoredDocument>,
): Row {
  const document = makeNewDocument(rawCollection, record)
  const previous = stored.get(idOf(rawCollection, record))
  return previous ? { previous, document: { ...document, _meta: previous._meta } } : { document }
}

/** Stores each record, whether or not one of its id is there already. */
export async function upsertRecords(
  target: WriteTarget,
  records: readonly object[],
): Promise<WriteOutcome> {
  const { rawCollection } = target
  const recordsById = new Map(records.map((record) => [idOf(rawCollection, record), record]))
  const ids = [...recordsById.keys()]
  const stored = await rawCollection.storageInstance.findDocumentsById(ids, true)
  const makeRow = (record: object, current: Map<string, StoredDocument>) =>
    makeReplacement(rawCollection, record, current)
  const storedById = byId(rawCollection, stored)
  return writeRows(
    target,
    [...recordsById.values()].map((record) => makeRow(record, storedById)),
    (current) =>
      makeRow(recordsById.get(idOf(rawCollection, current))!, byId(rawCollection, [current])),
  )
}

/** Changes stored records by a function of all of them together. */
export async function changeRecordsTogether(
  target: WriteTarget,
  stored: readonly StoredDocument[],
  change: (current: StoredDocument[]) => Promise<readonly object[]>,
): Promise<WriteOutcome> {
  const { rawCollection } = target
  const makeRows = async (current: StoredDocument[]) => {
    const currentById = byId(rawCollection, current)
    return (await change(current)).map((record) =>
      makeReplacement(rawCollection, record, currentById),
    )
  }
  return writeRows(target, await makeRows([...stored]), async (current) =>
    current._deleted ? undefined : (await makeRows([current]))[0],
  )
}

type Change = (current: StoredDocument) => unknown

async function makeChangedRow(
  rawCollection: RawCollection,
  previous: StoredDocument,
  change: Change,
): Promise<Row> {
  const document = clone(await change(clone(previous))) as StoredDocument
  const primaryPath = getPrimaryPath(rawCollection)
  return {
    previous,
    document: {
      ...document,
      [primaryPath]: previous[primaryPath],
      _deleted: document._deleted ?? false,
      _attachments: previous._attachments,
      _meta: previous._meta,
      _rev: previous._rev,
    },
  }
}

/** Changes stored records by a function of their state. When it fails, none of them changes. */
export async function changeRecords(
  target: WriteTarget,
  stored: readonly StoredDocument[],
  change: Change,
): Promise<WriteOutcome> {
  const { rawCollection } = target
  const makeRow = (previous: StoredDocument) => makeChangedRow(rawCollection, previous, change)
  const storedById = byId(rawCollection, stored)
  return writeRows(target, await Promise.all(stored.map(makeRow)), (current) => {
    const wasDeletedSince =
      current._deleted && !storedById.get(idOf(rawCollection, current))!._deleted
    return wasDeletedSince ? undefined : makeRow(current)
  })
}

/** Writes the rows that are made from what is stored: all of them or none. */
async function writeUndivided(
  { rawCollection, context = `ombrel-write-${ulid()}` }: WriteTarget,
  ids: readonly string[],
  makeRows: (stored: Map<string, StoredDocument>) => Promise<Row[]>,
): Promise<WriteOutcome> {
  const storage = getStorage(rawCollection)
  for (;;) {
    const stored = await storage.findDocumentsById([...new Set(ids)], true)
    const rows = await makeRows(byId(rawCollection, stored))
    storage.undividedWrites.set(context, rows.length)
    try {
      return await writeRows({ rawCollection, context }, rows)
    } catch (error) {
      if (!(error instanceof OvertakenError)) {
        throw error
      }
    } finally {
      storage.undividedWrites.delete(context)
    }
  }
}

const listLiving = (stored: Map<string, StoredDocument>, ids: readonly string[]) =>
  [...new Set(ids)].flatMap((id) => stored.get(id) ?? []).filter(({ _deleted }) => !_deleted)

const makeRemoval = (previous: StoredDocument): Row => ({
  previous,
  document: { ...previous, _deleted: true },
})

/** Stores a record, changes another one, if there is one, and removes what it replaces: all of it or nothing. */
export const upsertAndChange = (
  target: WriteTarget,
  record: object,
  otherId: string,
  change: Change,
  replacedIds: readonly string[] = [],
): Promise<WriteOutcome> => {
  const { rawCollection } = target
  const ids = [idOf(rawCollection, record), otherId, ...replacedIds]
  return writeUndivided(target, ids, async (stored) => [
    makeReplacement(rawCollection, record, stored),
    ...(await Promise.all(
      listLiving(stored, [otherId]).map((other) => makeChangedRow(rawCollection, other, change)),
    )),
    ...listLiving(stored, replacedIds).map(makeRemoval),
  ])
}

/** Changes records and marks others as deleted: all of it or nothing. */
export const changeAndRemove = (
  target: WriteTarget,
  changedIds: readonly string[],
  change: Change,
  removedIds: readonly string[],
): Promise<WriteOutcome> =>
  writeUndivided(target, [...changedIds, ...removedIds], async (stored) => [
    ...(await Promise.all(
      listLiving(stored, changedIds).map((it) => makeChangedRow(target.rawCollection, it, change)),
    )),
    ...listLiving(stored, removedIds).map(makeRemoval),
  ])

/** Marks records as deleted; ids without a record are passed over. */
export async function removeRecords(
  target: WriteTarget,
  ids: readonly string[],
): Promise<WriteOutcome> {
  const { storageInstance } = target.rawCollection
  const stored = await storageInstance.findDocumentsById([...new Set(ids)], false)
  return writeRows(target, stored.map(makeRemoval), (current) =>
    current._deleted ? undefined : makeRemoval(current),
  )
}
