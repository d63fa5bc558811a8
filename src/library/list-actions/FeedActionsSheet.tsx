/*
 * Builds the sheet for the list of a single feed: one group of editing and list actions, and a
 * separate group with the dangerous one. The feed's id and the saved view are read from the list
 * on screen. Removal takes two steps, since the row only hands `unsubscribe` to `confirm` and does
 * not call it on press.
 */
import { removeFeed } from '#/documents/feeds/feeds'
import { SubMenu } from '#/foundations/screenEnums'
import {
  BulkActionsAction,
  SortDocumentsAction,
  SplitViewAction,
} from '#/library/list-actions/commonActions'
import { useListOnScreen } from '#/library/listOnScreen'
import { useShowInTab } from '#/lists/tabs/useShowInTab'
import { messageCopy } from '#/reading/panels/info/subscription'
import { openEditFeedSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { EditIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { inTab } from '#/ui/routes'
import { confirm } from '#/ui/sheet/confirm'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** For the list of one feed. */
export function FeedActionsSheet() {
  const showInTab = useShowInTab()
  // `feedId` is an empty string unless the query selects exactly one feed, so this sheet has to be
  // opened over such a list. `view` is undefined for a list that nobody has saved, and the split
  // row is then left out.
  const { feedId, view } = useListOnScreen()
  // Leaves for the page of feed sources because the list underneath belongs to the feed just
  // removed.
  const unsubscribe = () => {
    removeFeed(feedId, { userInteraction: 'click-feed-sources-list' })
    void setMobileSubmenuOpen(SubMenu.FeedActions, false)
    showInTab(inTab('Feed', 'ManageFeedSourcesInFeed', { previousViewName: 'Feed' }))
  }
  return (
    <TitledSheet sheet={SubMenu.FeedActions} title="Individual feed actions" openHeight={400}>
      <List>
        <ListActionItem
          label="Edit feed name and description"
          icon={EditIcon}
          onPress={() => void openEditFeedSubMenu()}
        />
        <SortDocumentsAction />
        {view ? <SplitViewAction /> : null}
        <BulkActionsAction />
      </List>
      <List>
        <ListActionItem
          isDanger
          label="Unsubscribe from feed"
          onPress={() =>
            confirm('Remove Subscription?', messageCopy.removeFeedWarningText, unsubscribe)
          }
        />
      </List>
    </TitledSheet>
  )
}
