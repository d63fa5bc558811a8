/*
 * Renders the row that opens the metadata sheet; it takes no document and passes none on, just the
 * sheet's name.
 */
import { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { EditIcon } from '#/ui/icons/icons'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

export const EditMetadataAction = () => (
  <SettingsButtonWithIcon
    title="Edit metadata"
    icon={EditIcon}
    onPress={() => void setMobileSubmenuOpen(SubMenu.EditMetadata, true)}
  />
)
