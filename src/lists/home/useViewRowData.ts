/*
 * Turns a saved view into a database query and follows its answer for one row. The view's text is
 * checked for mistakes first, then its list id finds the sort rule, and both go into the compiled
 * query. The row runs that query only while it is active and the text has no mistake. What it
 * found last is kept in a ref, from which the shown documents, the loading state and the messages
 * are derived.
 */
import { useEffect, useMemo, useRef } from 'react'
import { useFind } from '#/database/live/hooks'
import {
  convertQueryToDatabaseQuery,
  findMistakeInQuery,
  getSplitByDefaultValue,
} from '#/filters-compiler/convertQueryToDatabaseQuery'
import { isSplitBySeen } from '#/filters-compiler/selectors'
import { getQueryOfView } from '#/filters-compiler/viewConstants'
import { DEFAULT_LIMIT_BUFFER, DEFAULT_MANGO_QUERY_LIMIT } from '#/foundations/build/appConstants'
import { FeedDocumentLocation, SplitByKey } from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { countsHours, useTimeForQuery } from '#/foundations/useTime'
import { convertListedDocument, type ListedDocument } from '#/lists/listedDocument'
import { useSeenThreshold } from '#/lists/useSeenThreshold'
import { useCurrentSortRule, useDocumentLocations } from '#/store/lists/libraryHooks'
import { getListId, SplitBySeenValues } from '#/store/lists/sortRules'
import { useDisablePersistentQueryCache } from '#/store/state/updateState'

/** The query behind a saved view, or the message that says why there is none. */
export function useFilteredViewMangoQuery({
  view,
  splitValue,
}: {
  view: FilteredView
  splitValue?: string
}) {
  const { splitBy, sortRules } = view
  const isSplitBySeen = splitBy === SplitByKey.Seen
  // A string, so the memos below hold even when the caller passes a new but equal view object.
  const query = useMemo(() => getQueryOfView(view), [view])
  const parserErrorMessage = useMemo(() => findMistakeInQuery(query), [query])
  // A split by seen is named by its feed location, any other split by its value. Any value but the
  // seen one, including none, counts as new. A query with a mistake adds no filter to the id.
  const listId = getListId({
    filter: parserErrorMessage ? undefined : { query },
    splitByValue: isSplitBySeen ? undefined : splitValue,
    filterByFeedDocumentLocation: isSplitBySeen
      ? splitValue === SplitBySeenValues.seen.queryParamValue
        ? FeedDocumentLocation.Seen
        : FeedDocumentLocation.New
      : undefined,
  })
  const currentSortRule = useCurrentSortRule({ sortRules, listId })

  const [seenThreshold, renewSeenThreshold] = useSeenThreshold()
  // biome-ignore lint/correctness/useExhaustiveDependencies(splitValue): another tab is a new look at the list
  useEffect(() => {
    // Other splits don't depend on when the list was looked at, so their threshold is left alone.
    if (isSplitBySeen) {
      renewSeenThreshold()
    }
  }, [isSplitBySeen, splitValue, renewSeenThreshold])

  const time = useTimeForQuery(query)
  // biome-ignore lint/correctness/useExhaustiveDependencies(time): "today" is another day by then
  return useMemo(() => {
    // This runs even for a query with a mistake; its result is then withheld below, so that
    // callers get either a query or a message.
    const { mangoQuery, databaseHookOptions } = convertQueryToDatabaseQuery({
      query,
      sortRules: [currentSortRule],
      splitBy,
      splitByValue: splitValue,
      seenStatusChangedAtThreshold: seenThreshold - 1,
    })
    return {
      mangoQuery: parserErrorMessage ? undefined : mangoQuery,
      databaseHookOptions,
      parserErrorMessage,
      listId,
      currentSortRule,
    }
  }, [query, currentSortRule, splitBy, splitValue, seenThreshold, parserErrorMessage, listId, time])
}

export interface ViewRowData {
  documents: ListedDocument[]
  areThereMoreDocumentsNotFetched: boolean
  isFetching: boolean
  parserErrorMessage?: string
  extraMessage?: { category: 'rowErrorMessage'; text: string } | { category: 'rowEmptyMessage' }
}

/** What a row of Home shows of its view: its first documents, followed live while it is active. */
export function useViewRowData({
  isActive,
  maxNumberOfDocumentsPerRow,
  onQueryEnded,
  onQueryError,
  view,
}: {
  isActive: boolean
  maxNumberOfDocumentsPerRow: number
  onQueryEnded?: () => void
  onQueryError?: () => void
  view: FilteredView
}): ViewRowData {
  const documentLocations = useDocumentLocations()
  // Without a split, or without a default value for it, this is undefined and not null.
  const splitValue =
    (view.splitBy && getSplitByDefaultValue(view.splitBy, documentLocations)) ?? undefined
  const { mangoQuery, databaseHookOptions, parserErrorMessage } = useFilteredViewMangoQuery({
    view,
    splitValue,
  })
  const isCacheDisabled = useDisablePersistentQueryCache()
  const isEnabled = isActive && !parserErrorMessage
  // The answer is not cached persistently when it depends on the moment, as with queries that
  // count hours or split by seen. The options that come with the query are spread last and
  // override those above.
  const [latest, { isFetching, isFetchingInitialInput }] = useFind<ListedDocument>(
    'documents',
    mangoQuery && { ...mangoQuery, limit: DEFAULT_MANGO_QUERY_LIMIT },
    {
      isEnabled,
      convertStoredDocument: convertListedDocument,
      limitBuffer: DEFAULT_LIMIT_BUFFER,
      enablePersistentQueryCache:
        !isCacheDisabled &&
        !countsHours(getQueryOfView(view)) &&
        !(mangoQuery && isSplitBySeen(mangoQuery)),
      ...databaseHookOptions,
    },
  )

  // Behind another tab a row keeps its height, or Home would lose its place.
  const lastFound = useRef(latest)
  // Written while rendering, so that this same render already shows the new documents. Until the
  // first answer has come, the former ones stay.
  if (isActive && !isFetchingInitialInput) {
    lastFound.current = latest
  }
  const found = lastFound.current

  useEffect(() => {
    if (parserErrorMessage) {
      onQueryError?.()
    }
  }, [parserErrorMessage, onQueryError])
  // Kept in a ref so that a new callback from the parent doesn't report the same end again. The
  // error callback above is a dependency instead, and a new one is called anew while the mistake
  // lasts.
  const latestOnQueryEnded = useRef(onQueryEnded)
  latestOnQueryEnded.current = onQueryEnded
  useEffect(() => {
    if (isEnabled && !isFetching) {
      latestOnQueryEnded.current?.()
    }
  }, [isEnabled, isFetching])

  // One document more than the row holds is enough to know that there are more: three found with
  // room for two gives two and true. Loading is reported only while there is nothing to show, so a
  // refresh doesn't hide documents.
  return useMemo(
    () => ({
      documents: found.slice(0, maxNumberOfDocumentsPerRow),
      areThereMoreDocumentsNotFetched: found.length > maxNumberOfDocumentsPerRow,
      isFetching: isFetching && found.length === 0,
      parserErrorMessage,
      extraMessage: parserErrorMessage
        ? { category: 'rowErrorMessage', text: parserErrorMessage }
        : !isFetching && found.length === 0
          ? { category: 'rowEmptyMessage' }
          : undefined,
    }),
    [found, maxNumberOfDocumentsPerRow, isFetching, parserErrorMessage],
  )
}
