/*
 * Draws documents from the local database in a scrolling list and loads more as the end comes
 * near. A data source holds either a query or a list of ids; useDataSource runs the hooks for
 * both, picks one result and brings it into order. The outer component passes the total count to
 * its caller and hands the remaining values to Rows, which is memoised and does the drawing. Live
 * updates pause while the screen is out of focus, and also while server updates are applied once
 * the first rows have come.
 */
import { useIsFocused } from '@react-navigation/native'
import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import { sortBy } from 'lodash-es'
import { type ComponentType, memo, type Ref, useEffect, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFindByIds } from '#/database/live/hooks'
import { useFindInfinite } from '#/database/live/useFindInfinite'
import { getManualOrder } from '#/filters-compiler/sliceDocListQuery'
import { DEFAULT_MANGO_QUERY_LIMIT } from '#/foundations/build/appConstants'
import { convertListedDocument, type ListedDocument } from '#/lists/listedDocument'
import type { DocumentListDataSource } from '#/lists/listQuery'
import { useRowsBeyondScreen } from '#/lists/useRowsBeyondScreen'
import { globalState } from '#/store/state/globalState'
import { ListCell } from '#/ui/list/ListCell'
import { PullToRefresh } from '#/ui/list/PullToRefresh'
import { useOwnTouches } from '#/ui/list/useOwnTouches'
import { Spinner } from '#/ui/progress/Spinner'

export type DocumentListRef = FlashListRef<ListedDocument>

interface ListFooterProps {
  hasReachedEnd: boolean
  isFetching: boolean
  items: ListedDocument[]
}

/**
 * The omitted props are filled in here from the data source, so a caller can't set them against
 * it. The empty view and the footer are taken as components, not elements, because they are given
 * the loading state.
 */
interface DatabasePoweredDocumentListProps
  extends Omit<
    FlashListProps<ListedDocument>,
    'data' | 'refreshing' | 'onEndReached' | 'ListEmptyComponent' | 'ListFooterComponent'
  > {
  dataSource: DocumentListDataSource
  isRefreshing?: boolean
  /** Stands in the place of the rows while there are none, also before the first answer. */
  ListEmptyComponent?: ComponentType<{ isFetching: boolean }>
  ListFooterComponent?: ComponentType<ListFooterProps>
  /** Null until the count is known; a list in a given order has none. */
  onTotalItemCountUpdated?: (count: number | null) => void
  ref?: Ref<DocumentListRef>
}

/** Any part of a row makes it visible. */
const VIEWABILITY = { minimumViewTime: 50, viewAreaCoveragePercentThreshold: 0 }

/** A list that follows the library and loads as it is scrolled. */
export const DatabasePoweredDocumentList = memo(function DatabasePoweredDocumentList({
  dataSource,
  onTotalItemCountUpdated,
  ...rest
}: DatabasePoweredDocumentListProps) {
  // Without any settings the place counts as kept; it takes an explicit "disabled" to turn that
  // off.
  const { maintainVisibleContentPosition: steadying } = rest
  // As the list itself takes it.
  const getIsPlaceKept = () => !steadying?.disabled
  // The count is split off so that a new count alone changes no prop of the memoised rows.
  const { totalCount, ...source } = useDataSource(dataSource, getIsPlaceKept)
  // Runs after the render, for a changed count and also for a new callback, so a caller should
  // pass a stable function.
  useEffect(() => {
    onTotalItemCountUpdated?.(totalCount)
  }, [totalCount, onTotalItemCountUpdated])
  return <Rows {...rest} {...source} />
})

type RowsProps = Omit<DatabasePoweredDocumentListProps, 'dataSource' | 'onTotalItemCountUpdated'> &
  Omit<ReturnType<typeof useDataSource>, 'totalCount'>

/** Apart, so that they are not measured again when the list only begins to listen, or ends. */
const Rows = memo(function Rows({
  items,
  isFetching,
  hasLoadedOnce,
  hasReachedEnd,
  fetchMore,
  isRefreshing = false,
  onRefresh,
  ListEmptyComponent,
  ListFooterComponent = LoadingMoreFooter,
  contentContainerStyle,
  drawDistance,
  renderItem,
  onScrollBeginDrag,
  ref,
  ...rest
}: RowsProps) {
  // Before the first answer the list is empty without being known to be empty. Counting that as
  // waiting lets the empty view tell the two apart.
  const isAwaitingItems = isFetching || !hasLoadedOnce
  const beyondScreen = useRowsBeyondScreen(drawDistance)
  const ownTouches = useOwnTouches({ renderItem, onScrollBeginDrag })
  // Later props win over earlier ones: a caller may replace the keyboard setting, but not the
  // data, the keys or the loading at the end. More rows are asked for about two screen heights
  // before the end, and not while an answer is awaited, so that one request is not started on top
  // of another.
  return (
    <FlashList
      keyboardShouldPersistTaps="handled"
      {...rest}
      {...beyondScreen}
      {...ownTouches}
      ref={ref}
      data={items}
      keyExtractor={getId}
      CellRendererComponent={ListCell}
      refreshControl={
        onRefresh ? <PullToRefresh refreshing={isRefreshing} onRefresh={onRefresh} /> : undefined
      }
      onEndReachedThreshold={2}
      onEndReached={isAwaitingItems ? undefined : fetchMore}
      viewabilityConfig={VIEWABILITY}
      contentContainerStyle={[styles.content, contentContainerStyle]}
      ListEmptyComponent={ListEmptyComponent && <ListEmptyComponent isFetching={isAwaitingItems} />}
      ListFooterComponent={
        <ListFooterComponent hasReachedEnd={hasReachedEnd} isFetching={isFetching} items={items} />
      }
    />
  )
})

const getId = ({ id }: ListedDocument) => id

function useDataSource(
  { mangoQuery, sortedItemIds, fetchMoreItems }: DocumentListDataSource,
  getIsPlaceKept: () => boolean,
) {
  const isFocused = useIsFocused()
  const areServerUpdatesBeingApplied = globalState(
    (state) => state.areServerUpdatesBeingAppliedToForeground,
  )
  // Never goes back to false while the list is mounted, even when the data source changes.
  const [hasLoadedOnce, setHasLoadedOnce] = useState(false)

  // Present only for a query whose order was made by hand. An order without entries has the length
  // 0, and then the usual page size is used.
  const manualOrder = useMemo(() => mangoQuery && getManualOrder(mangoQuery), [mangoQuery])
  const [foundItems, found] = useFindInfinite<ListedDocument>('documents', mangoQuery, {
    // An order made by hand is known only here, so all of its documents have to be there.
    pageSize: manualOrder?.length || DEFAULT_MANGO_QUERY_LIMIT,
    // The first rows may come at once, whatever else goes on.
    areSubscriptionsPaused: !isFocused || (areServerUpdatesBeingApplied && hasLoadedOnce),
    getIsPlaceKept,
    convertStoredDocument: convertListedDocument,
  })
  // Both hooks are called in every render, as React demands, though just one result is used below.
  const [givenItems, given] = useFindByIds<ListedDocument>('documents', sortedItemIds, {
    convertStoredDocument: convertListedDocument,
  })

  // Each document is placed by its index in the order: for the order b, a, the found rows a, b
  // become b, a. An id that is not in the order has the index -1 and comes first.
  const sortedItems = useMemo(
    () => (manualOrder ? sortBy(foundItems, ({ id }) => manualOrder.indexOf(id)) : foundItems),
    [manualOrder, foundItems],
  )

  // An empty list of ids still counts as given: it shows no rows and does not fall back to the
  // query.
  const items = sortedItemIds ? givenItems : sortedItems
  const { isFetching } = sortedItemIds ? given : found
  // Set during the render, so React renders again at once, before the rows are drawn with the old
  // value. The check on hasLoadedOnce keeps this from looping.
  if (!isFetching && !hasLoadedOnce) {
    setHasLoadedOnce(true)
  }

  const { hasReachedEnd, totalCount } = found
  // A source with its own way to load more takes precedence over the query's next page.
  const fetchMore = fetchMoreItems ?? found.fetchMore
  return { items, isFetching, hasLoadedOnce, hasReachedEnd, totalCount, fetchMore }
}

/**
 * Appears only below rows that are already there. While there are none, the empty view shows the
 * loading instead.
 */
function LoadingMoreFooter({ hasReachedEnd, isFetching, items }: ListFooterProps) {
  if (!isFetching || hasReachedEnd || items.length === 0) {
    return null
  }
  return (
    <View style={styles.footer}>
      <Spinner size={24} />
    </View>
  )
}

const styles = StyleSheet.create({
  content: { paddingBottom: 150 },
  footer: { width: '100%', alignItems: 'center' },
})
