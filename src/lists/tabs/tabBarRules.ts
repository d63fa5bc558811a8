import {
  type DocumentLocation,
  FeedDocumentLocation,
  SplitByKey,
} from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import {
  FilteredViewScreen,
  SplitByScreenSplitByValue,
  splitBySeenScreens,
} from '#/store/lists/sortRules'

/** Which tabs a group of document lists offers. */

/** Saved views have a route for every split; only those of their own split are offered. */
export function isRouteOffered({
  routeName,
  keyToSplitBy,
  isFeedView,
  documentLocations,
}: {
  routeName: string
  keyToSplitBy?: string
  isFeedView: boolean
  documentLocations: DocumentLocation[]
}): boolean {
  const screen = routeName as FilteredViewScreen
  switch (keyToSplitBy) {
    case undefined:
      return (isFeedView ? Object.values(FeedDocumentLocation) : documentLocations).some(
        (location) => location === routeName,
      )
    case SplitByKey.DocumentLocation:
      return documentLocations.some((location) => location === SplitByScreenSplitByValue[screen])
    case SplitByKey.Seen:
      return splitBySeenScreens.includes(screen)
    default:
      return screen === FilteredViewScreen.SplitByNothing
  }
}

/** Of its own split only. A query that nobody has saved is split by the tab that it was opened on. */
export function getTabsOfView(
  view: Pick<FilteredView, 'splitBy'> | undefined,
  documentLocations: DocumentLocation[],
): FilteredViewScreen[] {
  if (view && !view.splitBy) {
    return [FilteredViewScreen.SplitByNothing]
  }
  const screens = Object.values(FilteredViewScreen)
  return view
    ? screens.filter((routeName) =>
        isRouteOffered({
          routeName,
          keyToSplitBy: view.splitBy,
          isFeedView: false,
          documentLocations,
        }),
      )
    : screens
}

const isUnseenTab = (routeName: string): boolean =>
  routeName === FeedDocumentLocation.New || routeName === FilteredViewScreen.SplitBySeenStatusUnseen
const isSeenTab = (routeName: string): boolean =>
  routeName === FeedDocumentLocation.Seen || routeName === FilteredViewScreen.SplitBySeenStatusSeen

/** What can be done with all documents of a seen or unseen list at once. */
export function getFeedButtons({
  routeName,
  keyToSplitBy,
  isFeedView,
  isOfFeeds,
}: {
  routeName: string
  keyToSplitBy?: string
  isFeedView: boolean
  /** The list holds one feed, or the feeds of a folder. */
  isOfFeeds: boolean
}) {
  const isSplitBySeen = isFeedView || keyToSplitBy === SplitByKey.Seen
  const canMarkAsSeen = isSplitBySeen && isUnseenTab(routeName)
  return {
    canMarkAsSeen,
    canDeleteSeen: isSplitBySeen && isSeenTab(routeName),
    canOpenDigest: canMarkAsSeen && (isFeedView || isOfFeeds),
  }
}
