/*
 * Describes what a document list shows and compiles that into a database query. The route's name
 * and parameters, together with a saved view if there is one, give the split, the filters and the
 * list's id. The description then leads to one of two compilers, one for the lists of a location
 * and one for written queries. Plain functions do this work, and the hooks around them add the
 * saved view and the feed from the store.
 */
import { useMemo } from 'react'
import { getFeed } from '#/documents/stateGetters'
import {
  convertQueryToDatabaseQuery,
  findMistakeInQuery,
  getLibraryDatabaseQuery,
} from '#/filters-compiler/convertQueryToDatabaseQuery'
import { type FilterQueryToken, getTokens } from '#/filters-compiler/parser'
import {
  getFeedIdFromTokens,
  getIsFilteringByOneTag,
  getQueryOfView,
  isFilteringBySingleFeedOrByFeedTrueAndSingleFeed,
} from '#/filters-compiler/viewConstants'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import {
  DocumentLocation,
  type FeedDocumentLocation,
  SplitByKey,
} from '#/foundations/documents/documentEnums'
import type { FilteredView, MangoQuery, RssFeed, SortRule } from '#/foundations/stateTypes'
import { capitalizeFirstLetter } from '#/foundations/text/text'
import { useSavedFilteredViewById } from '#/store/lists/libraryHooks'
import {
  FilteredViewScreen,
  getListId,
  SplitByScreenSplitByValue,
  splitByDocumentLocationScreens,
  splitBySeenScreens,
} from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import type { DocumentListRouteParams } from '#/ui/routes'

/** What the parameters of a document-list route say about the list that it shows. */

/** What a list shows: the live answer to a query, or documents in a given order. */
export type DocumentListDataSource =
  | { mangoQuery?: MangoQuery; sortedItemIds?: undefined; fetchMoreItems?: undefined }
  | { mangoQuery?: undefined; sortedItemIds: string[]; fetchMoreItems: () => void }

interface ListSplit {
  keyToSplitBy?: SplitByKey
  valueToSplitBy?: string
}

export function getSplit({
  savedView,
  currentRouteName,
  isDigestView = false,
  isFilteredView = false,
}: {
  savedView?: FilteredView
  currentRouteName: string
  isDigestView?: boolean
  isFilteredView?: boolean
}): ListSplit {
  // The view decides what to split by, but the tab decides the value. A view split by seen on a
  // tab without a split therefore has a key and no value.
  const split = getSplitOfRoute(currentRouteName, isDigestView && isFilteredView)
  return savedView?.splitBy ? { ...split, keyToSplitBy: savedView.splitBy } : split
}

function getSplitOfRoute(routeName: string, isFilteredDigest: boolean): ListSplit {
  // Comes first, so a filtered digest shows what is unseen whatever its route is called.
  if (isFilteredDigest) {
    return {
      keyToSplitBy: SplitByKey.Seen,
      valueToSplitBy: FilteredViewScreen.SplitBySeenStatusUnseen,
    }
  }
  // The cast checks nothing: a name that is in neither list of screens falls through to an empty
  // split.
  const screen = routeName as FilteredViewScreen
  if (splitBySeenScreens.includes(screen)) {
    return { keyToSplitBy: SplitByKey.Seen, valueToSplitBy: SplitByScreenSplitByValue[screen] }
  }
  if (splitByDocumentLocationScreens.includes(screen)) {
    return {
      keyToSplitBy: SplitByKey.DocumentLocation,
      valueToSplitBy: SplitByScreenSplitByValue[screen],
    }
  }
  return {}
}

export function useKeyAndValueToSplitBy({
  filteredViewId,
  ...route
}: {
  filteredViewId?: string
  currentRouteName: string
  isDigestView?: boolean
  isFilteredView?: boolean
}): ListSplit {
  const savedView = useSavedFilteredViewById(filteredViewId)
  // The rest object is new on each render, so the memo depends on its parts.
  const { currentRouteName, isDigestView, isFilteredView } = route
  return useMemo(
    () => getSplit({ savedView, currentRouteName, isDigestView, isFilteredView }),
    [savedView, currentRouteName, isDigestView, isFilteredView],
  )
}

export interface DocumentListData extends ListSplit {
  /** Names the list; its sort rules are stored under it. */
  listId: string
  /**
   * The name among the route's parameters if there is one, otherwise that of the screen itself.
   */
  routeName: string
  isFilteringByOneRss: boolean
  isFilteringByOneTag: boolean
  currentFeed: RssFeed | null
  /** Only for the lists of a location; the names of other tabs match no document. */
  filterByDocumentLocation?: DocumentLocation
  filterByFeedDocumentLocation?: FeedDocumentLocation
  /** Empty for the lists of a location. */
  currentQuery: string
  isSplitBySeen: boolean
  /** What is seen meanwhile stays until the list is refreshed. */
  isViewWhereSeenItemsRemain: boolean
}

export function describeDocumentList({
  routeParams,
  routeName: ownRouteName,
  savedView,
}: {
  routeParams: DocumentListRouteParams
  routeName: string
  savedView?: FilteredView
}): Omit<DocumentListData, 'currentFeed'> & { feedId: string } {
  const { digestView, filterQuery, isFeedView, isFilteredView } = routeParams
  // A list shown inside another screen can pass on the name of the tab it stands for; an empty
  // name counts as none.
  const routeName = routeParams.routeName || ownRouteName
  const split = getSplit({
    savedView,
    currentRouteName: routeName,
    isDigestView: digestView,
    isFilteredView,
  })

  // The saved view's query wins over the one in the route. The stored text may have escapes, which
  // are gone here: tag%3Aa becomes tag:a.
  const currentQuery = getQueryOfView(savedView) || filterQuery || ''
  // Outside filtered views there are no tokens, so the checks for a single feed or tag below find
  // none.
  const tokens = isFilteredView ? getTokens(currentQuery) : []

  // This also holds for a view whose id finds nothing, if the route has no query. Its tab name
  // then becomes the location, and the list stays empty.
  const isLocationList = !savedView && !filterQuery
  const filterByDocumentLocation = isLocationList
    ? ((isFeedView ? DocumentLocation.Feed : routeName) as DocumentLocation)
    : undefined
  // In the feed the route name is the tab, such as unseen. A filtered digest is left out, because
  // its split already says what is unseen.
  const filterByFeedDocumentLocation =
    isFeedView && !(digestView && isFilteredView)
      ? (routeName as FeedDocumentLocation) || undefined
      : undefined

  // Decides whether seen items remain only where isFeedView is missing; an explicit false there
  // wins even over a split by seen.
  const isSplitBySeen = split.keyToSplitBy === SplitByKey.Seen
  // The list id is built from the same filters and split as the description, so each tab has its
  // own sort rules. A query with a mistake is left out of it.
  return {
    ...split,
    routeName,
    currentQuery,
    filterByDocumentLocation,
    filterByFeedDocumentLocation,
    isFilteringByOneRss: isFilteringBySingleFeedOrByFeedTrueAndSingleFeed({ filterTokens: tokens }),
    isFilteringByOneTag: getIsFilteringByOneTag(tokens),
    feedId: getFeedIdFromTokens(tokens),
    isSplitBySeen,
    isViewWhereSeenItemsRemain: isFeedView ?? isSplitBySeen,
    listId: getListId({
      filter:
        isFilteredView && !findMistakeInQuery(currentQuery) ? { query: currentQuery } : undefined,
      filterByDocumentLocation,
      filterByFeedDocumentLocation,
      splitByKey: split.keyToSplitBy,
      splitByValue: split.valueToSplitBy,
    }),
  }
}

/** Follows the saved view and the feed that the list shows. */
export function useDocumentListDataFromParams({
  routeParams,
  routeName,
}: {
  routeParams: DocumentListRouteParams
  routeName: string
}): DocumentListData {
  const savedView = useSavedFilteredViewById(routeParams.filteredViewId)
  // The feed's id is taken out of the result, as it only serves to look up the feed below.
  const { feedId, ...data } = useMemo(
    () => describeDocumentList({ routeParams, routeName, savedView }),
    [routeParams, routeName, savedView],
  )
  // Read through the store's hook and outside the memo, so a change to the feed, such as a new
  // name, reaches the list without describing it again.
  const currentFeed = globalState((state) => getFeed(feedId, state))
  return { ...data, currentFeed }
}

/** Nothing when the query doesn't compile. */
export function getDocumentListQuery({
  list,
  sortRule,
  seenThreshold,
  isDigestView,
}: {
  list: Pick<
    DocumentListData,
    | 'currentQuery'
    | 'filterByDocumentLocation'
    | 'filterByFeedDocumentLocation'
    | 'keyToSplitBy'
    | 'valueToSplitBy'
  >
  sortRule: SortRule
  /** When the list was opened or refreshed: seen or unseen from then on, a document stays. */
  seenThreshold: number
  isDigestView?: boolean
}): MangoQuery | undefined {
  const { filterByDocumentLocation, filterByFeedDocumentLocation } = list
  const sortRules = [sortRule]
  // A location takes precedence, and the query and split are then ignored. Both compilers get the
  // threshold less one: for a list opened at 1000 it is 999, so a document first opened at 1000
  // still counts as unseen.
  const { mangoQuery } = filterByDocumentLocation
    ? getLibraryDatabaseQuery({
        filterByDocumentLocation,
        filterByFeedDocumentLocation,
        firstOpenedBefore: seenThreshold - 1,
        sortRules,
        isDigestView,
      })
    : convertQueryToDatabaseQuery({
        query: list.currentQuery,
        sortRules,
        splitBy: list.keyToSplitBy,
        splitByValue: list.valueToSplitBy,
        seenStatusChangedAtThreshold: seenThreshold - 1,
        isDigestView,
      })
  return mangoQuery
}

type MaybeTokens = FilterQueryToken[] | null | undefined

/** Empty unless the query selects exactly one feed. */
export const useFeedIdFromTokens = (tokens: MaybeTokens): string =>
  useMemo(() => getFeedIdFromTokens(tokens), [tokens])

export const getUIFriendlyNameFromFeedDocumentLocation = (location: FeedDocumentLocation): string =>
  capitalizeFirstLetter(location)

/** The title of a tab of a saved view or of a query. */
export function getUIFriendlyNameFromFilteredViewScreen(
  screen: FilteredViewScreen,
  documentLocations: DocumentLocation[],
): string {
  // Undefined for a tab without a split, which the fallback below relies on.
  const value = SplitByScreenSplitByValue[screen]
  if (splitBySeenScreens.includes(screen)) {
    return getUIFriendlyNameFromFeedDocumentLocation(value as FeedDocumentLocation)
  }
  // The feed is skipped, since such a tab is named after a place in the library: later, shortlist
  // and archive give Later.
  const firstLocation = documentLocations.find((it) => it !== DocumentLocation.Feed)
  return getUIFriendlyNameForDocumentLocation((value ?? firstLocation) as DocumentLocation)
}
