import {
  type DocumentLocation,
  FeedDocumentLocation,
  SplitByKey,
} from '#/foundations/documentEnums'
import {
  FilteredViewScreen,
  SplitByScreenSplitByValue,
  splitBySeenScreens,
} from '#/store/sortRules'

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
