import { isDocumentThatCanBeShared } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { openShareDocumentMenu } from '#/reading/panels/sharing/openShareDocumentMenu'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { ShareIcon } from '#/ui/icons/icons'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

interface ShareDocActionProps {
  doc: Pick<Document, 'category' | 'url' | 'title' | 'overrides'>
  /** Offers a public page too. */
  canEnablePublicLink?: boolean
}

export function ShareDocAction({ doc, canEnablePublicLink = false }: ShareDocActionProps) {
  const hasChoice = canEnablePublicLink && isDocumentThatCanBeShared(doc)
  return (
    <SettingsButtonWithIcon
      title="Share document"
      icon={ShareIcon}
      onPress={() =>
        void (hasChoice
          ? setMobileSubmenuOpen(SubMenu.ShareDocument, true)
          : openShareDocumentMenu(doc))
      }
    />
  )
}
