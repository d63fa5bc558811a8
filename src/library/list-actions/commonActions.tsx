/*
 * Holds menu rows that lead on to further submenus. They take no props and decide nothing about
 * the sheet around them. The bulk row is the exception: rendering it runs `useOfferOfList`, which
 * takes the list as the menu opens, before anything else in the menu can change it.
 */
import { useOfferOfList } from '#/library/list-actions/offeredList'
import {
  openBulkActionsSubMenu,
  openFeedbackSubMenu,
  openSortListSubmenu,
  openSplitBySubMenu,
  openThemeSubMenu,
} from '#/store/sheets'
import { AutoThemeIcon, BulkEditIcon, FeedbackIcon, FilterIcon, SortIcon } from '#/ui/icons/icons'
import { ListActionItem } from '#/ui/sheet/ListActionItem'

/** Rows that several of the sheets offer. */

export const SortDocumentsAction = () => (
  <ListActionItem
    label="Sort documents"
    icon={SortIcon}
    onPress={() => void openSortListSubmenu()}
  />
)

/**
 * Has no check of its own: whether there is a view to split is for the sheet that renders it to
 * decide.
 */
export const SplitViewAction = () => (
  <ListActionItem label="Split view" icon={FilterIcon} onPress={() => void openSplitBySubMenu()} />
)

/** Not where no list is on screen, as on Home and among search results. */
export const BulkActionsAction = () =>
  useOfferOfList() ? (
    <ListActionItem
      label="Bulk actions"
      icon={BulkEditIcon}
      onPress={() => void openBulkActionsSubMenu()}
    />
  ) : null

export const ChangeThemeAction = () => (
  <ListActionItem
    label="Change theme"
    icon={AutoThemeIcon}
    onPress={() => void openThemeSubMenu()}
  />
)

export const OpenFeedbackAction = () => (
  <ListActionItem
    label="Support and feedback"
    icon={FeedbackIcon}
    onPress={() => void openFeedbackSubMenu()}
  />
)
