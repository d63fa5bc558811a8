import { appEventEmitter } from '#/foundations/appEventEmitter'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { closeAllMobileSubmenus } from '#/store/sheets'

/**
 * Whatever leads somewhere else from outside, such as a link or a notification, must be seen: this closes
 * the sheets, the drawer and the document that may lie over it. Only another document takes the place of one.
 */
export function useClearWay(): (to?: 'screen' | 'document') => void {
  const { navigateAwayFromDoc } = useDocumentNavigation()
  return (to = 'screen') => {
    void closeAllMobileSubmenus()
    appEventEmitter.emit(ForegroundEventName.CloseDrawer)
    if (to === 'screen' && documentOmbrelNavigationState.getState().currentlyReadingId !== null) {
      navigateAwayFromDoc()
    }
  }
}
