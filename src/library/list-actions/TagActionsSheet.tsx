/*
 * Builds the sheet for the list of one tag and carries out the removal of that tag. Which rows
 * appear depends on two independent lookups: the tag on screen, which may be missing, and the
 * saved view, if the list is one. Sorting and bulk actions need neither and so stay in place.
 */
import { removeTagFromAllDocs } from '#/documents/tags/tags'
import { shortListTag } from '#/filters-compiler/viewConstants'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { pluralize } from '#/foundations/text/text'
import {
  BulkActionsAction,
  SortDocumentsAction,
  SplitViewAction,
} from '#/library/list-actions/commonActions'
import { useListOnScreen } from '#/library/listOnScreen'
import { useTagOnScreen } from '#/library/tags/useTagOnScreen'
import { useShowInTab } from '#/lists/tabs/useShowInTab'
import {
  openCreateViewFromTagSubMenu,
  openEditTagSubMenu,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import { EditIcon, ViewIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { inTab } from '#/ui/routes'
import { confirm } from '#/ui/sheet/confirm'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** For the list of one tag. */
export const TagActionsSheet = () => (
  <TitledSheet sheet={SubMenu.TagActions} title="Tag actions" openHeight={400}>
    <Actions />
  </TitledSheet>
)

/** The list shows only documents, and may be empty while highlights have the tag. */
function describeRemoval({ highlightsCount }: GlobalTag): string {
  // With a count of 0 the text is this sentence alone; with 2 it goes on to say that 2 highlights
  // will lose the tag, too.
  const message = 'Removing this tag will also remove it from all the docs.'
  const highlights = `${highlightsCount} ${pluralize('highlight', highlightsCount)}`
  return highlightsCount > 0 ? `${message} ${highlights} will lose it, too.` : message
}

/**
 * Without a tag the edit, create and remove rows are gone. A saved view swaps "Create view from
 * tag" for "Split view", so those two don't appear together.
 */
function Actions() {
  const showInTab = useShowInTab()
  const { view } = useListOnScreen()
  const { tag } = useTagOnScreen()
  // Gets the name as an argument because `tag` may be undefined here, while the row that calls it
  // has already checked. The removal isn't awaited: the sheet closes and the page of tags shows at
  // once, as the list underneath is that of the removed tag.
  const remove = (tagName: string) => {
    void removeTagFromAllDocs({ tagName, options: { userInteraction: 'tap' } })
    void setMobileSubmenuOpen(SubMenu.TagActions, false)
    showInTab(inTab('Library', 'ManageTags', { previousViewName: 'Library' }))
  }
  return (
    <>
      <List>
        {/* The app sets and seeks this one itself. */}
        {tag && tag.name !== shortListTag ? (
          <ListActionItem
            label="Edit tag"
            icon={EditIcon}
            onPress={() => void openEditTagSubMenu()}
          />
        ) : null}
        {view || !tag ? null : (
          <ListActionItem
            label="Create view from tag"
            icon={ViewIcon}
            onPress={() => void openCreateViewFromTagSubMenu()}
          />
        )}
        <SortDocumentsAction />
        {view ? <SplitViewAction /> : null}
        <BulkActionsAction />
      </List>
      {tag ? (
        <List>
          <ListActionItem
            isDanger
            label="Remove tag"
            onPress={() => confirm('Remove tag?', describeRemoval(tag), () => remove(tag.name))}
          />
        </List>
      ) : null}
    </>
  )
}
