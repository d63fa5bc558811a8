import { useNavigation } from '@react-navigation/native'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import type { inTab } from '#/ui/routes'

/** Goes to a screen of a tab, and closes the document that would hide it. */
export function useShowInTab(): (route: ReturnType<typeof inTab>) => void {
  const navigation = useNavigation()
  const { navigateAwayFromDoc } = useDocumentNavigation()
  return (route) => {
    if (documentOmbrelNavigationState.getState().currentlyReadingId !== null) {
      navigateAwayFromDoc()
    }
    navigation.navigate(...route)
  }
}
