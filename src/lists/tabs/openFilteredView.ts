/*
 * Opens a saved view in the stack of one of four tabs, on the screen that fits the view's split.
 * `openFilteredView` asks `getFirstScreenOfView` for that screen and sends it along as `screen`,
 * next to the view's id. The locations have to come from the caller, since the first tab of a
 * location split depends on them.
 */
import type { NavigationProp } from '@react-navigation/native'
import { upperFirst } from 'lodash-es'
import { type DocumentLocation, SplitByKey } from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { inTab } from '#/ui/routes'

/** The tab that a view opens on, by its split. */
export function getFirstScreenOfView(
  { splitBy }: Pick<FilteredView, 'splitBy'>,
  documentLocations: DocumentLocation[],
): FilteredViewScreen {
  if (splitBy === SplitByKey.Seen) {
    return FilteredViewScreen.SplitBySeenStatusUnseen
  }
  if (splitBy === SplitByKey.DocumentLocation) {
    // The feed is passed over even when it comes first: ['feed', 'later', 'archive'] finds
    // 'later', which makes the key `SplitByDocumentLocationLater`.
    const location = documentLocations.find((it) => it !== 'feed')
    const name = `SplitByDocumentLocation${upperFirst(location)}`
    return FilteredViewScreen[name as keyof typeof FilteredViewScreen]
  }
  return FilteredViewScreen.SplitByNothing
}

interface OpenFilteredViewOptions {
  /** The tab whose stack shows the view. */
  type: 'feed' | 'library' | 'search' | 'home'
  documentLocations: DocumentLocation[]
  navigation?: Pick<NavigationProp<ReactNavigation.RootParamList>, 'navigate'>
  previousViewName?: string
  view: FilteredView
  canGoBack?: boolean
}

export function openFilteredView({
  type,
  documentLocations,
  navigation,
  previousViewName,
  view,
  canGoBack,
}: OpenFilteredViewOptions): void {
  const params = {
    filteredViewId: view.id,
    previousViewName,
    screen: getFirstScreenOfView(view, documentLocations),
    canGoBack,
  }
  // Functions, so that only the route of the chosen `type` is built.
  const routes = {
    feed: () => inTab('Feed', 'FeedFilteredViewDocumentList', params),
    library: () => inTab('Library', 'LibraryFilteredViewDocumentList', params),
    search: () => inTab('Search', 'SearchFilteredViewDocumentList', params),
    home: () => inTab('Home', 'HomeFilteredViewDocumentList', params),
  }
  // Without a `navigation` the call does nothing.
  navigation?.navigate(...routes[type]())
}
