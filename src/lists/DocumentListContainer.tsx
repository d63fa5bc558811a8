/*
 * Turns the parameters of a route into one compiled query and shows its rows, under a page header
 * or through a digest pager. Parameters and saved view give the list data; this, the sort rule and
 * the seen threshold give the query, which is then held steady so that a render with an equal
 * query hands the rows the same data source. The seen threshold is state shared by two gestures: a
 * tab press renews it, and so does a refresh where seen items remain. The scroll value links rows,
 * header and, while the screen has focus, the value taken from context.
 */
import { type NavigationProp, type ParamListBase, useFocusEffect } from '@react-navigation/native'
import { isEqual } from 'lodash-es'
import { type ComponentType, useCallback, useContext, useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { selectsDeleted } from '#/filters-compiler/selectors'
import { isEmptyRssFolder } from '#/filters-compiler/viewConstants'
import { FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import type { MangoQuery, RssFeed } from '#/foundations/stateTypes'
import { useTimeForQuery } from '#/foundations/useTime'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'
import { DocumentList } from '#/lists/DocumentList'
import { DocumentListHeaderButtons } from '#/lists/DocumentListHeaderButtons'
import { EmptyDocumentList } from '#/lists/EmptyDocumentList'
import { ListScrollValueContext, useNewScrollValue } from '#/lists/ListScrollValueContext'
import {
  type DocumentListDataSource,
  getDocumentListQuery,
  useDocumentListDataFromParams,
} from '#/lists/listQuery'
import { getListTitle } from '#/lists/listTitle'
import { OpenDrawerButton } from '#/lists/OpenDrawerButton'
import { useNavigationBarColors } from '#/lists/tabs/useNavigationBarColors'
import { useTabPress } from '#/lists/tabs/useTabPress'
import { useFocusedList } from '#/lists/useFocusedList'
import { useRefresh } from '#/lists/useRefresh'
import { useSeenThreshold } from '#/lists/useSeenThreshold'
import { isChangedByReading, useSteadyOrder } from '#/lists/useSteadyOrder'
import { useCurrentSortRule, useSavedFilteredViewById } from '#/store/lists/libraryHooks'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { isMotionOn } from '#/store/window/animationTiming'
import { PageHeader } from '#/ui/header/PageHeader'
import type { DocumentListRouteParams } from '#/ui/routes'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/**
 * One object for every route without parameters, so `params` keeps its identity between renders
 * instead of being a new `{}` each time.
 */
const NO_PARAMS: DocumentListRouteParams = {}

export interface DigestPagerProps {
  dataSource: DocumentListDataSource
  isRefreshing: boolean
  onRefresh: () => void
  title?: string
}

/**
 * Only `route` and `navigation` are required. `DigestPager` has an effect only together with the
 * `digestView` parameter.
 */
export interface DocumentListContainerProps {
  /** Takes the place of header and rows in a digest. */
  DigestPager?: ComponentType<DigestPagerProps>
  route: { name: string; params?: DocumentListRouteParams }
  navigation: NavigationProp<ParamListBase>
}

/** The screen of one document list: a location, a tab of the feed, a saved view or a query. */
export function DocumentListContainer({
  route,
  navigation,
  DigestPager,
}: DocumentListContainerProps) {
  const params = route.params ?? NO_PARAMS
  const { digestView, filteredViewId, isFeedView } = params
  const styles = useStyleWithTheme(makeStyles)
  const savedView = useSavedFilteredViewById(filteredViewId)
  const list = useDocumentListDataFromParams({ routeParams: params, routeName: route.name })
  const sortRule = useCurrentSortRule({
    filterByDocumentLocation: list.filterByDocumentLocation,
    filterByFeedDocumentLocation: list.filterByFeedDocumentLocation,
    listId: list.listId,
    isDigestView: digestView,
    sortRules: savedView?.sortRules,
  })
  const [seenThreshold, renewSeenThreshold] = useSeenThreshold()
  // It is not handed to the query builder. It stands among the dependencies below, so that a
  // change of it alone is enough to compile the query again.
  const time = useTimeForQuery(list.currentQuery)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads these members of the list, and "today" is another day by then
  const compiledQuery = useMemo(
    () => getDocumentListQuery({ list, sortRule, seenThreshold, isDigestView: digestView }),
    [
      list.currentQuery,
      list.filterByDocumentLocation,
      list.filterByFeedDocumentLocation,
      list.keyToSplitBy,
      list.valueToSplitBy,
      sortRule,
      seenThreshold,
      digestView,
      time,
    ],
  )
  // Compiling can give a new object with the same content, or nothing at all. Neither may reach
  // the rows, so what follows uses this held query and not `compiledQuery`.
  const lastGoodQuery = useLastGoodQuery(compiledQuery)
  const isEmptyFolder = isEmptyRssFolder(savedView)
  // A feed folder that is empty passes undefined here in place of its query, even if an earlier
  // query is still held. The second argument is true only in a digest whose sort rule is one that
  // reading changes.
  const mangoQuery = useSteadyOrder(
    isEmptyFolder ? undefined : lastGoodQuery,
    Boolean(digestView) && isChangedByReading(sortRule),
  )
  // The wrapper is memoized because a literal in the markup would be a new object at every render,
  // though the query in it had not changed.
  const dataSource = useMemo(() => ({ mangoQuery }), [mangoQuery])

  // What lies in the Trash can only be restored.
  const isOfTrash = useMemo(() => selectsDeleted(mangoQuery?.selector ?? {}), [mangoQuery])
  // For a query of the Trash this hook gets null, while the rows below still run the same query
  // through `dataSource`.
  useFocusedList({ list, params, mangoQuery: isOfTrash ? null : mangoQuery, savedView })
  useNavigationBarColors({ isEnabled: !digestView })

  const listRef = useRef<DocumentListRef>(null)
  const scrollValue = useNewScrollValue()
  useSharedScrollValue(scrollValue)
  // The threshold is renewed even when there is nothing to scroll: the ref is null while the empty
  // state or the digest pager takes the place of the rows, and the optional call then does
  // nothing.
  useTabPress(navigation, () => {
    renewSeenThreshold()
    listRef.current?.scrollToOffset({ offset: 0, animated: isMotionOn() })
  })

  const { isRefreshing, refresh: fetchNews } = useRefresh()
  // It serves both the digest pager and the rows. In views where seen items do not remain, a
  // refresh fetches but leaves the threshold as it was.
  const refresh = useCallback(() => {
    fetchNews()
    if (list.isViewWhereSeenItemsRemain) {
      renewSeenThreshold()
    }
  }, [fetchNews, renewSeenThreshold, list.isViewWhereSeenItemsRemain])

  // Null until the rows report a total. The number then goes up to the header and back down to the
  // rows as `matchedDocumentsCount`.
  const [documentListLength, setDocumentListLength] = useState<number | null>(null)
  const { title, titleIcon, routeName, isAlwaysShown } = getListTitle({ params, list, savedView })

  // This return has to stay below the hooks, since React needs the same hooks in the same order at
  // every render. A digest without a `DigestPager` falls through to the ordinary header and rows.
  if (digestView && DigestPager) {
    return (
      <DigestPager
        title={params.digestTitle}
        dataSource={dataSource}
        isRefreshing={isRefreshing}
        onRefresh={refresh}
      />
    )
  }
  return (
    <QVSafeAreaView style={styles.screen}>
      <PageHeader
        title={title}
        titleIcon={titleIcon}
        routeName={routeName}
        listScrollValue={scrollValue}
        alwaysShowHeaderTitle={isAlwaysShown}
        documentListLength={documentListLength}
        showDocumentCounts={!isEmptyFolder}
        canGoBack={params.canGoBack}
        previousViewName={params.previousViewName}
        isLeftAction={params.previousRouteName === 'FilterQuerySheet'}
        leftButton={
          params.isLibraryView || isFeedView ? <OpenDrawerButton navigation={navigation} /> : null
        }
      >
        <DocumentListHeaderButtons list={list} params={params} savedView={savedView} />
      </PageHeader>
      {mangoQuery ? (
        <DocumentList
          dataSource={dataSource}
          currentSortRule={sortRule}
          headerTitle={title}
          headerIcon={titleIcon}
          routeName={routeName}
          isFeedView={Boolean(isFeedView)}
          isNewFeedTab={isUnseenTab(list.routeName)}
          isSplitBySeen={list.isSplitBySeen}
          listRef={listRef}
          listScrollValue={scrollValue}
          refreshing={isRefreshing}
          onRefresh={refresh}
          matchedDocumentsCount={documentListLength}
          onTotalItemCountUpdated={setDocumentListLength}
          showListHeader={!isAlwaysShown}
          listHeaderComponent={
            list.isFilteringByOneRss ? <FeedDescription feed={list.currentFeed} /> : null
          }
        />
      ) : (
        <EmptyDocumentList isFetching={false} />
      )}
    </QVSafeAreaView>
  )
}

const isUnseenTab = (routeName: string): boolean =>
  routeName === FeedDocumentLocation.New || routeName === FilteredViewScreen.SplitBySeenStatusUnseen

/** An equal query stays the same object, and one that stops compiling leaves the last one in force. */
function useLastGoodQuery(query: MangoQuery | undefined): MangoQuery | undefined {
  // A ref and not state: a new query is returned in the very render that brings it, with no second
  // render to follow.
  const held = useRef(query)
  // Given A, then an equal copy of A, then undefined, then B, the hook returns A, A, A and B.
  // Before the first query that compiles it returns undefined.
  if (query && !isEqual(query, held.current)) {
    held.current = query
  }
  return held.current
}

/** The tab bar below follows the list that shows. */
function useSharedScrollValue(scrollValue: ReturnType<typeof useNewScrollValue>): void {
  const sharedScrollValue = useContext(ListScrollValueContext)
  // The callback is memoized because `useFocusEffect` runs its effect again for each new function,
  // which would drop and add the listener at every render.
  useFocusEffect(
    useCallback(() => {
      const id = scrollValue.addListener(({ value }) => sharedScrollValue.setValue(value))
      // Runs on blur as well as on unmount. Without it a list out of sight would go on writing to
      // the shared value, against the one in focus.
      return () => scrollValue.removeListener(id)
    }, [scrollValue, sharedScrollValue]),
  )
}

function FeedDescription({ feed }: { feed: RssFeed | null }) {
  const styles = useStyleWithTheme(makeStyles)
  // Covers a missing feed and an empty description alike, so that the block of fixed height leaves
  // no gap above the rows.
  if (!feed?.description) {
    return null
  }
  return (
    <View style={styles.feedDescription}>
      <ThemedText
        secondary
        size={13}
        numberOfLines={2}
        ellipsizeMode="tail"
        style={styles.feedDescriptionText}
      >
        {feed.description}
      </ThemedText>
    </View>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    // A drag over the list is a swipe, not a selection of its texts.
    screen: { flex: 1, backgroundColor: theme.backgroundPrimary, userSelect: 'none' },
    feedDescription: {
      height: 52,
      paddingHorizontal: 16,
      alignItems: 'center',
      justifyContent: 'center',
    },
    feedDescriptionText: { textAlign: 'center' },
  })
