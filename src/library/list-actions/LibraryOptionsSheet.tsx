/*
 * Builds the general sheet of the library, registered under `SubMenu.AllCommands` rather than
 * under a name like its own. It reads nothing about the list on screen itself; the shared rows see
 * to that. The first row goes to the page of tags, the others open further submenus.
 */
import { SubMenu } from '#/foundations/screenEnums'
import {
  BulkActionsAction,
  ChangeThemeAction,
  OpenFeedbackAction,
  SortDocumentsAction,
} from '#/library/list-actions/commonActions'
import { useShowInTab } from '#/lists/tabs/useShowInTab'
import { setCmdPaletteOpen } from '#/store/sheets'
import { TagIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { inTab } from '#/ui/routes'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** For the library's own lists, and for queries that name neither one feed nor one tag. */
export function LibraryOptionsSheet() {
  const showInTab = useShowInTab()
  return (
    <TitledSheet sheet={SubMenu.AllCommands} title="Library actions" openHeight={450}>
      <List>
        <ListActionItem
          label="Manage tags"
          icon={TagIcon}
          onPress={() => {
            // `showInTab` takes the target whole, without a spread. The menu is closed separately
            // afterwards, since its open state lives in the sheets store and not in the route.
            showInTab(inTab('Library', 'ManageTags', { previousViewName: 'Library' }))
            void setCmdPaletteOpen(false, { userInteraction: 'unknown' })
          }}
        />
      </List>
      <List>
        <SortDocumentsAction />
        <BulkActionsAction />
      </List>
      <List>
        <ChangeThemeAction />
        <OpenFeedbackAction />
      </List>
    </TitledSheet>
  )
}
