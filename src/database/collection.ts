/*
 * Builds the object through which one collection is read and written. Reads run a stored query and
 * turn what it finds into plain records. Changes to records go through `write`, which lets
 * `performDatabaseUpdatesWithSideEffects` supply a write target and the mark of the local update;
 * the functions of `recordWrites` then store the records, and the refused ones are logged. All
 * operations share the raw collection through their closure, and each is wrapped once more so that
 * a failure is logged, reported and thrown again.
 */
import type { Observable } from 'rxjs'
import { databaseLogger } from '#/database/databaseLogger'
import {
  convertStoredDocumentsToJson,
  convertStoredDocumentToJson,
  getPrimaryKeyFromDatabaseEntry,
  sortDatabaseItemsByIdList,
} from '#/database/live/queries'
import {
  countStoredDocuments,
  findStoredDocuments,
  findStoredDocumentsByIds,
  findStoredIds,
  getStorage,
} from '#/database/live/storedQueries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { type HandleStateUpdateSideEffects, onFailedOperation } from '#/database/upperRoomCalls'
import {
  changeAndRemove,
  changeRecords,
  changeRecordsTogether,
  insertRecords,
  removeRecords,
  upsertAndChange,
  upsertRecords,
  type WriteError,
  type WriteOutcome,
  type WriteTarget,
} from '#/database/writes/recordWrites'
import {
  type DatabaseUpdateOptions,
  type DatabaseUpdateResult,
  handleWhenFindAndUpdateFunctionFoundNothing,
  type LastLocalUpdate,
  performDatabaseUpdatesWithSideEffects,
} from '#/database/writes/writeSideEffects'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import type { MangoQuery } from '#/foundations/stateTypes'

export type { WriteError } from '#/database/writes/recordWrites'
export type {
  DatabaseUpdateOptions,
  DatabaseUpdateResult,
} from '#/database/writes/writeSideEffects'

/** Answers the whole new record; called again when another write was faster. */
export type MutationFunction<Item> = (item: Item) => Item | Promise<Item>

/**
 * Reads and writes of one collection. Operations need no `this`: each can be handed on by itself.
 * Reads answer plain records, writes record what they changed as one user event.
 */
export interface DatabaseCollection<Item extends object, Options = DatabaseUpdateOptions> {
  /** Every change of the collection. */
  readonly $: Observable<unknown>

  /** Sort, limit and skip don't count. */
  count(query: MangoQuery): Promise<number>
  countAll(): Promise<number>
  find<T extends Item = Item>(query: MangoQuery): Promise<T[]>
  findAll<T extends Item = Item>(): Promise<T[]>
  findAllIds(): Promise<string[]>
  findIds(query: MangoQuery): Promise<string[]>
  findOne<T extends Item = Item>(idOrQuery: string | MangoQuery): Promise<T | null>
  /** In the order of the ids; those without a record are missing. */
  findByIds<T extends Item = Item>(ids: readonly string[]): Promise<T[]>
  findDeletedIds(): Promise<string[]>
  /** Frees the space of these deleted records, by default of all. */
  clearDeleted(ids?: readonly string[]): Promise<void>

  /**
   * Rejects if the item is refused, for instance because it breaks its schema.
   */
  insert<T extends Item>(item: T, options: Options): Promise<DatabaseUpdateResult<T>>
  upsert<T extends Item>(item: T, options: Options): Promise<DatabaseUpdateResult<T>>
  /**
   * Stores in the same way as `upsert`; only the name in messages differs.
   */
  incrementalUpsert<T extends Item>(item: T, options: Options): Promise<DatabaseUpdateResult<T>>
  /** Stores the item, changes another one with it and deletes those that it replaces, in one transaction. */
  upsertAndModify<T extends Item>(
    item: T,
    otherId: string,
    mutationFunction: MutationFunction<Item>,
    options: Options,
    replacedIds?: readonly string[],
  ): Promise<DatabaseUpdateResult<T>>
  /**
   * Rejects by default when any item is refused, though the others stay stored. With
   * `shouldErrorIfSomeNotInserted: false` the refused ones are answered as `writeErrors`.
   */
  bulkInsert(
    items: readonly Item[],
    options: Options,
  ): Promise<DatabaseUpdateResult<{ writeErrors: WriteError[] }>>
  /**
   * Refused items are logged, but the answer doesn't name them.
   */
  bulkUpsert(items: readonly Item[], options: Options): Promise<DatabaseUpdateResult<undefined>>

  /**
   * Answers the records as written. Finding nothing gives an empty list, unless the options hold
   * an error message for that case.
   */
  findAndIncrementalModify(
    query: MangoQuery,
    mutationFunction: MutationFunction<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<Item[]>>
  /**
   * The patch is merged at the top level only: a nested object in it replaces the whole stored
   * one.
   */
  findAndIncrementalPatch(
    query: MangoQuery,
    patch: Partial<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<Item[]>>
  findByIdsAndIncrementalModify(
    ids: readonly string[],
    mutationFunction: MutationFunction<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<Item[]>>
  findByIdsAndIncrementalPatch(
    ids: readonly string[],
    patch: Partial<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<Item[]>>
  /**
   * Answers null when nothing was found, and also when the changed record was refused.
   */
  findOneAndIncrementalModify(
    idOrQuery: string | MangoQuery,
    mutationFunction: MutationFunction<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<Item | null>>
  findOneAndIncrementalPatch(
    idOrQuery: string | MangoQuery,
    patch: Partial<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<Item | null>>
  /** The function gets all records found and answers those to store. */
  findByIdsAndBulkUpsert(
    ids: readonly string[],
    mutationFunction: (items: Item[]) => Item[] | Promise<Item[]>,
    options: Options,
  ): Promise<DatabaseUpdateResult<undefined>>

  /**
   * A query that matches nothing leads to a warning and to no user event.
   */
  delete(query: MangoQuery, options: Options): Promise<DatabaseUpdateResult<undefined>>
  /**
   * An empty list of ids is answered at once, without a write.
   */
  deleteByIds(
    ids: readonly string[],
    options: Options,
  ): Promise<DatabaseUpdateResult<{ writeErrors: WriteError[] }>>
  /** Deletes items and changes others with them, in one transaction. */
  deleteAndModify(
    ids: readonly string[],
    otherIds: readonly string[],
    mutationFunction: MutationFunction<Item>,
    options: Options,
  ): Promise<DatabaseUpdateResult<undefined>>
  deleteAll(options: Options): Promise<DatabaseUpdateResult<undefined>>
}

/** The status of a record that breaks its schema. */
const INVALID = 422

/** Write errors hold whole records; the log gets what went wrong. */
const describeWriteErrors = (writeErrors: WriteError[]) =>
  writeErrors.map((error) => ({
    id: error.documentId,
    status: error.status,
    ...(error.status === INVALID ? { validationErrors: error.validationErrors } : {}),
  }))

/** Records that break their schema come from faulty code or from old data of the server. */
function logWriteErrors(outcome: WriteOutcome): WriteOutcome {
  if (outcome.writeErrors.length > 0) {
    databaseLogger.error('Validation failed!', {
      writeErrors: describeWriteErrors(outcome.writeErrors),
    })
  }
  // Handed through unchanged, so that a call that stores records can be wrapped in place.
  return outcome
}

/**
 * The types rule out a missing query, but a cast can still let one through. `count` and `findIds`
 * call this themselves, because they don't go through `findStored`.
 */
function assertIsGiven(query: unknown): void {
  if (!query) {
    throw new Error('No parameters given')
  }
}

/**
 * `Options` shapes only what callers may pass; inside, the options are read as partial
 * `DatabaseUpdateOptions` whatever that type is.
 */
export function getDatabaseCollection<Item extends object, Options = DatabaseUpdateOptions>(
  rawCollection: RawCollection,
  handleStateUpdateSideEffects: HandleStateUpdateSideEffects,
): DatabaseCollection<Item, Options> {
  const toItem = (stored: StoredDocument) =>
    convertStoredDocumentToJson<Item>(rawCollection, stored)
  const toItems = (stored: StoredDocument[]) =>
    convertStoredDocumentsToJson<Item>(rawCollection, stored)
  const toId = (record: object) => getPrimaryKeyFromDatabaseEntry(record, rawCollection)
  // Throws directly when the query is missing. It is called inside async functions, so their
  // callers get a rejected promise.
  const findStored = (query: MangoQuery) => {
    assertIsGiven(query)
    return findStoredDocuments(rawCollection, query)
  }
  const findStoredByIds = (ids: readonly string[]) => findStoredDocumentsByIds(rawCollection, ids)
  // Answers a list of at most one record in both cases, so that `update` can take it like any
  // other search. The limit stands after the spread and thereby overrides one in the query.
  const findOneStored = async (idOrQuery: string | MangoQuery) =>
    typeof idOrQuery === 'string'
      ? findStoredByIds([idOrQuery])
      : findStored({ ...idOrQuery, limit: 1 })

  const findDeletedIds = () => findStoredIds(rawCollection, { selector: { _deleted: true } })

  // The one way to a write target. `run` does the storing; where no `lastLocalUpdate` is passed to
  // it, `stamp` leaves the records as they are.
  const write = <T>(
    options: unknown,
    run: (target: WriteTarget, lastLocalUpdate?: LastLocalUpdate) => Promise<T>,
  ) =>
    performDatabaseUpdatesWithSideEffects(
      {
        options: options as Partial<DatabaseUpdateOptions>,
        rawCollection,
        handleStateUpdateSideEffects,
      },
      run,
    )

  /** The rest of `localOnly` is computed anew with every write. */
  const stamp = <T extends object>(record: T, lastLocalUpdate?: LastLocalUpdate): T =>
    lastLocalUpdate ? { ...record, localOnly: { lastLocalUpdate } } : record

  // Counts on the item's own record standing first in `written`, which matters for
  // `upsertAndModify`, where the other record is listed too. A refused insert with status 422 ends
  // as "No document was returned from .insert (status 422)".
  const toFirstItem = (operation: string, { written, writeErrors }: WriteOutcome) => {
    if (!written[0]) {
      const reason = writeErrors[0] ? ` (status ${writeErrors[0].status})` : ''
      throw new Error(`No document was returned from .${operation}${reason}`)
    }
    return toItem(written[0])
  }

  // Makes an operation for one item out of a function that stores many: the item goes in as a list
  // of one, and the first record written comes out.
  const writeOne =
    (operation: string, store: typeof insertRecords) => (item: Item, options: unknown) =>
      write(options, async (target, lastLocalUpdate) => {
        const outcome = logWriteErrors(await store(target, [stamp(item, lastLocalUpdate)]))
        return toFirstItem(operation, outcome)
      })

  // Shared by the operations that find records and change each by itself. The search is passed as
  // a function, so that it runs within the write and not before it.
  const update = (
    methodName: string,
    findTargets: () => Promise<StoredDocument[]>,
    change: (current: Item) => unknown,
    options: Partial<DatabaseUpdateOptions>,
    extraLogInfo: Record<string, unknown>,
  ) =>
    write(options, async (target, lastLocalUpdate) => {
      const targets = await findTargets()
      if (targets.length === 0) {
        // Throws if the options hold an error message for this case; otherwise the write goes on
        // to answer an empty list.
        handleWhenFindAndUpdateFunctionFoundNothing({
          ...options,
          methodName,
          extraLogInfo: { ...extraLogInfo, eventName: options.eventName },
        })
        return []
      }
      // `change` works on `current` rather than on the targets found above, because it is called
      // again with the newer record when another write was faster. The stamp is put on inside the
      // callback, so each attempt carries it.
      const { written } = logWriteErrors(
        await changeRecords(target, targets, async (current) =>
          stamp((await change(current)) as Item, lastLocalUpdate),
        ),
      )
      // Refused records are missing from `written`, so the answer can be shorter than the list of
      // targets.
      return toItems(written)
    })

  // With `{ tags: { b } }` as the patch, a record with `{ tags: { a } }` ends with `b` alone. To
  // add to a nested object, pass the whole new object or use a mutation function.
  const patchWith = (patch: Partial<Item>) => (current: Item) => ({ ...current, ...patch })

  // Swaps the list for its first entry and keeps the rest of the result, such as the user event.
  const first = async <T>(
    result: Promise<DatabaseUpdateResult<T[]>>,
  ): Promise<DatabaseUpdateResult<T | null>> => {
    const { queryResult, ...rest } = await result
    return { ...rest, queryResult: queryResult[0] ?? null }
  }

  // None of these may use `this`: `logFailures` calls them detached from the object.
  const operations = {
    // Async although it awaits nothing, so that a missing query becomes a rejection and not a
    // direct throw.
    async count(query: MangoQuery) {
      assertIsGiven(query)
      return countStoredDocuments(rawCollection, query)
    },
    countAll: () => countStoredDocuments(rawCollection, { selector: {} }),
    find: async (query: MangoQuery) => toItems(await findStored(query)),
    findAll: async () => toItems(await findStored({ selector: {} })),
    findAllIds: () => findStoredIds(rawCollection, { selector: {} }),
    async findIds(query: MangoQuery) {
      assertIsGiven(query)
      return findStoredIds(rawCollection, query)
    },
    async findOne(idOrQuery: string | MangoQuery) {
      const [stored] = await findOneStored(idOrQuery)
      return stored ? toItem(stored) : null
    },
    // The search by ids isn't relied on for the order; the list is sorted by the ids afterwards.
    findByIds: async (ids: readonly string[]) =>
      sortDatabaseItemsByIdList({
        ids,
        items: toItems(await findStoredByIds(ids)),
        rawCollection,
      }),
    findDeletedIds,
    // Only a missing list stands for all deleted records. An empty one is passed on as it is.
    clearDeleted: async (ids?: readonly string[]) =>
      getStorage(rawCollection).purge(ids ?? (await findDeletedIds())),

    insert: writeOne('insert', insertRecords),
    upsert: writeOne('upsert', upsertRecords),
    incrementalUpsert: writeOne('incrementalUpsert', upsertRecords),
    upsertAndModify: (
      item: Item,
      otherId: string,
      mutationFunction: MutationFunction<Item>,
      options: Partial<DatabaseUpdateOptions>,
      replacedIds?: readonly string[],
    ) =>
      write(options, async (target, lastLocalUpdate) => {
        // Both records are stamped, the other one inside the callback, as it may be computed more
        // than once.
        const outcome = logWriteErrors(
          await upsertAndChange(
            target,
            stamp(item, lastLocalUpdate),
            otherId,
            async (other) =>
              stamp((await mutationFunction(other as Item)) as Item, lastLocalUpdate),
            replacedIds,
          ),
        )
        // Comes before the check for the other record, so that a refused item is reported as such
        // even if the other one is missing too.
        const stored = toFirstItem('upsertAndModify', outcome)
        // The other record wasn't written, so it is treated as not found. The options decide
        // whether that is logged or thrown.
        if (!outcome.written.some((it) => toId(it) === otherId)) {
          handleWhenFindAndUpdateFunctionFoundNothing({
            ...options,
            methodName: 'upsertAndModify',
            extraLogInfo: { otherId, eventName: options.eventName },
          })
        }
        return stored
      }),
    bulkInsert: (items: readonly Item[], options: Partial<DatabaseUpdateOptions>) =>
      write(options, async (target, lastLocalUpdate) => {
        const { writeErrors } = logWriteErrors(
          await insertRecords(
            target,
            items.map((item) => stamp(item, lastLocalUpdate)),
          ),
        )
        // Leaving the option out counts as wanting the error; only an explicit false turns it off.
        // Even then a broken schema fails in development and tests, while elsewhere it is answered
        // in `writeErrors` like an id that is taken.
        const isFailure =
          options.shouldErrorIfSomeNotInserted !== false ||
          (isDevOrTest && writeErrors.some(({ status }) => status === INVALID))
        if (writeErrors.length > 0 && isFailure) {
          // Doesn't take back the items that were stored: with 'a' taken and 'b' new, 'b' stays
          // and its patch is still recorded.
          throw new Error('bulkInsert: some documents not inserted')
        }
        return { writeErrors }
      }),
    bulkUpsert: (items: readonly Item[], options: unknown) =>
      write(options, async (target, lastLocalUpdate) => {
        logWriteErrors(
          await upsertRecords(
            target,
            items.map((item) => stamp(item, lastLocalUpdate)),
          ),
        )
      }),

    // This and the next five differ only in how they search and whether they change by function or
    // by patch. The last argument goes into the log when nothing is found.
    findAndIncrementalModify: (
      query: MangoQuery,
      mutationFunction: MutationFunction<Item>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      update('findAndIncrementalModify', () => findStored(query), mutationFunction, options, {
        query,
      }),
    findAndIncrementalPatch: (
      query: MangoQuery,
      patch: Partial<Item>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      update('findAndIncrementalPatch', () => findStored(query), patchWith(patch), options, {
        query,
      }),
    findByIdsAndIncrementalModify: (
      ids: readonly string[],
      mutationFunction: MutationFunction<Item>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      update(
        'findByIdsAndIncrementalModify',
        () => findStoredByIds(ids),
        mutationFunction,
        options,
        { ids },
      ),
    findByIdsAndIncrementalPatch: (
      ids: readonly string[],
      patch: Partial<Item>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      update(
        'findByIdsAndIncrementalPatch',
        () => findStoredByIds(ids),
        patchWith(patch),
        options,
        { ids },
      ),
    // An id and a query share one path, since `findOneStored` answers a list for either.
    findOneAndIncrementalModify: (
      idOrQuery: string | MangoQuery,
      mutationFunction: MutationFunction<Item>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      first(
        update(
          'findOneAndIncrementalModify',
          () => findOneStored(idOrQuery),
          mutationFunction,
          options,
          { idOrQuery },
        ),
      ),
    findOneAndIncrementalPatch: (
      idOrQuery: string | MangoQuery,
      patch: Partial<Item>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      first(
        update(
          'findOneAndIncrementalPatch',
          () => findOneStored(idOrQuery),
          patchWith(patch),
          options,
          { idOrQuery },
        ),
      ),
    findByIdsAndBulkUpsert: (
      ids: readonly string[],
      mutationFunction: (items: Item[]) => Item[] | Promise<Item[]>,
      options: Partial<DatabaseUpdateOptions>,
    ) =>
      write(options, async (target, lastLocalUpdate) => {
        const stored = await findStoredByIds(ids)
        if (stored.length === 0) {
          handleWhenFindAndUpdateFunctionFoundNothing({
            ...options,
            methodName: 'findByIdsAndBulkUpsert',
            extraLogInfo: { ids, eventName: options.eventName },
          })
          // Ends before the mutation function is called, which therefore never starts with an
          // empty list.
          return
        }
        // For the ids 'a' and 'x' with only 'a' stored, `idsMissing` is 'x'. This leads at most to
        // a warning; the records found are changed all the same.
        const foundIds = stored.map(toId)
        const idsMissing = ids.filter((id) => !foundIds.includes(id))
        if (options.shouldWarnIfAnyMissing && idsMissing.length > 0) {
          databaseLogger.warn('findByIdsAndBulkUpsert: some IDs not found', { ids, idsMissing })
        }
        // Gives the function all records in one call, unlike `update`, so it can weigh them
        // against each other. It too runs again on newer records when another write was faster.
        logWriteErrors(
          await changeRecordsTogether(target, stored, async (current) =>
            (await mutationFunction(toItems(current))).map((item) => stamp(item, lastLocalUpdate)),
          ),
        )
      }),

    async delete(query: MangoQuery, options: unknown) {
      // Searches before the write starts, so that a query without matches returns without one.
      const ids = (await findStored(query)).map(toId)
      if (ids.length === 0) {
        databaseLogger.warn('delete query did not match any documents')
        return { queryResult: undefined, userEvent: undefined }
      }
      return write(options, async (target) => {
        logWriteErrors(await removeRecords(target, ids))
      })
    },
    // Unlike `delete` it gives no warning for an empty list, since the caller chose the ids.
    async deleteByIds(ids: readonly string[], options: unknown) {
      if (ids.length === 0) {
        return { queryResult: { writeErrors: [] } }
      }
      return write(options, async (target) => {
        const { writeErrors } = logWriteErrors(await removeRecords(target, ids))
        return { writeErrors }
      })
    },
    deleteAndModify: (
      ids: readonly string[],
      otherIds: readonly string[],
      mutationFunction: MutationFunction<Item>,
      options: unknown,
    ) =>
      write(options, async (target, lastLocalUpdate) => {
        // Mind the order: `changeAndRemove` takes the ids to change before those to remove, the
        // reverse of this operation. Both are lists of strings, so the type checker wouldn't
        // notice a swap.
        logWriteErrors(
          await changeAndRemove(
            target,
            otherIds,
            async (other) =>
              stamp((await mutationFunction(other as Item)) as Item, lastLocalUpdate),
            ids,
          ),
        )
      }),
    deleteAll: (options: unknown) =>
      write(options, async (target) => {
        const ids = (await findStored({ selector: {} })).map(toId)
        logWriteErrors(await removeRecords(target, ids))
      }),
  }

  // The double cast switches off the comparison with the interface, so an operation that is
  // missing or has other parameters won't show as a type error here. `$` is an observable, not a
  // function, and so stays outside the wrapping.
  return {
    $: rawCollection.$,
    ...logFailures(rawCollection.name, operations),
  } as unknown as DatabaseCollection<Item, Options>
}

/**
 * With `never` as the type of the arguments, functions with any parameters fit.
 */
type Operations = Record<string, (...args: never[]) => Promise<unknown>>

/**
 * Rebuilds the object with the same names, each leading to a wrapper. As a constant it exists only
 * once the module has been loaded, which is early enough because it is used inside a function.
 */
const logFailures = <T extends Operations>(collectionName: string, operations: T): T =>
  Object.fromEntries(
    Object.entries(operations).map(([name, operation]) => [
      name,
      async (...args: never[]) => {
        try {
          // The `await` is needed: without it a rejected promise would leave the `try` before
          // `catch` could see it.
          return await operation(...args)
        } catch (error) {
          databaseLogger.error(`[${collectionName}] ${name} threw error`, { error: String(error) })
          onFailedOperation(error)
          // Logging doesn't settle the failure; callers still have to handle it.
          throw error
        }
      },
    ]),
  ) as T
