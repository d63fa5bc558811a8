import {
  type NavigationProp,
  type NavigationState,
  type PartialState,
  StackActions,
} from '@react-navigation/native'
import { upperFirst } from 'lodash-es'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { type DocumentListRouteParams, inTab } from '#/ui/routes'

type State = NavigationState | PartialState<NavigationState>
type AppNavigation = Pick<
  NavigationProp<ReactNavigation.RootParamList>,
  'dispatch' | 'navigate'
> & { getState(): State | undefined }

const MODAL = 'FilteredViewDocumentListModal'

const LIST_ROUTES = {
  home: 'HomeFilteredViewDocumentList',
  library: 'LibraryFilteredViewDocumentList',
  feed: 'FeedFilteredViewDocumentList',
  search: 'SearchFilteredViewDocumentList',
} as const
export type TabWithLists = keyof typeof LIST_ROUTES

/** The stack, however deep, that knows a route. */
function findStack(state: State | undefined, routeName: string): NavigationState | undefined {
  if (!state) {
    return undefined
  }
  if (state.stale === false && state.routeNames.includes(routeName)) {
    return state
  }
  for (const { state: innerState } of state.routes) {
    const found = findStack(innerState, routeName)
    if (found) {
      return found
    }
  }
  return undefined
}

/** What to dispatch so that a route takes the place of the list on top of its stack, if there is one. */
function makeReplacement(rootState: State | undefined, routeName: string, params: object) {
  const stack = findStack(rootState, routeName)
  const top = stack?.routes[stack.index]
  const isList = top && [...Object.values<string>(LIST_ROUTES), MODAL].includes(top.name)
  // The first screen of a tab must stay.
  return isList
    ? { ...StackActions.replace(routeName, params), source: top.key, target: stack.key }
    : undefined
}

/** Over the tabs lies a list that was opened from elsewhere. */
export function isModalListInFront(rootState: State | undefined): boolean {
  const stack = findStack(rootState, MODAL)
  return stack?.routes[stack.index]?.name === MODAL
}

/** What to dispatch, however late, so that the list on screen no longer shows a tag that has been renamed. */
export function makeWayOutOfTag(rootState: State | undefined, newTagName: string) {
  const { mobileActiveTab, listOnScreen } = globalState.getState()
  const isModal = isModalListInFront(rootState)
  if (mobileActiveTab === 'library' && !isModal) {
    return makeReplacement(rootState, 'ManageTags', { canGoBack: false })
  }
  // The query of a saved view follows by itself.
  return listOnScreen?.savedFilterView
    ? undefined
    : makeReplacement(rootState, isModal ? MODAL : LIST_ROUTES.search, {
        screen: FilteredViewScreen.SplitByNothing,
        filterQuery: `tag:"${newTagName}"`,
        queryName: newTagName,
        previousViewName: isModal ? 'Back' : 'Search',
      })
}

/** In one tab: in place of the list on top of it, or else over what is there. */
export function replaceListInTab(
  navigation: AppNavigation,
  tab: TabWithLists,
  params: DocumentListRouteParams,
): void {
  const replacement = makeReplacement(navigation.getState(), LIST_ROUTES[tab], params)
  if (replacement) {
    navigation.dispatch(replacement)
    return
  }
  const routes = {
    home: () => inTab('Home', LIST_ROUTES.home, params),
    library: () => inTab('Library', LIST_ROUTES.library, params),
    feed: () => inTab('Feed', LIST_ROUTES.feed, params),
    search: () => inTab('Search', LIST_ROUTES.search, params),
  }
  navigation.navigate(...routes[tab]())
}

export function replaceModalList(
  navigation: AppNavigation,
  params: DocumentListRouteParams,
): boolean {
  const state = navigation.getState()
  const replacement = isModalListInFront(state) && makeReplacement(state, MODAL, params)
  if (replacement) {
    navigation.dispatch(replacement)
  }
  return Boolean(replacement)
}

/**
 * Shows a view that was just saved or changed where its list, or that of its query, is on screen:
 * going back then leads to what lay beneath.
 */
export function replaceListOnScreen(
  navigation: AppNavigation,
  params: DocumentListRouteParams,
): void {
  if (replaceModalList(navigation, { ...params, previousViewName: 'Back' })) {
    return
  }
  const activeTab = globalState.getState().mobileActiveTab ?? 'library'
  replaceListInTab(navigation, activeTab in LIST_ROUTES ? (activeTab as TabWithLists) : 'home', {
    ...params,
    previousViewName: upperFirst(activeTab),
  })
}
