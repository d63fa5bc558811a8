/*
 * Runs replaceListOnScreen against navigation states built by hand. The cases cover a list on top
 * of a tab, a list over the tabs, and a tab with only its first screen. Spies on dispatch and
 * navigate show which way was taken.
 */
import type { NavigationState } from '@react-navigation/native'
import { beforeEach, expect, test, vi } from 'vitest'
import { replaceListOnScreen } from '#/library/views/replaceListOnScreen'
import { globalState, resetGlobalState } from '#/store/state/globalState'

/**
 * A plain name is a screen without a navigator inside; the object form nests one.
 */
type Route = string | { name: string; state: NavigationState }

/**
 * The last route is the one on top. Keys join stack and route name, as in
 * "search-SearchFilteredViewDocumentList", which the first test expects as the source. The state
 * must not be stale, since findStack passes over the route names of stale ones.
 */
function makeStack(key: string, routeNames: string[], routes: Route[]): NavigationState {
  return {
    key,
    routeNames,
    index: routes.length - 1,
    routes: routes.map((route) => ({
      key: `${key}-${typeof route === 'string' ? route : route.name}`,
      ...(typeof route === 'string' ? { name: route } : route),
    })),
    type: 'stack',
    stale: false,
  }
}

const MODAL = 'FilteredViewDocumentListModal'

/** The screens of the Search tab, and what lies over the tabs. */
function makeNavigation(searchRoutes: string[], overTabs: string[] = []) {
  const search = makeStack(
    'search',
    ['DocumentSearchContainer', 'SearchFilteredViewDocumentList'],
    searchRoutes,
  )
  const tabs = makeStack('tabs', ['Search'], [{ name: 'Search', state: search }])
  // The root knows the modal route even while it is not open, because findStack looks at route
  // names and not at open routes.
  const state = makeStack(
    'root',
    ['LoggedInRootContainerTabs', MODAL],
    [{ name: 'LoggedInRootContainerTabs', state: tabs }, ...overTabs],
  )
  return { getState: () => state, dispatch: vi.fn(), navigate: vi.fn() }
}

beforeEach(() => {
  resetGlobalState()
  // The active tab selects the list route and also yields the label "Search" for going back.
  globalState.setState({ mobileActiveTab: 'search' })
})

test('the list on top of the tab gives way to that of the view', () => {
  const navigation = makeNavigation(['DocumentSearchContainer', 'SearchFilteredViewDocumentList'])
  replaceListOnScreen(navigation, { filteredViewId: 'view' })
  expect(navigation.dispatch).toHaveBeenCalledExactlyOnceWith({
    type: 'REPLACE',
    target: 'search',
    source: 'search-SearchFilteredViewDocumentList',
    payload: {
      name: 'SearchFilteredViewDocumentList',
      params: { filteredViewId: 'view', previousViewName: 'Search' },
    },
  })
})

// The search tab is still the active one here, yet the list in front of it takes precedence.
test('a list over the tabs is replaced there', () => {
  const navigation = makeNavigation(['DocumentSearchContainer'], [MODAL])
  replaceListOnScreen(navigation, { filteredViewId: 'view' })
  expect(navigation.dispatch.mock.lastCall?.[0]).toMatchObject({
    target: 'root',
    payload: { name: MODAL, params: { previousViewName: 'Back' } },
  })
})

// The container is not a list route, so no replacement is made and the view is opened by
// navigating.
test("a tab's first screen stays, with the list over it", () => {
  const navigation = makeNavigation(['DocumentSearchContainer'])
  replaceListOnScreen(navigation, { filteredViewId: 'view' })
  expect(navigation.dispatch).not.toHaveBeenCalled()
  expect(navigation.navigate).toHaveBeenCalledOnce()
})
