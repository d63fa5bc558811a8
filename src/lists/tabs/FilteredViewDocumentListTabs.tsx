/*
 * Turns the params of one route into the tabs of a saved view or a query, and into the params that
 * those tabs share. The saved view is looked up by `filteredViewId`, and its split decides the
 * tabs; without a saved view, as for a query, there is a tab for every `FilteredViewScreen`.
 * `useLeaveDeletedView` watches the same id and pops the screen once a view that was there is
 * gone.
 */
import type { NavigationProp, ParamListBase } from '@react-navigation/native'
import { useMemo, useState } from 'react'
import { getUIFriendlyNameFromFilteredViewScreen } from '#/lists/listQuery'
import { DocumentListTabGroup } from '#/lists/tabs/DocumentListTabGroup'
import { getTabsOfView } from '#/lists/tabs/tabBarRules'
import { useLeaveDeletedView } from '#/lists/tabs/useLeaveDeletedView'
import { useDocumentLocations, useSavedFilteredViewById } from '#/store/lists/libraryHooks'
import type { DocumentListRouteParams } from '#/ui/routes'

interface FilteredViewDocumentListTabsProps {
  route: { params?: DocumentListRouteParams }
  navigation: NavigationProp<ParamListBase>
}

/** A saved view or a query. When the view's split changes, its first tab shows. */
export function FilteredViewDocumentListTabs({
  route: { params = {} },
  navigation,
}: FilteredViewDocumentListTabsProps) {
  // `canGoBack` is true unless the route says otherwise, so a caller has to pass false to turn it
  // off.
  const { filteredViewId, filterQuery, queryName, canGoBack = true, previousRouteName } = params
  const documentLocations = useDocumentLocations()
  const savedView = useSavedFilteredViewById(filteredViewId)
  const tabs = useMemo(
    () =>
      getTabsOfView(savedView, documentLocations).map((screen) => ({
        name: screen,
        title: getUIFriendlyNameFromFilteredViewScreen(screen, documentLocations),
      })),
    [savedView, documentLocations],
  )
  const { isOverDocument } = params
  useLeaveDeletedView(filteredViewId, navigation)
  // Read once, at the first render, so the name stays the same when the stack changes later. With
  // routes [A, B] and this screen as B it is A's name; as the only route it is undefined. A
  // `previousViewName` in the params goes first.
  const [nameOfRouteBelow] = useState(() => navigation.getState().routes.at(-2)?.name)
  const previousViewName = params.previousViewName ?? nameOfRouteBelow
  const tabParams = useMemo(
    () => ({
      isFilteredView: true,
      isLibraryView: true,
      filteredViewId,
      filterQuery,
      queryName,
      canGoBack,
      previousViewName,
      previousRouteName,
      isOverDocument,
    }),
    [
      filteredViewId,
      filterQuery,
      queryName,
      canGoBack,
      previousViewName,
      previousRouteName,
      isOverDocument,
    ],
  )
  return (
    <DocumentListTabGroup
      tabs={tabs}
      params={tabParams}
      filteredViewId={filteredViewId}
      hideCurrentlyReadingBar={params.hideCurrentlyReadingBar}
    />
  )
}
