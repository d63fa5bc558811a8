/*
 * Builds the sheet for lists that span all feeds, so nothing in it depends on which feed is shown.
 * The first row leaves the list for the page that manages feed sources; the groups below hold
 * shared rows for the list and for the app, each opening its own submenu.
 */
import { useNavigation } from '@react-navigation/native'
import { SubMenu } from '#/foundations/screenEnums'
import {
  BulkActionsAction,
  ChangeThemeAction,
  OpenFeedbackAction,
  SortDocumentsAction,
} from '#/library/list-actions/commonActions'
import { setCmdPaletteOpen } from '#/store/sheets'
import { FeedIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { inTab } from '#/ui/routes'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** For the lists of all feeds. */
export function FeedsActionsSheet() {
  const navigation = useNavigation()
  return (
    <TitledSheet sheet={SubMenu.FeedsActions} title="Feed actions" openHeight={450}>
      <List>
        <ListActionItem
          label="Manage feeds"
          icon={FeedIcon}
          onPress={() => {
            // `inTab` yields the arguments of `navigate` as a list, hence the spread.
            navigation.navigate(
              ...inTab('Feed', 'ManageFeedSourcesInFeed', { previousViewName: 'Feed' }),
            )
            // Navigating alone doesn't touch the state of the sheets, so the menu is put away
            // explicitly.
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
