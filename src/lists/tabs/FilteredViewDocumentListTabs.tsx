import type { NavigationProp, ParamListBase } from '@react-navigation/native'
import { useMemo, useState } from 'react'
import { getUIFriendlyNameFromFilteredViewScreen } from '#/lists/listQuery'
import { DocumentListTabGroup } from '#/lists/tabs/DocumentListTabGroup'
import { useLeaveDeletedView } from '#/lists/tabs/useLeaveDeletedView'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import type { DocumentListRouteParams } from '#/ui/routes'

interface FilteredViewDocumentListTabsProps {
  route: { params?: DocumentListRouteParams }
  navigation: NavigationProp<ParamListBase>
}

/** A saved view or a query. All splits are there as tabs; the bar offers those of the view's own. */
export function FilteredViewDocumentListTabs({
  route: { params = {} },
  navigation,
}: FilteredViewDocumentListTabsProps) {
  const documentLocations = useDocumentLocations()
  const tabs = useMemo(
    () =>
      Object.values(FilteredViewScreen).map((screen) => ({
        name: screen,
        title: getUIFriendlyNameFromFilteredViewScreen(screen, documentLocations),
      })),
    [documentLocations],
  )
  const { filteredViewId, filterQuery, queryName, canGoBack = true, previousRouteName } = params
  const { isOverDocument } = params
  useLeaveDeletedView(filteredViewId, navigation)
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
