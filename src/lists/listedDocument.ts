import { useCallback } from 'react'
import { convertStoredDocumentDataToJson } from '#/database/live/queries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import type { Document } from '#/foundations/documents/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { setFocusedDocumentId } from '#/store/transientState'

export type ListedDocument = Document & {
  /** When this device last wrote the record. */
  updatedAt: number
  /** It lies in the Trash, as a query may ask for. */
  isDeleted: boolean
}

export const convertListedDocument = (
  rawCollection: RawCollection,
  stored: StoredDocument,
): ListedDocument => ({
  ...convertStoredDocumentDataToJson<Document>(rawCollection, stored),
  updatedAt: stored._meta.lwt,
  isDeleted: stored._deleted,
})

/** What a tap on a document does: a deleted one can only be restored. */
export function useOpenListedDocument(): (document: ListedDocument) => Promise<void> {
  const { navigateToDoc } = useDocumentNavigation()
  return useCallback(
    async (document) => {
      if (document.isDeleted) {
        await setFocusedDocumentId(document.id, { userInteraction: 'tap' })
        await setMobileSubmenuOpen(SubMenu.HandleTrashItem, true)
      } else {
        await navigateToDoc(document)
      }
    },
    [navigateToDoc],
  )
}
