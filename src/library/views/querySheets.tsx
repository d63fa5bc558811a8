/*
 * Three sheets take a query through the same form and differ in what follows. A new query opens a
 * list in the Search tab, the query of an unsaved list replaces that list, and the query of a
 * saved view is stored with the view.
 */
import { useNavigation } from '@react-navigation/native'
import { SubMenu } from '#/foundations/screenEnums'
import { useListOnScreen } from '#/library/listOnScreen'
import { replaceListInTab, replaceModalList } from '#/library/views/replaceListOnScreen'
import { useChangeView } from '#/library/views/useChangeView'
import { ViewQueryFormSheet } from '#/library/views/ViewQueryFormSheet'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { inTab } from '#/ui/routes'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'

/**
 * An unsaved list is described by its query alone: there is no view id in these params, and no
 * split into tabs.
 */
const makeUnsavedListParams = (filterQuery: string) => ({
  screen: FilteredViewScreen.SplitByNothing,
  filterQuery,
  previousViewName: 'Cancel',
  previousRouteName: 'FilterQuerySheet',
})

/** Shows what a new query finds. */
export function FilterQuerySheet() {
  const navigation = useNavigation()
  return (
    <ViewQueryFormSheet
      subMenuName={SubMenu.FilterQuery}
      title="Filter by query"
      rightButtonText="Show"
      onSave={(query) =>
        navigation.navigate(
          ...inTab('Search', 'SearchFilteredViewDocumentList', makeUnsavedListParams(query)),
        )
      }
    />
  )
}

/** Changes the query of a list that nobody has saved. */
export function EditUnsavedQuerySheet() {
  const navigation = useNavigation()
  const { query: initialQuery } = useListOnScreen()
  return (
    <ViewQueryFormSheet
      subMenuName={SubMenu.EditUnsavedQuery}
      title="Filter by query"
      rightButtonText="Show"
      initialQuery={initialQuery}
      onSave={(query) => {
        const params = makeUnsavedListParams(query)
        // A list over the tabs is tried first. If none is in front, this returns false and the
        // Search tab takes the new list, in place of the one on top or over its first screen.
        if (!replaceModalList(navigation, params)) {
          replaceListInTab(navigation, 'search', params)
        }
      }}
    />
  )
}

/** Changes the query of a saved view. */
export function EditQuerySheet() {
  const changeView = useChangeView()
  const { view } = useListOnScreen()
  useCloseWhenGone(SubMenu.EditQuery, !view)
  return (
    <ViewQueryFormSheet
      subMenuName={SubMenu.EditQuery}
      title="Edit query"
      rightButtonText="Save"
      initialQuery={view?.query}
      onSave={(query) => {
        if (view) {
          // The copy keeps the id and all else of the view, so the same view is updated with a new
          // query.
          changeView({ ...view, query }, 'keypress')
        }
      }}
    />
  )
}
