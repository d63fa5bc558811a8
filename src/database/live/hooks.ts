/*
 * Gives React components live answers from the database, together with how far each answer has
 * come. The hooks build a live query from their input, or none when they are turned off or have
 * nothing to ask, and hold on to it until the input differs in content. `useQuerySubscription`
 * listens to that query, decides which answer to show and drops news that its viewer would not
 * notice. Stored records are then converted, through a cache shared by all hooks, and shaped into
 * a list, a single record or some of its fields.
 */
import { isEqual, isEqualWith, omit, pick } from 'lodash-es'
import { useLayoutEffect, useMemo, useRef } from 'react'
import { type DatabaseCollections, database } from '#/database/database'
import { useDatabaseHookSwitch } from '#/database/live/hookSwitches'
import { makeLiveCount } from '#/database/live/liveCount'
import type { LiveQuery } from '#/database/live/liveQuery'
import { rememberAnswers } from '#/database/live/liveQueryCache'
import { makeLiveFind, makeLiveFindByIds } from '#/database/live/liveRecords'
import {
  convertStoredDocumentDataToJson,
  optimizeMangoQuery,
  sortDatabaseItemsByIdList,
} from '#/database/live/queries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { onFailedOperation } from '#/database/upperRoomCalls'
import { useDeepEqualMemo, useStatePlusLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import type { MangoQuery } from '#/foundations/stateTypes'
import { captureException } from '#/platform/crashReporter'

const logger = makeLogger('databaseHooks')

/** How the answer of a hook stands. */
export interface QueryInfo<Data> {
  /** The same value as the hook's first answer. */
  data: Data
  /** An answer to the current query is awaited. */
  isFetching: boolean
  /**
   * An answer is awaited and there is no older one to show meanwhile.
   */
  isFetchingInitialInput: boolean
  /** The query has changed, and the answer to the one before is still shown. */
  isFetchingUpdatedInput: boolean
  /**
   * The query as the live query holds it; undefined while the hook has no live query.
   */
  mangoQuery: MangoQuery | undefined
}

export type QuerySubscriptionResult<Data> = [Data, QueryInfo<Data>]

/** Makes the record that a hook answers of a stored one. */
export type ConvertStoredDocument<Item = unknown> = (
  rawCollection: RawCollection,
  storedDocument: StoredDocument,
) => Item

export interface DatabaseHookOptions<Item = unknown, Data = Item[]> {
  /**
   * True unless given. False works like a missing query: the initial value, and no fetching.
   */
  isEnabled?: boolean
  /**
   * Pass the same function in each drawing. The data is computed anew when it changes, so an
   * inline function gives a new list every time.
   */
  postProcessData?: (items: Item[]) => Data
  /**
   * Needs to be a lasting function too: converted records are cached by it, and a new one starts
   * with an empty cache, so unchanged records become new objects.
   */
  convertStoredDocument?: ConvertStoredDocument<Item>
}

type OneByOneOptions<Item> = Omit<DatabaseHookOptions<Item>, 'postProcessData'>

type CollectionName = keyof DatabaseCollections
type Items = {
  [Name in CollectionName]: Awaited<ReturnType<DatabaseCollections[Name]['findAll']>>[number]
}

/**
 * What a hook answers: the records of the collection that is named, or a narrower kind that the
 * caller names instead, as in `useFindOne<Highlight>('documents', id)`.
 */
export type Kind = CollectionName | object
/**
 * A collection's name leads to the type of its records, so 'documents' gives one element of what
 * its `findAll` resolves to. An object type stands for itself.
 */
export type ItemOf<K extends Kind> = K extends CollectionName ? Items[K] : K
export type NameOf<K extends Kind> = K extends CollectionName ? K : CollectionName

export const getRawCollection = (name: CollectionName): RawCollection =>
  database.getInstance().collections[name]!

/** Converted records by converter: a record that did not change stays the same object. */
const convertedRecords = new WeakMap<ConvertStoredDocument, WeakMap<StoredDocument, unknown>>()

/**
 * Keeps the order of the result. The cache goes by the identity of the stored object, so a record
 * changed in place would keep its old conversion. Being weak, it lets go of conversions whose
 * stored records are no longer used.
 */
export function convertQueryResultToArray<Item>(
  result: readonly StoredDocument[],
  rawCollection: RawCollection,
  convert: ConvertStoredDocument<Item> = convertStoredDocumentDataToJson<Item>,
): Item[] {
  let known = convertedRecords.get(convert)
  if (!known) {
    known = new WeakMap()
    convertedRecords.set(convert, known)
  }
  return result.map((stored) => {
    let item = known.get(stored) as Item | undefined
    // Only undefined counts as not yet converted; a converter's null is kept like any other
    // result.
    if (item === undefined) {
      item = convert(rawCollection, stored)
      known.set(stored, item)
    }
    return item
  })
}

/**
 * The switch is read first because React needs its hooks to run in every drawing; with `isEnabled`
 * in front, a false value would skip the call.
 */
export const useIsHookEnabled = (isEnabled = true): boolean =>
  !useDatabaseHookSwitch('areAllDatabaseHooksDisabled') && isEnabled

/** The query itself may hold people's texts. */
export function reportQueryFailure(error: unknown, { name }: RawCollection): void {
  logger.error('Error in useQuerySubscription', { error: String(error), collection: name })
  captureException(error, { collection: name })
  onFailedOperation(error)
}

/** Says what a screen sees of the answer; a new answer that it would see as the same is passed over. */
interface Subscription<Result, Data> {
  liveQuery: LiveQuery<Result> | undefined
  /**
   * Has to be the same value from one drawing to the next, or the data is computed anew each time.
   */
  initialDataValue: Data
  toData: (result: Result, rawCollection: RawCollection) => Data
  isSameToViewer?: (first: Result, second: Result) => boolean
}

/**
 * An answer carries the query it belongs to, so that one left from an earlier query can be told
 * apart. Without a result it means that the query failed.
 */
interface Answer<Result> {
  liveQuery: LiveQuery<Result>
  result?: Result
}

/**
 * Listens to a live query while its screen shows. After a change of the query the old answer stays
 * until the new one is there; without a query there is only the initial value.
 */
export function useQuerySubscription<Result, Data>({
  liveQuery,
  initialDataValue,
  toData,
  isSameToViewer,
}: Subscription<Result, Data>): QuerySubscriptionResult<Data> {
  // The listener below reads the ref instead of the state, so a new answer doesn't stop and
  // restart the listening.
  const [heard, setHeard, heardRef] = useStatePlusLiveValueRef<Answer<Result> | undefined>(
    undefined,
  )
  // What the live query can say at once, during drawing. A count of 0 or an empty list is an
  // answer too; only undefined means that nothing is known.
  const known = useMemo((): Answer<Result> | undefined => {
    const result = liveQuery?.peek?.()
    return liveQuery && result !== undefined ? { liveQuery, result } : undefined
  }, [liveQuery])
  const lastAnswer = useRef<Answer<Result>>(undefined)
  // Prefers what was heard from this query, then what it knew at once, then what was shown last.
  // After a change from query A to B with nothing known about B, A's answer stays, and its foreign
  // `liveQuery` marks the hook as fetching.
  const answer =
    liveQuery && (heard?.liveQuery === liveQuery ? heard : (known ?? lastAnswer.current))
  // Also keeps answers that came from `peek` and never entered the state. Without a live query
  // this becomes undefined, so a hook that is turned on again doesn't start with its old rows.
  lastAnswer.current = answer

  // Before the first paint: the answer is often there by the next one.
  useLayoutEffect(() => {
    if (!liveQuery) {
      return
    }
    const run = liveQuery.listen({
      onResult(result) {
        // An older query's answer is no basis for comparison. If it were, a new query with equal
        // rows would be passed over and the hook would go on fetching.
        const shown = heardRef.current?.liveQuery === liveQuery ? heardRef.current : known
        const isSame =
          shown?.result !== undefined &&
          (isShallowEqual(shown.result, result) || isSameToViewer?.(shown.result, result))
        if (!isSame) {
          setHeard({ liveQuery, result })
        }
      },
      onError(error) {
        reportQueryFailure(error, liveQuery.collection)
        // An answer without a result ends the fetching and brings back the initial value, even
        // where rows were shown before.
        setHeard({ liveQuery })
      },
    })
    return () => run.stop()
  }, [liveQuery, known, isSameToViewer])

  const data = useMemo(
    () =>
      answer?.result === undefined
        ? initialDataValue
        : toData(answer.result, answer.liveQuery.collection),
    [answer, initialDataValue, toData],
  )
  // Compares queries, not results, so a failed query counts as answered and a missing one as not
  // fetching.
  const isFetching = liveQuery !== undefined && answer?.liveQuery !== liveQuery
  const hasOlderAnswer = answer !== undefined
  // The pair and its info stay the same objects until something in them changes, so they can serve
  // as dependencies.
  return useMemo(
    () => [
      data,
      {
        data,
        isFetching,
        isFetchingInitialInput: isFetching && !hasOlderAnswer,
        isFetchingUpdatedInput: isFetching && hasOlderAnswer,
        mangoQuery: liveQuery?.mangoQuery,
      },
    ],
    [data, isFetching, hasOlderAnswer, liveQuery],
  )
}

/** Records that did not change are the same objects. */
export const isShallowEqual = (first: unknown, second: unknown): boolean =>
  isEqualWith(first, second, (a, b, key) => (key === undefined ? undefined : a === b))

/**
 * One array for all, since a fresh one in each drawing would count as a changed initial value.
 */
const NO_ITEMS: never[] = []

function useItems<Item, Data = Item[]>(
  liveQuery: LiveQuery<StoredDocument[]> | undefined,
  { convertStoredDocument, postProcessData }: DatabaseHookOptions<Item, Data>,
  initialDataValue = NO_ITEMS as Data,
  isSameToViewer?: (first: StoredDocument[], second: StoredDocument[]) => boolean,
): QuerySubscriptionResult<Data> {
  // Conversion comes first, so `postProcessData` receives finished records and not stored ones.
  const toData = useMemo(
    () => (result: StoredDocument[], rawCollection: RawCollection) => {
      const items = convertQueryResultToArray(result, rawCollection, convertStoredDocument)
      return postProcessData ? postProcessData(items) : (items as Data)
    },
    [convertStoredDocument, postProcessData],
  )
  return useQuerySubscription({ liveQuery, initialDataValue, toData, isSameToViewer })
}

const toNumber = (count: number) => count

/** How many records match; sort, limit and skip don't count. */
export function useCount(
  collectionName: CollectionName,
  query: MangoQuery | null | undefined,
  { isEnabled }: Pick<DatabaseHookOptions, 'isEnabled'> = {},
): QuerySubscriptionResult<number> {
  // Callers often write the query inline. Comparing it by content keeps one object through equal
  // drawings, so the live query isn't built again each time.
  const stableQuery = useDeepEqualMemo(query)
  const isActive = useIsHookEnabled(isEnabled) && Boolean(query)
  const liveQuery = useMemo(() => {
    if (isActive && stableQuery) {
      const rawCollection = getRawCollection(collectionName)
      // Only the selector goes on: three matches with a limit of 1 are still counted as 3.
      const { selector } = stableQuery
      return makeLiveCount(rawCollection, optimizeMangoQuery(rawCollection, { selector }))
    }
  }, [isActive, collectionName, stableQuery])
  return useQuerySubscription({ liveQuery, initialDataValue: 0, toData: toNumber })
}

const ALL: MangoQuery = { selector: {} }

interface FindOptions<Item, Data> extends DatabaseHookOptions<Item, Data> {
  /** Rows kept beyond the query's limit, to fill gaps at once. */
  limitBuffer?: number
  /** Shows the answer of the app's last run until the query has run. */
  enablePersistentQueryCache?: boolean
}

function useLiveFind(
  collectionName: CollectionName,
  query: MangoQuery | null | undefined,
  {
    isEnabled,
    limitBuffer,
    enablePersistentQueryCache,
  }: Pick<
    FindOptions<unknown, unknown>,
    'isEnabled' | 'limitBuffer' | 'enablePersistentQueryCache'
  >,
) {
  const stableQuery = useDeepEqualMemo(query)
  const isActive = useIsHookEnabled(isEnabled) && Boolean(query)
  return useMemo(() => {
    if (isActive && stableQuery) {
      const rawCollection = getRawCollection(collectionName)
      // The buffer applies only to a query with a limit and no skip. Limit 3 with a buffer of 10
      // passes on the 10; with a skip of 5 added, it passes on undefined.
      const liveQuery = makeLiveFind(
        rawCollection,
        optimizeMangoQuery(rawCollection, stableQuery),
        { limitBuffer: stableQuery.limit && !stableQuery.skip ? limitBuffer : undefined },
      )
      return enablePersistentQueryCache ? rememberAnswers(liveQuery) : liveQuery
    }
  }, [isActive, collectionName, stableQuery, limitBuffer, enablePersistentQueryCache])
}

export function useFind<K extends Kind, Data = ItemOf<K>[]>(
  collectionName: NameOf<K>,
  query: MangoQuery | null | undefined,
  options: FindOptions<ItemOf<K>, Data> = {},
): QuerySubscriptionResult<Data> {
  return useItems(useLiveFind(collectionName, query, options), options)
}

export const useFindAll = <K extends Kind, Data = ItemOf<K>[]>(
  collectionName: NameOf<K>,
  options?: DatabaseHookOptions<ItemOf<K>, Data>,
): QuerySubscriptionResult<Data> => useFind<K, Data>(collectionName, ALL, options)

/** In the order of the ids; those without a record are missing. */
export function useFindByIds<K extends Kind>(
  collectionName: NameOf<K>,
  ids: readonly string[] | null | undefined,
  { isEnabled, convertStoredDocument }: OneByOneOptions<ItemOf<K>> = {},
): QuerySubscriptionResult<ItemOf<K>[]> {
  const stableIds = useDeepEqualMemo(ids)
  // An empty list of ids builds no live query, so the answer is an empty list that isn't fetching.
  const isActive = useIsHookEnabled(isEnabled) && Boolean(ids?.length)
  const liveQuery = useMemo(
    () =>
      isActive && stableIds
        ? makeLiveFindByIds(getRawCollection(collectionName), stableIds)
        : undefined,
    [isActive, collectionName, stableIds],
  )
  // Depends on the ids, so after they change, the older records still shown are sorted by the new
  // ids until the new answer arrives.
  const postProcessData = useMemo(
    () => (items: ItemOf<K>[]) =>
      sortDatabaseItemsByIdList({
        ids: stableIds ?? [],
        items,
        rawCollection: getRawCollection(collectionName),
      }),
    [collectionName, stableIds],
  )
  return useItems(liveQuery, { convertStoredDocument, postProcessData })
}

function useLiveFindOne(
  collectionName: CollectionName,
  idOrQuery: string | MangoQuery | null | undefined,
  isEnabled: boolean | undefined,
) {
  const stableIdOrQuery = useDeepEqualMemo(idOrQuery)
  const isActive = useIsHookEnabled(isEnabled) && Boolean(idOrQuery)
  return useMemo(() => {
    if (!isActive || !stableIdOrQuery) {
      return undefined
    }
    const rawCollection = getRawCollection(collectionName)
    if (typeof stableIdOrQuery === 'string') {
      return makeLiveFindByIds(rawCollection, [stableIdOrQuery])
    }
    // A skip is dropped and the limit becomes 1, so the answer is the first match in the query's
    // order, whatever else the caller asked for.
    const query = omit(optimizeMangoQuery(rawCollection, stableIdOrQuery), ['skip'])
    return makeLiveFind(rawCollection, { ...query, limit: 1 })
  }, [isActive, collectionName, stableIdOrQuery])
}

const takeFirst = <Item>(items: Item[]): Item | null => items[0] ?? null

export function useFindOne<K extends Kind>(
  collectionName: NameOf<K>,
  idOrQuery: string | MangoQuery | null | undefined,
  { isEnabled, convertStoredDocument }: OneByOneOptions<ItemOf<K>> = {},
): QuerySubscriptionResult<ItemOf<K> | null> {
  // Null stands both for a record still awaited and for one that doesn't exist; `isFetching` tells
  // the two apart.
  return useItems<ItemOf<K>, ItemOf<K> | null>(
    useLiveFindOne(collectionName, idOrQuery, isEnabled),
    { convertStoredDocument, postProcessData: takeFirst },
    null,
  )
}

/** Some fields of a record; its user is drawn again only when one of them changes. */
export function useFindOnePartial<K extends Kind, Key extends keyof ItemOf<K>>(
  collectionName: NameOf<K>,
  idOrQuery: string | MangoQuery | null | undefined,
  { isEnabled, keysToPick }: { isEnabled?: boolean; keysToPick: readonly Key[] },
): QuerySubscriptionResult<Pick<ItemOf<K>, Key> | null> {
  const stableKeys = useDeepEqualMemo(keysToPick)
  const postProcessData = useMemo(
    () =>
      ([item]: ItemOf<K>[]) =>
        item ? pick(item, stableKeys) : null,
    [stableKeys],
  )
  // Looks at the stored fields before any conversion. New keys make a new function, which makes
  // `useQuerySubscription` listen again and compare by those keys. An author that changed while
  // only the title was read is thus noticed once the author is asked for.
  const isSameToViewer = useMemo(() => {
    // Without a record this gives undefined, so a record that appears or vanishes counts as a
    // change.
    const pickStored = ([stored]: StoredDocument[]) => stored && pick(stored, stableKeys)
    return (first: StoredDocument[], second: StoredDocument[]) =>
      isEqual(pickStored(first), pickStored(second))
  }, [stableKeys])
  return useItems<ItemOf<K>, Pick<ItemOf<K>, Key> | null>(
    useLiveFindOne(collectionName, idOrQuery, isEnabled),
    { postProcessData },
    null,
    isSameToViewer,
  )
}
