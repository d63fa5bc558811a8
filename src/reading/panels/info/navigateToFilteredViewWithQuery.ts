import { FilteredViewScreen } from '#/store/lists/sortRules'

/** The list of a query that nobody has saved. */
export function navigateToFilteredViewWithQuery(
  filterQuery: string,
  navigation: {
    navigate(
      route: 'LoggedInRootContainer',
      params: ReactNavigation.RootParamList['LoggedInRootContainer'],
    ): void
  },
  queryName: string,
  previousViewName: string,
): void {
  // The whole path: the reading screen stands beside the navigator that knows the list.
  navigation.navigate('LoggedInRootContainer', {
    screen: 'FilteredViewDocumentListModal',
    params: {
      screen: FilteredViewScreen.SplitByNothing,
      filterQuery,
      queryName,
      previousViewName,
    },
  })
}
