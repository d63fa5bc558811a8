/*
 * Gives the library a tab for each document location in the store, in the store's order. The tabs
 * are made anew only when `useDocumentLocations` returns another array, and the shared tab group
 * draws them.
 */
import { useMemo } from 'react'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentListTabGroup } from '#/lists/tabs/DocumentListTabGroup'
import { useDocumentLocations } from '#/store/lists/libraryHooks'

const PARAMS = { isFilteredView: false, isFeedView: false, isLibraryView: true }

/** The library, one tab a location. */
export function LibraryDocumentListTabs() {
  const documentLocations = useDocumentLocations()
  const tabs = useMemo(
    () =>
      documentLocations.map((location) => ({
        name: location,
        title: getUIFriendlyNameForDocumentLocation(location),
      })),
    [documentLocations],
  )
  return <DocumentListTabGroup tabs={tabs} params={PARAMS} />
}
