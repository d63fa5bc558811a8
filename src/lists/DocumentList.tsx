/*
 * Dresses the database list for the document screens: it adds the rows, the header, the empty view
 * and what happens on scrolling. Each scroll event goes to the code that steadies the rows, to a
 * remembered offset and to the animated value that the header follows. Rows that stay in view have
 * their content fetched ahead, and a drag takes the focus off the current document. What the rows
 * have in common is put into one object, built again only when a part of it changes.
 */
import { type RouteProp, useRoute } from '@react-navigation/native'
import type { ListRenderItem, ViewToken } from '@shopify/flash-list'
import { debounce } from 'lodash-es'
import { type ReactElement, type RefObject, useCallback, useMemo, useRef } from 'react'
import {
  type Animated,
  Keyboard,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
} from 'react-native'
import { FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import type { SortRule } from '#/foundations/stateTypes'
import { useDocumentListScrollRef } from '#/lists/activeDocumentList'
import {
  DatabasePoweredDocumentList,
  type DocumentListRef,
} from '#/lists/DatabasePoweredDocumentList'
import { EmptyDocumentList } from '#/lists/EmptyDocumentList'
import { type ListedDocument, useOpenListedDocument } from '#/lists/listedDocument'
import type { DocumentListDataSource } from '#/lists/listQuery'
import { DocumentRowItem, type RowSurroundings } from '#/lists/row/DocumentRowItem'
import { RowSeparator } from '#/lists/row/RowSeparator'
import { useListInBrowser } from '#/lists/useListInBrowser'
import { saveSearchField } from '#/store/lists/recentSearches'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { fetchDocumentContent } from '#/store/syncingCalls'
import { setFocusedDocumentId } from '#/store/transientState'
import { isMotionOn } from '#/store/window/animationTiming'
import { PageSubHeader } from '#/ui/header/PageSubHeader'
import { useSteadyRows } from '#/ui/list/useSteadyRows'
import type { DocumentListRouteParams } from '#/ui/routes'
import type { Drawing } from '#/ui/SvgIcon'
import { useFontScale } from '#/ui/text/fontScale'

/**
 * Counted from the last change of the visible rows, so rows that rush past in a quick scroll are
 * not fetched.
 */
const PREFETCH_DELAY_MS = 200
/**
 * Typed as plain strings so that any route name can be looked up in it.
 */
const SEEN_TABS: string[] = [FeedDocumentLocation.Seen, FilteredViewScreen.SplitBySeenStatusSeen]

export interface DocumentListProps {
  dataSource: DocumentListDataSource
  /** Says which of its dates a row shows. */
  currentSortRule?: SortRule
  refreshing?: boolean
  onRefresh?: () => void
  isFeedView?: boolean
  isSplitBySeen?: boolean
  isNewFeedTab?: boolean
  searchValue?: string
  shouldShowSearchMatches?: boolean
  /** Follows the list; its header grows and shrinks with it. */
  listScrollValue: Animated.Value
  listRef: RefObject<DocumentListRef | null>
  headerTitle?: string
  headerIcon?: Drawing | null
  routeName?: string
  /** In place of the large title. */
  listHeaderComponent?: ReactElement | null
  showListHeader?: boolean
  /** Null until it is known. */
  matchedDocumentsCount?: number | null
  onTotalItemCountUpdated?: (count: number | null) => void
}

export function DocumentList({
  dataSource,
  currentSortRule,
  refreshing,
  onRefresh,
  isFeedView = false,
  isSplitBySeen = false,
  isNewFeedTab = false,
  searchValue,
  shouldShowSearchMatches = false,
  listScrollValue,
  listRef,
  headerTitle = '',
  headerIcon,
  routeName,
  listHeaderComponent,
  showListHeader = true,
  matchedDocumentsCount = null,
  onTotalItemCountUpdated,
}: DocumentListProps) {
  useDocumentListScrollRef(listRef)
  useListInBrowser(listRef, leaveFocusedDocument)
  const fontScale = useFontScale()

  // A ref and not state: it changes with each scroll event, and none of these should cause a
  // render.
  const offset = useRef(0)
  const { maintainVisibleContentPosition, onScroll } = useSteadyRows()
  const noteOffset = useCallback(
    (event: NativeSyntheticEvent<NativeScrollEvent>) => {
      // The list takes a single scroll handler, so the one from useSteadyRows has to be called
      // from here or it would miss the events.
      onScroll(event)
      offset.current = event.nativeEvent.contentOffset.y
      listScrollValue.setValue(offset.current)
    },
    [listScrollValue, onScroll],
  )
  // The list scrolls to absolute offsets, so the distance is added to the last one noted: at 300,
  // a distance of 120 leads to 420. Nothing happens while no list is mounted.
  const scrollDown = useCallback(
    (distance: number) =>
      listRef.current?.scrollToOffset({
        offset: offset.current + distance,
        animated: isMotionOn(),
      }),
    [listRef],
  )

  // Made once for the life of the component. A new debounced function in each render would have
  // its own timer, and calls from before and after the render would no longer replace each other.
  // Of several calls in a row, the last one's rows are fetched.
  const prefetchContent = useMemo(
    () =>
      debounce(
        ({ viewableItems }: { viewableItems: ViewToken<ListedDocument>[] }) =>
          fetchDocumentContent(viewableItems.map(({ item }) => item.id)),
        PREFETCH_DELAY_MS,
      ),
    [],
  )

  const openListedDocument = useOpenListedDocument()
  const openDocument = useCallback(
    async (document: ListedDocument) => {
      // The search is saved after the document has opened, so a failed opening leaves no entry,
      // and saving does not hold up the opening.
      await openListedDocument(document)
      if (searchValue) {
        await saveSearchField(searchValue, { userInteraction: 'tap' })
      }
    },
    [openListedDocument, searchValue],
  )
  const { name, params } = useRoute<RouteProp<Record<string, DocumentListRouteParams>>>()
  // A route name in the params goes before the screen's own name, which is used when the params
  // have none.
  const isSeenTab = SEEN_TABS.includes(params?.routeName || name)
  // The rows share this one object, so a new one reaches them all. A field added to it must also
  // be added to the dependencies, or rows go on with the old value. Seen rows are faded only in
  // the tab for new items, and there only in a feed or a list split by seen status.
  const renderItem: ListRenderItem<ListedDocument> = useMemo(() => {
    const surroundings: RowSurroundings = {
      fontScale,
      currentSortRule,
      isFeedOrSplitBySeen: isFeedView || isSplitBySeen,
      isSeenTab,
      areSeenRowsFaded: isNewFeedTab && (isFeedView || isSplitBySeen),
      shouldShowSearchMatches,
      listQuery: dataSource.mangoQuery,
      openDocument,
      scrollDown,
    }
    return ({ item }) => <DocumentRowItem item={item} surroundings={surroundings} />
  }, [
    fontScale,
    currentSortRule,
    isFeedView,
    isSplitBySeen,
    isSeenTab,
    isNewFeedTab,
    shouldShowSearchMatches,
    dataSource.mangoQuery,
    openDocument,
    scrollDown,
  ])

  // An element from the caller replaces the title; null does not suppress it, showListHeader does.
  // An unknown count is null and not 0, so the title shows until the count is known to be zero.
  const header =
    listHeaderComponent ??
    (showListHeader ? (
      <PageSubHeader
        listScrollValue={listScrollValue}
        title={headerTitle}
        titleIcon={headerIcon}
        routeName={routeName}
        documentListLength={matchedDocumentsCount}
        showDocumentCounts
        isHeaderHidden={matchedDocumentsCount === 0}
      />
    ) : null)

  return (
    <DatabasePoweredDocumentList
      ref={listRef}
      dataSource={dataSource}
      isRefreshing={refreshing}
      onRefresh={onRefresh}
      onTotalItemCountUpdated={onTotalItemCountUpdated}
      renderItem={renderItem}
      ItemSeparatorComponent={RowSeparator}
      ListHeaderComponent={header}
      ListEmptyComponent={EmptyDocumentList}
      onScroll={noteOffset}
      scrollEventThrottle={15}
      maintainVisibleContentPosition={maintainVisibleContentPosition}
      onScrollBeginDrag={leaveFocusedDocument}
      onViewableItemsChanged={prefetchContent}
    />
  )
}

/**
 * Serves both the start of a drag and useListInBrowser, and needs nothing from the component, so
 * it lives outside and keeps one identity across renders.
 */
function leaveFocusedDocument() {
  if (globalState.getState().cmdPalette.isOpen) {
    // The finger that opened a row's menu moves on: the menu still acts on that row.
    return
  }
  Keyboard.dismiss()
  // Not awaited, so that scrolling does not wait for the change of focus.
  void setFocusedDocumentId(null, { userInteraction: 'scroll' })
}
