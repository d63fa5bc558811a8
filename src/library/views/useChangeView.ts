/*
 * Gives sheets one way to change a saved view: the update is issued first, then the list on screen
 * is replaced by that of the view.
 */
import { useNavigation } from '@react-navigation/native'
import { updateFilteredView } from '#/documents/filteredViews'
import type { FilteredView } from '#/foundations/stateTypes'
import { isModalListInFront, replaceListOnScreen } from '#/library/views/replaceListOnScreen'
import { getFirstScreenOfView } from '#/lists/tabs/openFilteredView'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'

const TABS_WITH_DRAWER = ['library', 'feed']

/** Stores the view on screen as it is given, and opens it again on its first tab. */
export function useChangeView(): (view: FilteredView, userInteraction: string) => void {
  const navigation = useNavigation()
  const documentLocations = useDocumentLocations()
  return (view, userInteraction) => {
    updateFilteredView(view, { userInteraction })
    // Going back is ruled out only in the library and feed tabs with no list over them. The search
    // tab gives true, and so does feed beneath a modal list.
    replaceListOnScreen(navigation, {
      filteredViewId: view.id,
      screen: getFirstScreenOfView(view, documentLocations),
      canGoBack:
        isModalListInFront(navigation.getState()) ||
        !TABS_WITH_DRAWER.includes(globalState.getState().mobileActiveTab ?? ''),
    })
  }
}
