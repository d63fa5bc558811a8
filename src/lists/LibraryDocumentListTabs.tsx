/*
 * Turns the document locations from the store into a group of tabs, with the location itself as
 * the name and a friendly text as the title, and renders them with fixed library parameters.
 */
import { useMemo } from 'react'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documentAccessors'
import { DocumentListTabGroup } from '#/lists/DocumentListTabGroup'
import { useDocumentLocations } from '#/store/libraryHooks'

/**
 * Kept outside the component so that renders pass the same object.
 */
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
