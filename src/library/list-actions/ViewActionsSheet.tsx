/*
 * Builds the sheet for a saved view, which is either a filtered view or a feed folder; a set
 * `rssFolderId` tells them apart and decides the titles, the labels and where a deletion leads.
 * The sheet finds the view on screen and passes it down, so the inner components can count on
 * having one. What may be edited or deleted is asked of the shared rules in `viewConstants`.
 */
import { removeFilteredView } from '#/documents/filteredViews'
import {
  isAllowedToDeleteFilteredView,
  isAllowedToEditFilteredView,
} from '#/filters-compiler/viewConstants'
import { SubMenu } from '#/foundations/screenEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import {
  BulkActionsAction,
  SortDocumentsAction,
  SplitViewAction,
} from '#/library/list-actions/commonActions'
import { useListOnScreen } from '#/library/listOnScreen'
import { useShowInTab } from '#/lists/tabs/useShowInTab'
import { openEditQuerySubMenu, openEditViewSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { EditIcon, SearchIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { inTab } from '#/ui/routes'
import { confirm } from '#/ui/sheet/confirm'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'

const close = () => void setMobileSubmenuOpen(SubMenu.ViewActions, false)

/** For a saved view or a feed folder. */
export function ViewActionsSheet() {
  const { view } = useListOnScreen()
  // The view can vanish while the sheet is open, for instance through the deletion below. The
  // sheet then has no rows to show, and this hook is told so.
  useCloseWhenGone(SubMenu.ViewActions, !view)
  return (
    <TitledSheet
      sheet={SubMenu.ViewActions}
      title={view?.rssFolderId ? 'Folder actions' : 'Filtered view actions'}
      openHeight={400}
    >
      {view ? <Actions view={view} /> : null}
    </TitledSheet>
  )
}

/**
 * Being a folder and being editable are separate questions. An editable view gets all the rows; a
 * folder that isn't editable can still be renamed and sorted, but has no query or split row; a
 * view that is neither keeps only the bulk actions.
 */
function Actions({ view }: { view: FilteredView }) {
  const isFolder = Boolean(view.rssFolderId)
  const isEditable = isAllowedToEditFilteredView(view)
  return (
    <>
      <List>
        {isFolder || isEditable ? (
          <>
            <ListActionItem
              label={isFolder ? 'Edit folder name and description' : 'Edit name and description'}
              icon={EditIcon}
              onPress={() => void openEditViewSubMenu()}
            />
            {isEditable ? (
              <ListActionItem
                label="Edit query"
                icon={SearchIcon}
                onPress={() => void openEditQuerySubMenu()}
              />
            ) : null}
            <SortDocumentsAction />
            {isEditable ? <SplitViewAction /> : null}
          </>
        ) : null}
        <BulkActionsAction />
      </List>
      {isAllowedToDeleteFilteredView(view.id) ? <DeleteView view={view} /> : null}
    </>
  )
}

function DeleteView({ view }: { view: FilteredView }) {
  const showInTab = useShowInTab()
  // Closes the sheet before the view goes away. `view` is held by this closure, so its folder id
  // can still be read after the removal.
  const remove = () => {
    close()
    removeFilteredView(view.id, { userInteraction: 'tap' })
    // The list on screen has lost its view, so the user is taken elsewhere: from a folder to the
    // "unseen" list of the Feed tab, from a filtered view to the Search tab.
    if (view.rssFolderId) {
      showInTab(inTab('Feed', 'TabsList', { screen: 'unseen' }))
    } else {
      showInTab(inTab('Search', 'DocumentSearchContainer'))
    }
  }
  return (
    <List>
      {view.rssFolderId ? (
        <ListActionItem
          isDanger
          label="Delete folder"
          onPress={() =>
            confirm('Delete folder?', 'Are you sure you want to delete this folder?', remove)
          }
        />
      ) : (
        <ListActionItem
          isDanger
          label="Delete filtered view"
          onPress={() =>
            confirm(
              'Permanently delete this filtered view?',
              'If you click Delete, none of your documents will be deleted, but the filter will be permanently removed and need to be manually recreated.',
              remove,
            )
          }
        />
      )}
    </List>
  )
}
