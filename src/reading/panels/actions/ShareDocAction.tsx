/*
 * Shows a share row if the document has a public address or can be given a public page, and
 * nothing if neither holds. A press leads to the app's own share sheet or to the share menu for
 * the existing address.
 */
import { isDocumentThatCanBeShared } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { hasPublicAddress } from '#/reading/panels/sharing/documentShare'
import { openShareDocumentMenu } from '#/reading/panels/sharing/openShareDocumentMenu'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { ShareIcon } from '#/ui/icons/icons'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

interface ShareDocActionProps {
  doc: Pick<Document, 'category' | 'url' | 'title' | 'overrides'>
  /** Offers a public page also where the document has an address that others can open. */
  canEnablePublicLink?: boolean
}

export function ShareDocAction({ doc, canEnablePublicLink = false }: ShareDocActionProps) {
  const hasAddress = hasPublicAddress(doc)
  const canHavePage = isDocumentThatCanBeShared(doc)
  // A document with both an address and a possible page goes to the share menu by default, and to
  // the sheet with `canEnablePublicLink`. With just one of the two, the flag changes nothing.
  return hasAddress || canHavePage ? (
    <SettingsButtonWithIcon
      title="Share document"
      icon={ShareIcon}
      onPress={() =>
        void (canHavePage && (canEnablePublicLink || !hasAddress)
          ? setMobileSubmenuOpen(SubMenu.ShareDocument, true)
          : openShareDocumentMenu(doc))
      }
    />
  ) : null
}
