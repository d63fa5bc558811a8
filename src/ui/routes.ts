import type { NavigatorScreenParams } from '@react-navigation/native'
import type { FilteredViewScreen } from '#/store/lists/sortRules'

/** Every screen by the name of its route, navigator by navigator, with what it is given. */

/** What a document list shows, and how it got there. */
export interface DocumentListRouteParams {
  isFilteredView?: boolean
  isFeedView?: boolean
  isLibraryView?: boolean
  /** A saved view; `filterQuery` is the text of an unsaved one. */
  filteredViewId?: string
  filterQuery?: string
  /** The title, where no view or feed has a stored name to give. */
  queryName?: string
  title?: string
  canGoBack?: boolean
  /** The label of the back button. */
  previousViewName?: string
  previousRouteName?: string
  hideCurrentlyReadingBar?: boolean
  /** An open document lies beneath this list, and over all others. */
  isOverDocument?: boolean
  digestView?: boolean
  digestTitle?: string
  /** Stands in for the route's own name. */
  routeName?: string
  /** The tab that a filtered list opens on. */
  screen?: FilteredViewScreen
}

export type HomeStackParams = {
  HomeScreen: undefined
  HomeFilteredViewDocumentList: DocumentListRouteParams
}

export type LibraryStackParams = {
  /** Its tabs are named by the document locations. */
  TabsList: NavigatorScreenParams<Record<string, DocumentListRouteParams | undefined>> | undefined
  ManageTags: { previousViewName?: string; canGoBack?: boolean } | undefined
  LibraryFilteredViewDocumentList: DocumentListRouteParams
  TrashView: { isLibraryView?: boolean } | undefined
}

export type FeedStackParams = {
  /** Its tabs are "unseen" and "seen". */
  TabsList: LibraryStackParams['TabsList']
  ManageFeedSourcesInFeed: { previousViewName?: string } | undefined
  FeedFilteredViewDocumentList: DocumentListRouteParams
}

export type SearchStackParams = {
  DocumentSearchContainer: { q?: string } | undefined
  SearchFilteredViewDocumentList: DocumentListRouteParams
  TrashView: LibraryStackParams['TrashView']
}

export type SettingsStackParams = {
  Settings: undefined
  SwipeActionsConfig: undefined
  DefaultViewConfig: undefined
  AutoAdvanceConfig: undefined
  DeveloperSettings: undefined
  AppIconConfig: undefined
  DebugSettings: undefined
  HeadphoneGesturesConfig: undefined
  LibraryLocationsConfig: undefined
  UserProfile: undefined
  DeleteAccount: undefined
  Integrations: undefined
  Integration: { source: 'instapaper' | 'pocket' }
  ImportViaEmail: undefined
  ExportData: undefined
  DatabaseQueryOptimizer: undefined
  EinkModeConfig: undefined
  PagedScrollingDefaultsConfig: undefined
  LongFormUIDefaultsConfig: undefined
  ImpersonateUser: undefined
}

export type TabParams = {
  Home: NavigatorScreenParams<HomeStackParams> | undefined
  Library: NavigatorScreenParams<LibraryStackParams> | undefined
  Feed: NavigatorScreenParams<FeedStackParams> | undefined
  Search: NavigatorScreenParams<SearchStackParams> | undefined
  Account: NavigatorScreenParams<SettingsStackParams> | undefined
}

export type DrawerParams = {
  MainTabs: NavigatorScreenParams<TabParams> | undefined
}

export type LoggedInStackParams = {
  LoggedInRootContainerTabs: NavigatorScreenParams<DrawerParams> | undefined
  FeedDigest: DocumentListRouteParams | undefined
  DailyDigest: undefined
  DiscoverMarlowickItems: undefined
  DailyReview: undefined
  FilteredViewDocumentListModal: DocumentListRouteParams
}

export type RootStackParams = {
  LoggedInRootContainer: NavigatorScreenParams<LoggedInStackParams> | undefined
  Login: undefined
  Onboarding: undefined
  DatabaseExplorer: undefined
  AuthWebView: { title: string; url: string }
}

type AllRoutes = RootStackParams &
  LoggedInStackParams &
  Omit<HomeStackParams, 'HomeScreen'> &
  LibraryStackParams &
  FeedStackParams &
  SearchStackParams &
  SettingsStackParams &
  TabParams

declare global {
  namespace ReactNavigation {
    /** What `useNavigation()` can go to. */
    interface RootParamList extends AllRoutes {}
  }
}

type TabRoute = NavigatorScreenParams<TabParams>

type InnerRoute<Tab extends keyof TabParams> =
  NonNullable<TabParams[Tab]> extends NavigatorScreenParams<infer Params> ? Params : never

/**
 * A screen inside a tab, from anywhere in the app: a name alone is only known to the screens around
 * it. `navigation.navigate(...inTab('Library', 'ManageTags'))`
 */
export function inTab<
  Tab extends 'Home' | 'Library' | 'Feed' | 'Search',
  Screen extends keyof InnerRoute<Tab>,
>(tab: Tab, screen: Screen, params?: InnerRoute<Tab>[Screen]) {
  // Not the tab's first screen: "back" leads there. A screen that is there already isn't opened twice.
  const tabParams = { screen, params, initial: false, pop: true } as unknown as TabParams[Tab]
  const route: RootStackParams['LoggedInRootContainer'] = {
    screen: 'LoggedInRootContainerTabs',
    // What lies over the tabs goes.
    pop: true,
    params: { screen: 'MainTabs', params: { screen: tab, params: tabParams } as TabRoute },
  }
  return ['LoggedInRootContainer', route] as const
}
