import { omit } from 'lodash-es'
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useDatabaseHookSwitch } from '#/database/live/hookSwitches'
import {
  type ConvertStoredDocument,
  convertQueryResultToArray,
  getRawCollection,
  type ItemOf,
  isShallowEqual,
  type Kind,
  type NameOf,
  type QueryInfo,
  reportQueryFailure,
  useCount,
  useIsHookEnabled,
} from '#/database/live/hooks'
import type { LiveQueryRun } from '#/database/live/liveQuery'
import { rememberAnswers } from '#/database/live/liveQueryCache'
import { type LiveRecords, makeLiveFind } from '#/database/live/liveRecords'
import { optimizeMangoQuery } from '#/database/live/queries'
import type { StoredDocument } from '#/database/rawCollection'
import { isSplitBySeen } from '#/filters-compiler/selectors'
import { DEFAULT_LIMIT_BUFFER } from '#/foundations/build/appConstants'
import { useDeepEqualMemo, useLiveValueRef, useStatePlusLiveValueRef } from '#/foundations/hooks'
import type { MangoQuery } from '#/foundations/stateTypes'

const DEFAULT_PAGE_SIZE = 10
/** After more news than this, such as a first sync, a list lets its place go rather than read them all. */
const MOST_ROWS_ABOVE_PLACE = 500

export interface InfiniteQueryInfo<Item> extends Omit<QueryInfo<Item[]>, 'mangoQuery'> {
  /** Asks for the next page; without one it does nothing. */
  fetchMore: () => void
  hasReachedEnd: boolean
  /** Starts the list again from its first page. */
  reset: () => void
  /** How many records match altogether, once that is known. */
  totalCount: number | null
}

interface InfiniteOptions<Item> {
  isEnabled?: boolean
  pageSize?: number
  /** Where the list's total is that of another query. */
  queryForCount?: MangoQuery
  /** The list stays as it is until it may listen again. */
  areSubscriptionsPaused?: boolean
  /** Whether the rows shown must stay when others come in above them. */
  getIsPlaceKept?: () => boolean
  convertStoredDocument?: ConvertStoredDocument<Item>
}

interface Answer {
  query: MangoQuery
  records: StoredDocument[]
  /** How many records were asked for. */
  limit: number
  isAtEnd: boolean
}

const isSameAnswer = ({ records, ...last }: Answer, news: Answer): boolean =>
  isShallowEqual(last, omit(news, 'records')) && isShallowEqual(records, news.records)

/**
 * A long list that loads as it is scrolled and stays live from its first record to the last one
 * loaded. It listens once, however many pages it shows.
 */
export function useFindInfinite<K extends Kind>(
  collectionName: NameOf<K>,
  query: MangoQuery | null | undefined,
  {
    isEnabled,
    pageSize = DEFAULT_PAGE_SIZE,
    queryForCount,
    areSubscriptionsPaused = false,
    getIsPlaceKept,
    convertStoredDocument,
  }: InfiniteOptions<ItemOf<K>> = {},
): [ItemOf<K>[], InfiniteQueryInfo<ItemOf<K>>] {
  const stableQuery = useDeepEqualMemo(query)
  const isActive = useIsHookEnabled(isEnabled) && Boolean(query)
  const isCacheDisabled = useDatabaseHookSwitch('isPersistentQueryCacheDisabled')
  const [lastAnswer, setAnswer, answerRef] = useStatePlusLiveValueRef<Answer | undefined>(undefined)
  const isPlaceKeptRef = useLiveValueRef(getIsPlaceKept)
  const answer = isActive ? lastAnswer : undefined
  const [pageCount, setPageCount, pageCountRef] = useStatePlusLiveValueRef(1)
  const [resetCount, setResetCount] = useState(0)
  const currentRun = useRef<LiveQueryRun<StoredDocument[], LiveRecords>>(undefined)

  const reset = useCallback(() => {
    setAnswer(undefined)
    setPageCount(1)
    setResetCount((count) => count + 1)
  }, [])

  useEffect(() => {
    if (!isActive && lastAnswer) {
      reset()
    }
  }, [isActive, lastAnswer, reset])

  // Before the first paint, so that the storage works while the empty list is drawn.
  // biome-ignore lint/correctness/useExhaustiveDependencies(resetCount): a reset listens anew
  useLayoutEffect(() => {
    if (!isActive || !stableQuery || areSubscriptionsPaused) {
      return
    }
    const rawCollection = getRawCollection(collectionName)
    const liveQuery = makeLiveFind(
      rawCollection,
      {
        ...optimizeMangoQuery(rawCollection, stableQuery),
        limit: pageCountRef.current * pageSize,
      },
      { limitBuffer: DEFAULT_LIMIT_BUFFER },
    )
    const isWorthRemembering =
      !isCacheDisabled && pageCountRef.current === 1 && !isSplitBySeen(stableQuery)
    const run = (isWorthRemembering ? rememberAnswers(liveQuery) : liveQuery).listen({
      onResult(records) {
        const { limit, isAtEnd } = run.answer
        const shown = answerRef.current?.query === stableQuery ? answerRef.current.records : []
        const lowest = shown.at(-1)
        if (
          lowest &&
          isPlaceKeptRef.current?.() &&
          limit < pageCountRef.current * pageSize + MOST_ROWS_ABOVE_PLACE &&
          run.answer.endsAbove(lowest)
        ) {
          run.answer.limit++
          void run.update()
          return
        }
        const news = { query: stableQuery, records, limit, isAtEnd }
        // A list that listens again mostly hears what it shows already.
        setAnswer((last) => (last && isSameAnswer(last, news) ? last : news))
      },
      onError(error) {
        reportQueryFailure(error, rawCollection)
        setAnswer({ query: stableQuery, records: [], limit: 0, isAtEnd: true })
      },
    })
    currentRun.current = run
    return () => run.stop()
  }, [
    isActive,
    stableQuery,
    areSubscriptionsPaused,
    collectionName,
    pageSize,
    isCacheDisabled,
    resetCount,
  ])

  useEffect(() => {
    const run = currentRun.current
    if (run && !run.isStopped && run.answer.limit < pageCount * pageSize) {
      run.answer.limit = pageCount * pageSize
      void run.update()
    }
  }, [pageCount, pageSize])

  // Asked for a turn after the first page, which shall not wait for it; counted while that is drawn.
  const [isPageAsked, setIsPageAsked] = useState(false)
  useEffect(() => setIsPageAsked(isActive), [isActive])
  const hasAnswer = answer !== undefined
  const isCounting = isPageAsked && !areSubscriptionsPaused
  const [count, { isFetching: isCountAwaited }] = useCount(collectionName, queryForCount ?? query, {
    isEnabled: isActive && isCounting,
  })
  const heldCount = useRef<number | null>(null)
  if (!answer) {
    heldCount.current = null
  } else if (isCounting && !isCountAwaited) {
    heldCount.current = count
  }
  const totalCount = heldCount.current

  const isAnswered = answer?.query === stableQuery
  const hasReachedEnd = !isActive || (isAnswered && answer!.isAtEnd)
  const isFetching = !hasReachedEnd && !(isAnswered && answer!.limit >= pageCount * pageSize)

  const fetchMore = useCallback(() => {
    if (!hasReachedEnd) {
      setPageCount(answer ? Math.ceil(answer.records.length / pageSize) + 1 : 2)
    }
  }, [hasReachedEnd, answer, pageSize])

  const records = answer?.records
  const data = useMemo(
    () =>
      records
        ? convertQueryResultToArray(
            records,
            getRawCollection(collectionName),
            convertStoredDocument,
          )
        : [],
    [records, collectionName, convertStoredDocument],
  )
  return useMemo(
    () => [
      data,
      {
        data,
        fetchMore,
        hasReachedEnd,
        isFetching,
        isFetchingInitialInput: isFetching && !hasAnswer,
        isFetchingUpdatedInput: isFetching && hasAnswer && !isAnswered,
        reset,
        totalCount,
      },
    ],
    [data, fetchMore, hasReachedEnd, isFetching, hasAnswer, isAnswered, reset, totalCount],
  )
}
