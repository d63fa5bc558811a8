/*
 * Shows the search screen: a header with the field, and below it one of several bodies, chosen by
 * the text, the focus of the field and the result. useDocumentSearch holds the text and what was
 * found; the header changes the text, and the result list asks for more rows through the same
 * object. While the home page shows, the saved views are counted and put in order. Two effects,
 * which run only while the screen has focus, keep the app's focused document and list query in
 * step with the results.
 */
import { useFocusEffect } from '@react-navigation/native'
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { ScrollView, StyleSheet, type TextInput, View } from 'react-native'
import { BottomPillLoadingIndicator } from '#/library/BottomPillLoadingIndicator'
import { FilteredViewsList } from '#/library/search/FilteredViewsList'
import { orderViews } from '#/library/search/orderViews'
import { RecentSearches } from '#/library/search/RecentSearches'
import { SearchHeader } from '#/library/search/SearchHeader'
import { TrashNavigationItem } from '#/library/search/TrashNavigationItem'
import { type DocumentSearch, useDocumentSearch } from '#/library/search/useDocumentSearch'
import { useViewCounts } from '#/library/search/useViewCounts'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'
import { DocumentList } from '#/lists/DocumentList'
import { useNewScrollValue } from '#/lists/ListScrollValueContext'
import { useNavigationBarColors } from '#/lists/tabs/useNavigationBarColors'
import { useTabPress } from '#/lists/tabs/useTabPress'
import { useRefresh } from '#/lists/useRefresh'
import type { SearchResult } from '#/search/documentSearchEngine'
import { setFocusedDocumentListQuery } from '#/store/lists/focusedList'
import { useSavedFilteredViews } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { PullToRefresh } from '#/ui/list/PullToRefresh'
import type { SearchStackParams } from '#/ui/routes'
import { keepFieldFocus } from '#/ui/text/keepFieldFocus'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

type DocumentSearchContainerProps = NativeStackScreenProps<
  SearchStackParams,
  'DocumentSearchContainer'
>

/** Searches the library; before anything is typed, offers earlier searches and the saved views. */
export function DocumentSearchContainer({ route, navigation }: DocumentSearchContainerProps) {
  const styles = useStyleWithTheme(makeStyles)
  const search = useDocumentSearch(route.params?.q ?? '')
  const { searchQuery, setSearchQuery, searchResult, isLoadingSearchResults } = search
  const [isFieldFocused, setIsFieldFocused] = useState(false)
  const recentSearches = useRecentSearches()
  // Focusing the empty field is enough to leave the home page: the views go, and only the recent
  // searches stay. Blurring it without typing brings the home page back.
  const isHomeShown = searchQuery === '' && !isFieldFocused
  // Counting is active only while the views can be seen, so it doesn't compete with a search that
  // is being typed.
  const { views, counts } = useViewsInOrder(isHomeShown)

  useFocusedResult(searchResult)
  useNavigationBarColors()
  const field = useRef<TextInput>(null)
  // The field may not be mounted when the tab is pressed, hence the optional call.
  useTabPress(navigation, () => field.current?.focus())

  // The order of the checks matters: each one relies on those before it having failed.
  const renderBody = () => {
    if (isHomeShown) {
      return (
        <HomePage isRefreshing={counts.isRefreshing} onRefresh={counts.refresh}>
          <RecentSearches
            searches={recentSearches}
            onPress={setSearchQuery}
            style={styles.recentSearchesAtHome}
          />
          <FilteredViewsList
            views={views}
            viewsCountMap={counts.viewsCountMap}
            viewBeingCounted={counts.viewBeingCounted}
          />
          <TrashNavigationItem />
        </HomePage>
      )
    }
    // An empty text gets here only with the field in focus, as the home page has taken the other
    // case.
    if (searchQuery === '') {
      return (
        <RecentSearches
          searches={recentSearches}
          onPress={setSearchQuery}
          style={styles.recentSearches}
        />
      )
    }
    // Rows are looked at before the loading state, so the previous result stays on screen while a
    // newer text is being searched, instead of flashing to an empty body.
    if (searchResult && searchResult.rows.length > 0) {
      return <Results search={search} searchResult={searchResult} />
    }
    // Nothing is shown until the answer is in; otherwise a first search would claim to have found
    // nothing while it still runs.
    return isLoadingSearchResults ? null : (
      <ThemedText style={styles.nothingFound}>No results found</ThemedText>
    )
  }

  return (
    <QVSafeAreaView style={styles.screen} {...keepFieldFocus}>
      <SearchHeader
        search={search}
        fieldRef={field}
        isFieldFocused={isFieldFocused}
        onFieldFocusChanged={setIsFieldFocused}
      />
      <View style={styles.body}>{renderBody()}</View>
      {counts.isPillShown ? (
        <BottomPillLoadingIndicator hasFinishedLoadingStats={counts.hasFinishedCounts} />
      ) : null}
    </QVSafeAreaView>
  )
}

/**
 * The store may have no list yet, which counts as an empty one.
 */
function useRecentSearches(): string[] {
  const searches = globalState((state) => state.client.recentSearches)
  // The store keeps the newest last, and RecentSearches wants it first: ['owl', 'fox'] becomes
  // ['fox', 'owl']. The copy is needed because reverse() works in place and would turn round the
  // array in the store itself.
  return useMemo(() => [...(searches ?? [])].reverse(), [searches])
}

/** The saved views as the person has them sorted, and their counts. */
function useViewsInOrder(isActive: boolean) {
  const savedViews = useSavedFilteredViews({ excludeCategoryViews: true })
  const key = globalState((state) => state.client.sortViewsByKey)
  const order = globalState((state) => state.client.sortViewsByOrder)
  // Ordered without counts on purpose: this list is what gets counted, so it must not depend on
  // the counts, or each new count would change the input of the counting.
  const viewsToCount = useMemo(() => orderViews(savedViews, key, order), [savedViews, key, order])
  const counts = useViewCounts(viewsToCount, isActive)
  const { hasFinishedCounts, viewsCountMap } = counts
  // While counts are still coming in, the views keep the order in which they are counted, so no
  // row jumps under a finger. Once all are there, a sort by documents takes effect: views counted
  // as 1 and 5 swap places when the order is descending. For the other sort keys both orders are
  // the same.
  const views = useMemo(
    () => (hasFinishedCounts ? orderViews(savedViews, key, order, viewsCountMap) : viewsToCount),
    [savedViews, key, order, viewsToCount, hasFinishedCounts, viewsCountMap],
  )
  return { views, counts }
}

/**
 * Actions on documents go by the first result. Only while the screen shows: the lists of other tabs
 * leave no document in focus, and must not find one of ours.
 */
function useFocusedResult(searchResult: SearchResult | null): void {
  const focusedDocumentId = globalState((state) => state.focusedDocumentId)
  // Null without a result and also for a result with no rows.
  const firstId = searchResult?.rows[0]?.doc_id ?? null
  // Runs when the screen gains focus, and again while it has focus if the focused document or the
  // first result changes. A document already in focus is left alone, even when a new search puts
  // another one first; once that focus is cleared, the first result takes its place.
  useFocusEffect(
    useCallback(() => {
      if (!focusedDocumentId) {
        void setFocusedDocumentId(firstId, { userInteraction: null })
      }
    }, [focusedDocumentId, firstId]),
  )
  // Kept apart from the effect above, since its empty dependencies make it run once each time the
  // screen gains focus and not on every new result.
  useFocusEffect(
    useCallback(() => {
      // A result has no next document.
      void setFocusedDocumentListQuery(null)
    }, []),
  )
}

function HomePage({
  isRefreshing,
  onRefresh,
  children,
}: {
  isRefreshing: boolean
  onRefresh: () => void
  children: ReactNode
}) {
  // The inset is added to a fixed padding, so the last item can be scrolled clear of the bottom
  // edge: an inset of 34 makes 114.
  const { bottom } = useSafeAreaInsets()
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[homeStyles.content, { paddingBottom: 80 + bottom }]}
      refreshControl={<PullToRefresh refreshing={isRefreshing} onRefresh={onRefresh} />}
    >
      {children}
    </ScrollView>
  )
}

/**
 * Lists the rows found. The list gets the text that was really searched, not the one in the field,
 * because the matches it shows belong to the former while a newer search is still running.
 */
function Results({
  search: { searchQuery, executedSearchQuery, loadMoreResultRows },
  searchResult: { rows, totalCount },
}: {
  search: DocumentSearch
  searchResult: SearchResult
}) {
  const listRef = useRef<DocumentListRef>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies(searchQuery): each new text has its best results at the top
  useEffect(() => {
    // This goes by the text and not by the rows: a further page, or rows that are added to the
    // same search later, must not throw the person back to the top.
    listRef.current?.scrollToOffset({ offset: 0, animated: false })
  }, [searchQuery])
  const listScrollValue = useNewScrollValue()
  // The list works with ids in the order of the result. The object stays the same until the rows
  // or the loader change, so that other renders don't hand the list a new source.
  const dataSource = useMemo(
    () => ({
      sortedItemIds: rows.map(({ doc_id }) => doc_id),
      fetchMoreItems: loadMoreResultRows,
    }),
    [rows, loadMoreResultRows],
  )
  // Pulling down here is separate from the home page, where the same gesture refreshes the counts.
  const { isRefreshing, refresh } = useRefresh()
  return (
    <DocumentList
      dataSource={dataSource}
      listRef={listRef}
      listScrollValue={listScrollValue}
      showListHeader={false}
      searchValue={executedSearchQuery}
      shouldShowSearchMatches
      matchedDocumentsCount={totalCount}
      refreshing={isRefreshing}
      onRefresh={refresh}
    />
  )
}

const homeStyles = StyleSheet.create({
  content: { paddingTop: 16, paddingHorizontal: 16, gap: 24 },
})

/**
 * At home the recent searches are as high as their content, up to 208, and scroll inside the page,
 * so the views below stay within reach. With the field in focus they fill the whole body.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: theme.backgroundPrimary },
    body: { flex: 1, backgroundColor: theme.bgCanvas },
    recentSearchesAtHome: { maxHeight: 208, marginBottom: 10, flexGrow: 0 },
    recentSearches: { flex: 1, padding: 16 },
    nothingFound: { marginTop: 20, textAlign: 'center' },
  })
