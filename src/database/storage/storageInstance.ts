/*
 * Keeps one RxDB collection in a SQLite table whose rows hold a record as JSON text beside a few
 * columns copied out of it for filtering. A bulk write is cut into batches, compared with the
 * stored revisions, sorted by RxDB into inserts, updates and conflicts, and written; its changes
 * go out on the change stream through a callback handed to the connection. Queries are turned into
 * SQL where that is possible and otherwise tested record by record in memory. Writes and reads
 * share a change number, by which an answer can be placed before or after an announced change.
 * Methods wait for the tables, and many also for the indexes, before they use the connection.
 */
import {
  type BulkWriteRow,
  type CategorizeBulkWriteRowsOutput,
  categorizeBulkWriteRows,
  type EventBulk,
  type FilledMangoQuery,
  now,
  type PreparedQuery,
  type RxDocumentData,
  type RxJsonSchema,
  type RxStorageBulkWriteResponse,
  type RxStorageChangeEvent,
  type RxStorageInstance,
  type RxStorageInstanceCreationParams,
} from 'rxdb'
import { type Observable, Subject } from 'rxjs'
import { leaveOutMisfits } from '#/database/schemas/leaveOutMisfits'
import { bindList } from '#/database/storage/conditions'
import { type Connection, closeConnection, type RunStatement } from '#/database/storage/connection'
import {
  customPrepareSQLiteQuery,
  type PreparedSQLiteQuery,
} from '#/database/storage/preparedQuery'
import {
  createTableStatements,
  getAttachmentTableName,
  getIndexId,
  getTableName,
  quoteIdentifier,
} from '#/database/storage/tables'
import { serverClock } from '#/foundations/serverClock'
import { DiskImageMalformedError } from '#/platform/sqlite/errors'
import type { SqliteValue } from '#/platform/sqlite/types'

// biome-ignore lint/suspicious/noExplicitAny: one storage serves records of any collection
type AnyRecord = any
type Stored = RxDocumentData<AnyRecord>
type Query = FilledMangoQuery<AnyRecord>

/**
 * Where a change stands among all changes of its collection. An answer of the storage holds exactly
 * the changes up to its own `changeNumber`.
 */
export interface ChangeCheckpoint {
  id: string
  lwt: number
  changeNumber: number
}

type ChangeOfRecord = RxStorageChangeEvent<Stored>

/** Records of another collection that belong to a write: both are stored, or neither. */
export interface Companion {
  /**
   * Its statements run through the connection of the main write, so both collections must lie in
   * the same database and the table of this one must already stand.
   */
  storage: SQLiteStorageInstance
  records: Stored[]
  onStored?: () => void
}

/** Asked while the write is being stored. Whatever it asks of the storage would wait for the write. */
export type FindCompanion = (changes: ChangeOfRecord[]) => Promise<Companion | undefined>

/** Another write was faster with one of the records, and so none is stored. */
export class OvertakenError extends Error {}

/**
 * Lets a reader match an answer with the change stream. With an answer numbered 7, a bulk whose
 * checkpoint says 7 is already contained in it, and one that says 8 still has to be applied.
 */
export interface NumberedAnswer {
  changeNumber: number
}

type Changes = EventBulk<ChangeOfRecord, ChangeCheckpoint>
type SortedRows = CategorizeBulkWriteRowsOutput<AnyRecord>

/** SQLite takes at least 999 bound values a statement, and a row has 5. */
const ROWS_PER_INSERT = 199
/** Rows read at a time where every record has to be tested in memory. */
const ROWS_PER_SCAN = 50

/**
 * The last batch takes the remainder: 450 items by 199 give 199, 199 and 52. No items give no
 * batch. The size must be above zero, or the loop would not end.
 */
function splitIntoBatches<T>(items: readonly T[], size: number): T[][] {
  const batches: T[][] = []
  for (let start = 0; start < items.length; start += size) {
    batches.push(items.slice(start, start + size))
  }
  return batches
}

/** No statement may still be on its way when the transaction is rolled back. */
async function settleAll(statements: Promise<unknown>[]): Promise<void> {
  // Unlike `Promise.all`, this waits for the slower statements even after one has failed. Of
  // several failures the first in the order of the list is thrown, which need not be the first in
  // time.
  const results = await Promise.allSettled(statements)
  const failure = results.find((result) => result.status === 'rejected')
  if (failure) {
    throw failure.reason
  }
}

function parseRow({ data }: { data: string }): Stored {
  try {
    // A damaged page may also give nothing.
    return JSON.parse(data ?? '')
  } catch {
    // The message of the failure would hold people's texts.
    throw new DiskImageMalformedError('A record is malformed JSON')
  }
}

/**
 * `databasePromise` gives the connection once the tables stand and rejects when they could not be
 * made. `indexCreationPromise` settles after it and does not reject, so it must not be taken as
 * proof that the indexes exist.
 */
export interface StorageInternals {
  databasePromise: Promise<Connection>
  indexCreationPromise: Promise<void>
}

/** One collection as a table of JSON texts. */
export class SQLiteStorageInstance
  implements RxStorageInstance<AnyRecord, StorageInternals, object, ChangeCheckpoint>
{
  readonly databaseName: string
  readonly collectionName: string
  readonly schema: Readonly<RxJsonSchema<Stored>>
  readonly options: Readonly<object>
  readonly internals: StorageInternals
  readonly tableName: string

  private readonly table: string
  private readonly attachmentTable: string
  private readonly primaryPath: string
  private readonly changes$ = new Subject<Changes>()
  private readonly companions = new Map<string, FindCompanion>()
  /** By context, how many records a write stores: so many or none. */
  readonly undividedWrites = new Map<string, number>()
  /**
   * Starts at 0 with each instance and is not stored, so numbers can only be compared within the
   * life of one instance.
   */
  private changeNumber = 0
  private closed: Promise<void> | undefined

  constructor(
    {
      databaseName,
      collectionName,
      schema,
      options,
    }: RxStorageInstanceCreationParams<AnyRecord, object>,
    private readonly connection: Promise<Connection>,
  ) {
    this.databaseName = databaseName
    this.collectionName = collectionName
    this.schema = schema
    this.options = options
    this.tableName = getTableName(collectionName, schema.version)
    this.table = quoteIdentifier(this.tableName)
    this.attachmentTable = quoteIdentifier(getAttachmentTableName(this.tableName))
    // A composite key is described by an object, whose `key` names the field that holds the joined
    // value.
    this.primaryPath =
      typeof schema.primaryKey === 'string' ? schema.primaryKey : String(schema.primaryKey.key)

    const { tables, indexes } = createTableStatements(databaseName, collectionName, schema)
    // Gives a step for the promise chain that passes the connection on. If even one name is
    // missing, all the creations run, not just the missing one, so each statement has to put up
    // with what already stands. With two tables wanted and one found, both statements are sent.
    const make = (method: string, creations: typeof tables) => async (opened: Connection) => {
      const { sql, params } = bindList(creations.map(({ name }) => name))
      const query = `SELECT name FROM sqlite_schema WHERE name IN (${sql});`
      // But for the first start all of them stand, and each step of a transaction would hold up the list.
      const standing = await opened.read((run) => run({ query, params, method }))
      if (standing.length < creations.length) {
        await opened.transaction((run) =>
          Promise.all(creations.map(({ query }) => run({ query, method }))),
        )
      }
      return opened
    }
    // Indexes need their tables, hence the chain. When making the tables fails, the second promise
    // still resolves, but whoever awaits `databasePromise` gets the failure.
    const databasePromise = connection.then(make('create tables', tables))
    const indexCreationPromise = databasePromise.then(make('create indexes', indexes)).then(
      () => {},
      // The failure is reported where statements run; without indexes queries are slow, but right.
      () => {},
    )
    this.internals = { databasePromise, indexCreationPromise }
  }

  changeStream(): Observable<Changes> {
    return this.changes$.asObservable()
  }

  /** For all writes of that context, the one thing that the platform hands through as it is. */
  accompany(context: string, findCompanion: FindCompanion): () => void {
    // There is one function for a context: a later call with the same context replaces the earlier
    // one, and the function returned here removes whichever is registered at that moment.
    this.companions.set(context, findCompanion)
    return () => void this.companions.delete(context)
  }

  async bulkWrite(
    rows: BulkWriteRow<AnyRecord>[],
    context: string,
  ): Promise<RxStorageBulkWriteResponse<AnyRecord>> {
    this.assertIsOpen(`bulkWrite() already closed ${this.tableName} context: ${context}`)
    const connection = await this.internals.databasePromise
    // Looked up only after the wait for the tables, so a companion has to stay registered until
    // the write is finished, not just until it is called.
    const findCompanion = this.companions.get(context)
    const leastCount = this.undividedWrites.get(context) ?? 0
    // Counts the rows that have arrived against the number announced for this context. With 3
    // expected and 2 here, the write fails before anything is read or stored.
    if (rows.length < leastCount) {
      throw new Error(`A record of the write does not fit the schema of ${this.tableName}`)
    }
    const writeAll = async (run: RunStatement) => {
      const batches: SortedRows[] = []
      // Batches run one after another, so that the versions read for a later batch already include
      // what the earlier ones wrote.
      for (const batch of splitIntoBatches(rows, ROWS_PER_INSERT)) {
        const stored = await this.readStoredVersions(run, batch)
        batches.push(await this.writeBatch(run, batch, stored, context))
      }
      // An undivided write turns any conflict into a failure, and throwing inside the transaction
      // undoes the batches already written. Without an expected number, conflicts are only
      // returned and the other rows stay stored.
      if (leastCount > 0 && batches.some(({ errors }) => errors.length > 0)) {
        throw new OvertakenError()
      }
      const changes = batches.flatMap(({ eventBulk }) => eventBulk.events)
      // Awaited before the transaction ends, as the companion's records have to go in with the
      // same `run`. A write that changed nothing does not ask for one.
      const companion = changes.length > 0 ? await findCompanion?.(changes) : undefined
      return { batches, announceCompanion: await companion?.storage.insertInto(run, companion) }
    }
    // Kept apart from the writing, so that subscribers do not hear of records from inside a
    // transaction that may still fail. The batches come first, then the companion, whose own
    // storage numbers and announces it.
    const announceAll = ({ batches, announceCompanion }: Awaited<ReturnType<typeof writeAll>>) => {
      for (const batch of batches) {
        this.announce(batch)
      }
      announceCompanion?.()
    }
    // One record is one statement, which needs no transaction around it.
    const isSingleStatement = rows.length === 1 && !this.schema.attachments && !findCompanion
    // Attachments and companions add statements that must stand or fall with the record, so even a
    // single row then takes the transaction.
    const { batches } = isSingleStatement
      ? await connection.write(writeAll, announceAll)
      : await connection.transaction(writeAll, announceAll)
    return { error: batches.flatMap(({ errors }) => errors) }
  }

  /** Part of somebody else's transaction, who calls what this answers once that is done. */
  private async insertInto(
    run: RunStatement,
    { records, onStored }: Companion,
  ): Promise<() => void> {
    // All records go into one INSERT, without the splitting that `bulkWrite` does, so their number
    // must stay within what one statement can bind.
    const written = await this.writeBatch(
      run,
      records.map((document) => ({ document })),
      // They are new. One that is not fails the transaction.
      new Map(),
      'companion',
    )
    return () => {
      this.announce(written)
      onStored?.()
    }
  }

  private async writeBatch(
    run: RunStatement,
    rows: BulkWriteRow<AnyRecord>[],
    stored: Map<string, Stored>,
    context: string,
  ): Promise<SortedRows> {
    // RxDB compares each row with the version in `stored`. An id missing from the map counts as an
    // insert, a row whose `previous` does not match the stored revision becomes a conflict in
    // `errors`, and for such a conflict no statement is made below. The map must therefore hold
    // every row that exists in the table.
    const sorted = categorizeBulkWriteRows<AnyRecord>(
      this,
      this.primaryPath as never,
      stored,
      rows,
      context,
    )
    const { bulkInsertDocs, bulkUpdateDocs } = sorted
    const statements: Promise<unknown>[] = []
    if (bulkInsertDocs.length > 0) {
      const values = bulkInsertDocs.map(() => '(?, ?, ?, ?, ?)').join(', ')
      statements.push(
        run({
          query: `INSERT INTO ${this.table} (id, revision, deleted, lastWriteTime, data) VALUES ${values};`,
          params: bulkInsertDocs.flatMap(({ document }) => [
            document[this.primaryPath],
            ...this.toColumns(document),
          ]),
          method: 'bulkWrite',
        }),
      )
    }
    for (const { document } of bulkUpdateDocs) {
      statements.push(
        run({
          query: `UPDATE ${this.table} SET revision = ?, deleted = ?, lastWriteTime = ?, data = ? WHERE id = ?;`,
          params: [...this.toColumns(document), document[this.primaryPath]],
          method: 'getSQLiteUpdateSQL',
        }),
      )
    }
    // Started along with the record statements and awaited together with them, so a failing
    // attachment fails the whole batch.
    statements.push(...this.writeAttachments(run, sorted))
    await settleAll(statements)
    return sorted
  }

  private toColumns(document: Stored): SqliteValue[] {
    // The order is shared by the INSERT, which puts the id in front, and the UPDATE, which puts it
    // last; a new column has to be added in both. The first three values repeat what is in the
    // JSON so that SQL can filter without parsing it, and must be written together with it.
    return [document._rev, document._deleted ? 1 : 0, document._meta.lwt, JSON.stringify(document)]
  }

  /** What the writer knew to be stored is only read again when it has changed since. */
  private async readStoredVersions(
    run: RunStatement,
    rows: BulkWriteRow<AnyRecord>[],
  ): Promise<Map<string, Stored>> {
    const { sql, params } = bindList(rows.map(({ document }) => document[this.primaryPath]))
    // Only ids and revisions are read at first, which spares parsing the JSON of records the
    // writer already knows.
    const revisions = new Map(
      (
        await run<{ id: string; revision: string }>({
          query: `SELECT id, revision FROM ${this.table} WHERE id IN (${sql});`,
          params,
          method: 'bulkWrite',
        })
      ).map(({ id, revision }) => [id, revision]),
    )
    const versions = new Map<string, Stored>()
    const unknownIds: string[] = []
    for (const { document, previous } of rows) {
      const id = document[this.primaryPath]
      // Three cases. If the table has the revision of `previous`, that object serves as the stored
      // version. If it has another, or the writer gave none, the record is read below. If it has
      // no such id, the map gets no entry and the row will be inserted.
      if (previous && previous._rev === revisions.get(id)) {
        versions.set(id, previous)
      } else if (revisions.has(id)) {
        unknownIds.push(id)
      }
    }
    // Deleted records are included, because their rows still hold the id and an insert would
    // collide with them.
    for (const stored of await this.readByIds(run, unknownIds, true)) {
      versions.set(stored[this.primaryPath], stored)
    }
    return versions
  }

  private async readByIds(
    run: RunStatement,
    ids: readonly string[],
    withDeleted: boolean,
  ): Promise<Stored[]> {
    if (ids.length === 0) {
      return []
    }
    const { sql, params } = bindList(ids)
    const rows = await run<{ data: string }>({
      query: `SELECT data FROM ${this.table} WHERE id IN (${sql})${withDeleted ? '' : ' AND deleted = 0'};`,
      params,
      method: 'getSQLiteFindByIdSQL',
    })
    return this.parseRows(rows)
  }

  private parseRows(rows: { data: string }[]): Stored[] {
    const records = rows.map(parseRow)
    // The result of the call is dropped, so whatever it does has to happen on the record itself.
    // Filters in memory run after this and see the record as it is then.
    if (this.collectionName === 'documents') {
      records.forEach(leaveOutMisfits)
    }
    return records
  }

  private announce({ eventBulk, newestRow }: SortedRows): void {
    // A batch without events, such as one made up of conflicts, takes no number.
    if (eventBulk.events.length === 0 || !newestRow) {
      return
    }
    // Raised before the bulk is emitted, so a subscriber that looks at once finds the new number.
    // Each batch takes its own: 450 inserted rows in three batches raise it by 3.
    this.changeNumber++
    const { document } = newestRow
    eventBulk.checkpoint = {
      id: document[this.primaryPath],
      lwt: document._meta.lwt,
      changeNumber: this.changeNumber,
    }
    this.changes$.next(eventBulk)
  }

  async query({
    query,
  }: Pick<PreparedQuery<AnyRecord>, 'query'>): Promise<{ documents: Stored[] } & NumberedAnswer> {
    const connection = await this.openWithIndexes()
    // The records and the number are taken within one read. They only fit together as long as the
    // connection announces no write while a read is running.
    return connection.read(async (run) => ({
      documents: await this.runQuery(run, query),
      changeNumber: this.changeNumber,
    }))
  }

  /** Without the records themselves: a whole list can be long. */
  async findIds({ query }: Pick<PreparedQuery<AnyRecord>, 'query'>): Promise<string[]> {
    const connection = await this.openWithIndexes()
    return connection.read(async (run) => {
      const prepared = customPrepareSQLiteQuery(this.schema, query)
      // Where SQL cannot express the whole selector, the records have to be loaded and tested
      // after all, and only their ids are handed on.
      return prepared.nonImplementedOperator
        ? (await this.runQuery(run, query)).map((record) => record[this.primaryPath])
        : (await this.select<{ id: string }>(run, 'id', query, prepared)).map(({ id }) => id)
    })
  }

  private select<Row>(
    run: RunStatement,
    column: 'data' | 'id',
    query: Query,
    { where, whereParams, orderBy, orderParams, limit, skip }: PreparedSQLiteQuery,
  ): Promise<Row[]> {
    const source = `SELECT ${column} FROM ${this.table} ${this.getIndexHint(query)}`
    // SQLite accepts OFFSET only after LIMIT, and -1 means no limit, so a skip without a limit
    // still works. The parameters must follow the order of the placeholders: the condition first,
    // then the sorting.
    return run<Row>({
      query: `${source} ${where} ${orderBy} LIMIT ${limit ?? -1}${skip ? ` OFFSET ${skip}` : ''};`,
      params: [...whereParams, ...orderParams],
      method: 'query - normal',
    })
  }

  private async runQuery(run: RunStatement, query: Query): Promise<Stored[]> {
    const prepared = customPrepareSQLiteQuery(this.schema, query)
    if (!prepared.nonImplementedOperator) {
      return this.parseRows(await this.select(run, 'data', query, prepared))
    }
    const { orderBy, orderParams, limit, skip } = prepared
    const source = `SELECT data FROM ${this.table} ${this.getIndexHint(query)}`
    // Matches are collected from the very first one, the skipped ones included. With skip 10 and
    // limit 20 the scan goes on until it has 30 matches and then returns those from 10 up to 30.
    // Without a limit it runs to the end of the table.
    const end = limit === undefined ? Number.POSITIVE_INFINITY : skip + limit
    const matches: Stored[] = []
    // The condition is left out of the SQL, so the offset counts rows of the table and not
    // matches. The order has to be the same for each page, or records could be met twice or
    // missed.
    for (let offset = 0; matches.length < end; offset += ROWS_PER_SCAN) {
      const rows = this.parseRows(
        await run({
          query: `${source} ${orderBy} LIMIT ${ROWS_PER_SCAN} OFFSET ${offset};`,
          params: orderParams,
          method: 'query - bulk iteration',
        }),
      )
      matches.push(...rows.filter(prepared.matches))
      // A page that is not full was the last one. The test uses the rows read, not the matches, as
      // a full page may well contain none.
      if (rows.length < ROWS_PER_SCAN) {
        break
      }
    }
    // A whole page of matches is added at a time, so there can be more than needed; the slice cuts
    // the surplus and the skipped ones.
    return matches.slice(skip, end)
  }

  private getIndexHint({ index }: Query): string {
    // SQLite refuses a statement whose INDEXED BY names an index it does not have, so the name
    // built here must be the one used when the index is created. Queries without an index leave
    // the choice to SQLite.
    return index
      ? `INDEXED BY ${quoteIdentifier(getIndexId(this.databaseName, this.collectionName, this.schema.version, index))}`
      : ''
  }

  async count({
    query,
  }: Pick<PreparedQuery<AnyRecord>, 'query'>): Promise<
    { count: number; mode: 'fast' | 'slow' } & NumberedAnswer
  > {
    const connection = await this.openWithIndexes()
    return connection.read(async (run) => {
      const { changeNumber } = this
      const { where, whereParams, limit, skip, nonImplementedOperator } = customPrepareSQLiteQuery(
        this.schema,
        query,
      )
      if (nonImplementedOperator) {
        // `runQuery` has already applied skip and limit, so the length is the final count.
        return { count: (await this.runQuery(run, query)).length, mode: 'slow', changeNumber }
      }
      const [row] = await run<{ count: number }>({
        query: `SELECT COUNT(1) AS count FROM ${this.table} ${this.getIndexHint(query)} ${where};`,
        params: whereParams,
        method: 'count',
      })
      // COUNT knows nothing of skip and limit, so they are applied to its result. 120 rows with
      // skip 100 and limit 50 give 20; 30 rows with skip 100 would give -70 and are raised to 0.
      const count = Math.max(0, row!.count - skip)
      return { count: Math.min(count, limit ?? count), mode: 'fast', changeNumber }
    })
  }

  async findDocumentsById(ids: readonly string[], withDeleted: boolean): Promise<Stored[]> {
    return (await this.findNumberedDocumentsById(ids, withDeleted)).documents
  }

  async findNumberedDocumentsById(
    ids: readonly string[],
    withDeleted: boolean,
  ): Promise<{ documents: Stored[] } & NumberedAnswer> {
    this.assertIsOpen(`findDocumentsById() already closed ${this.tableName}`)
    const connection = await this.internals.databasePromise
    return connection.read(async (run) => ({
      documents: await this.readByIds(run, ids, withDeleted),
      changeNumber: this.changeNumber,
    }))
  }

  /** Resolves once all writes that were asked for until now are stored and announced. */
  async whenWritten(): Promise<void> {
    const connection = await this.internals.databasePromise
    // An empty read, made only for its turn: it relies on the connection letting it start after
    // the writes asked for earlier.
    await connection.read(async () => {})
  }

  /** What hangs on a record that is kept is kept too, so that both can come back together. */
  async cleanup(minimumDeletedTime: number): Promise<boolean> {
    const connection = await this.openWithIndexes()
    // A clock that runs ahead for a moment must not take what was deleted today.
    const oldest = Math.min(now(), serverClock.now() ?? now()) - minimumDeletedTime
    // Builds a condition that holds when the parent is deleted too, but recently enough to be
    // kept. A record without a parent, or with one that is not deleted, finds no match and is
    // judged by its own time alone.
    const findKeptParent = (child: string, parent: string, orItsOwn = '') =>
      `EXISTS (SELECT 1 FROM ${this.table} AS ${parent}
        WHERE ${parent}.id = JSON_EXTRACT(${child}.data, '$.parent') AND ${parent}.deleted = 1
          AND (${parent}.lastWriteTime >= ? ${orItsOwn}))`
    // Looks two levels up, to the parent `a` and its parent `b`. With the limit at 300, a record
    // deleted at 100 stays if its parent was deleted at 500, or if the parent is as old but the
    // grandparent was deleted at 500.
    const isKeptWithParent = findKeptParent('record', 'a', `OR ${findKeptParent('a', 'b')}`)
    // The same time is bound three times: for the record, for its parent and for its grandparent.
    // Another level in the condition would need another value here.
    await connection.write(async (run) => {
      await run({
        query: `DELETE FROM ${this.table} AS record
          WHERE deleted = 1 AND lastWriteTime < ? AND NOT ${isKeptWithParent};`,
        params: [oldest, oldest, oldest],
        method: 'cleanup',
      })
      await run({ query: 'PRAGMA optimize;', method: 'cleanup optimize' })
    })
    // Tells RxDB that nothing is left to clean up, so it need not call again for a further round.
    return true
  }

  /** Frees the space of these deleted records at once. */
  async purge(ids: readonly string[]): Promise<void> {
    const connection = await this.openWithIndexes()
    const { sql, params } = bindList(ids)
    // Ids of living records are passed over, since the condition also asks for `deleted = 1`.
    // Nothing is announced and the change number stays as it is.
    await connection.write((run) =>
      run({
        query: `DELETE FROM ${this.table} WHERE deleted = 1 AND id IN (${sql});`,
        params,
        method: 'purge',
      }),
    )
  }

  async updateStatistics(): Promise<void> {
    const connection = await this.openWithIndexes()
    // ANALYZE gathers the figures by which SQLite's planner chooses among indexes.
    await connection.write((run) =>
      run({ query: `ANALYZE ${this.table};`, method: 'updateStatistics' }),
    )
  }

  async getAttachmentData(documentId: string, attachmentId: string): Promise<Blob> {
    const connection = await this.internals.databasePromise
    const [row] = await connection.read((run) =>
      run<{ data: Uint8Array<ArrayBuffer>; type: string }>({
        query: `SELECT data, type FROM ${this.attachmentTable} WHERE docIdWithAttachmentId = ?;`,
        params: [attachmentRowKey(documentId, attachmentId)],
        method: 'getAttachmentData',
      }),
    )
    if (!row) {
      throw new Error(`${this.tableName} has no such attachment`)
    }
    return new Blob([row.data], { type: row.type })
  }

  private writeAttachments(
    run: RunStatement,
    { attachmentsAdd, attachmentsUpdate, attachmentsRemove }: SortedRows,
  ): Promise<unknown>[] {
    // The bytes of the Blob have to be read first, so this statement is sent later than those for
    // the records. Its promise covers both steps and must reach `settleAll`, or the transaction
    // could end before the attachment is written.
    const put = async ({
      documentId,
      attachmentId,
      attachmentData,
      digest,
    }: (typeof attachmentsAdd)[number]) =>
      run({
        query: `INSERT OR REPLACE INTO ${this.attachmentTable} (docIdWithAttachmentId, digest, length, type, data) VALUES (?, ?, ?, ?, ?);`,
        params: [
          attachmentRowKey(documentId, attachmentId),
          digest,
          attachmentData.data.size,
          attachmentData.type,
          new Uint8Array(await attachmentData.data.arrayBuffer()),
        ],
        method: 'bulkWrite attachments',
      })
    const remove = ({ documentId, attachmentId }: (typeof attachmentsRemove)[number]) =>
      run({
        query: `DELETE FROM ${this.attachmentTable} WHERE docIdWithAttachmentId = ?;`,
        params: [attachmentRowKey(documentId, attachmentId)],
        method: 'bulkWrite attachmentsRemove',
      })
    // New and changed attachments take the same path, as INSERT OR REPLACE serves both.
    return [...[...attachmentsAdd, ...attachmentsUpdate].map(put), ...attachmentsRemove.map(remove)]
  }

  async remove(): Promise<void> {
    this.assertIsOpen('closed already')
    const connection = await this.openWithIndexes()
    // One transaction, so that the records and their attachments disappear together or not at all.
    await connection.transaction(async (run) => {
      await run({ query: `DROP TABLE IF EXISTS ${this.table};`, method: 'remove' })
      await run({ query: `DROP TABLE IF EXISTS ${this.attachmentTable};`, method: 'remove' })
    })
    return this.close()
  }

  /** What was asked for before is still done. */
  close(): Promise<void> {
    // The function runs up to its first wait before `closed` is assigned, so the check in
    // `openWithIndexes` still passes here, while calls made afterwards are refused. Closing again
    // returns the same promise and does not close the connection twice.
    this.closed ??= (async () => {
      // Waits as the reads do, and so comes after them. One that never opened is closed all the same.
      await this.openWithIndexes().catch(() => {})
      this.changes$.complete()
      await closeConnection(this.databaseName, this.connection)
    })()
    return this.closed
  }

  private async openWithIndexes(): Promise<Connection> {
    this.assertIsOpen(`already closed ${this.tableName}`)
    // Queries name their index in the SQL and so wait for the indexes as well. Lookups by id and
    // bulk writes use `databasePromise` alone and can start earlier.
    const [connection] = await Promise.all([
      this.internals.databasePromise,
      this.internals.indexCreationPromise,
    ])
    return connection
  }

  private assertIsOpen(message: string): void {
    if (this.closed) {
      throw new Error(`SQLite.${message}`)
    }
  }
}

/**
 * Writing, reading and removing an attachment all go through this key: `a` and `b` give `a||b`.
 * With another format, rows already stored would no longer be found.
 */
const attachmentRowKey = (documentId: string, attachmentId: string) =>
  `${documentId}||${attachmentId}`
