/*
 * Offers the two ways to add to the feeds: subscribing to one, or making a folder. Each row only
 * asks the store to open the sheet that does the work, so nothing is created or changed here.
 */
import { SubMenu } from '#/foundations/screenEnums'
import { openAddFeedFolderSubmenu, openSubscribeToFeedSubmenu } from '#/store/sheets'
import { FeedIcon, FolderIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

export const AddFeedActionsSheet = () => (
  <TitledSheet sheet={SubMenu.AddFeedActions} title="Add" openHeight={257}>
    <List>
      <ListActionItem
        label="Subscribe to RSS feed"
        icon={FeedIcon}
        onPress={() => void openSubscribeToFeedSubmenu()}
      />
      <ListActionItem
        label="Add new folder"
        icon={FolderIcon}
        onPress={() => void openAddFeedFolderSubmenu()}
      />
    </List>
  </TitledSheet>
)
