/*
 * Two sheets use the form for name and description. One saves the query on screen as a new view
 * and then shows that view in place of the unsaved list; the other changes the texts of an
 * existing view through useChangeView.
 */
import { useNavigation } from '@react-navigation/native'
import { saveFilteredView } from '#/documents/filteredViews'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { useListOnScreen } from '#/library/listOnScreen'
import { replaceListOnScreen } from '#/library/views/replaceListOnScreen'
import { useChangeView } from '#/library/views/useChangeView'
import { ViewFormBottomSheet } from '#/library/views/ViewFormBottomSheet'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'

const logger = makeLogger('viewSheets')

/** Makes a saved view of the query on screen. */
export function SaveViewSheet() {
  const navigation = useNavigation()
  const { query } = useListOnScreen()
  const save = async (texts: { name: string; description: string }) => {
    // Without a query there is nothing to save, and the texts are dropped.
    if (!query) {
      return
    }
    try {
      // The list is opened by the id that saving returns, so replacing it has to wait. If saving
      // fails, the unsaved list stays on screen.
      const filteredViewId = await saveFilteredView({ ...texts, query }, '', {
        userInteraction: 'keypress',
      })
      replaceListOnScreen(navigation, {
        screen: FilteredViewScreen.SplitByNothing,
        filteredViewId,
      })
    } catch (error) {
      logger.error('Could not save the view', { error })
    }
  }
  return (
    <ViewFormBottomSheet
      subMenuName={SubMenu.SaveView}
      title="Save view"
      onSave={(texts) => void save(texts)}
    />
  )
}

/** Renames the saved view or feed folder on screen. */
export function EditViewSheet() {
  const changeView = useChangeView()
  const { view } = useListOnScreen()
  useCloseWhenGone(SubMenu.EditView, !view)
  const save = (texts: { name: string; description: string }) => {
    if (view) {
      // The texts are spread last so that they win over the old name and description, while the id
      // and query remain.
      changeView({ ...view, ...texts }, 'tap')
    }
  }
  return (
    <ViewFormBottomSheet
      subMenuName={SubMenu.EditView}
      title={view?.rssFolderId ? 'Edit folder' : 'Edit view'}
      view={view}
      onSave={save}
    />
  )
}
