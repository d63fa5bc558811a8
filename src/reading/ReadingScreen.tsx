import { useArePageAssetsLoaded, usePageAssetsState } from '#/page-channel/pageAssets'
import { LoadingFailed } from '#/reading/LoadingFailed'
import { OmbrelContainer } from '#/reading/OmbrelContainer'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { useIsDocumentOmbrelTopOfStack } from '#/reading/opening/useIsDocumentOmbrelTopOfStack'
import { useBackPress } from '#/ui/window/useBackPress'

/** Who is quick can open a document before its page can be shown; Back closes it already then. */
export function ReadingScreen() {
  const { navigateAwayFromDoc } = useDocumentNavigation()
  // Also while its record is still looked for.
  const isOpen = useCurrentlyReadingDocumentId() !== null
  useBackPress(useIsDocumentOmbrelTopOfStack() && isOpen, navigateAwayFromDoc)
  const isLoaded = useArePageAssetsLoaded({ isUrgent: isOpen })
  const hasLoadingFailed = usePageAssetsState((state) => state === 'failed')
  if (isOpen && hasLoadingFailed) {
    return <LoadingFailed />
  }
  return isLoaded ? <OmbrelContainer /> : null
}
