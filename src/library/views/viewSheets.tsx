import { useNavigation } from '@react-navigation/native'
import { saveFilteredView, updateFilteredView } from '#/documents/filteredViews'
import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { useListOnScreen } from '#/library/listOnScreen'
import { replaceListOnScreen, replaceModalList } from '#/library/views/replaceListOnScreen'
import { ViewFormBottomSheet } from '#/library/views/ViewFormBottomSheet'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { createToast } from '#/store/toasts'
import { inTab } from '#/ui/routes'

const logger = makeLogger('viewSheets')

/** Makes a saved view of the query on screen. */
export function SaveViewSheet() {
  const navigation = useNavigation()
  const { query } = useListOnScreen()
  const save = async (texts: { name: string; description: string }) => {
    if (!query) {
      return
    }
    try {
      const filteredViewId = await saveFilteredView({ ...texts, query }, '', {
        userInteraction: 'keypress',
      })
      replaceListOnScreen(navigation, {
        screen: FilteredViewScreen.SplitByNothing,
        filteredViewId,
      })
    } catch (error) {
      logger.error('Could not save the view', { error: createError(error).message })
      createToast({ content: 'The view could not be saved', category: 'error' })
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
  const navigation = useNavigation()
  const { view } = useListOnScreen()
  const save = (texts: { name: string; description: string }) => {
    if (!view) {
      return
    }
    updateFilteredView({ ...view, ...texts }, { userInteraction: 'tap' })
    const params = { filteredViewId: view.id }
    if (!view.rssFolderId) {
      replaceListOnScreen(navigation, params)
    } else if (!replaceModalList(navigation, { ...params, previousViewName: 'Back' })) {
      navigation.navigate(
        // The folder's own list, which is told its title.
        ...inTab('Feed', 'FeedFilteredViewDocumentList', {
          ...params,
          filterQuery: view.query,
          queryName: texts.name,
          canGoBack: false,
        }),
      )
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
