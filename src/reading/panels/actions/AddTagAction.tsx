import { openMobileLastAnnotationSubpanelOpened } from '#/store/sheets'
import { NoteIcon } from '#/ui/icons/icons'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

/** Opens the note or the tags, whichever was used last. */
export const AddTagAction = () => (
  <SettingsButtonWithIcon
    title="Note and tags"
    icon={NoteIcon}
    onPress={() => void openMobileLastAnnotationSubpanelOpened()}
  />
)
