/*
 * Mounts each library sheet the first time its submenu opens and keeps it mounted from then on. A
 * table pairs submenus with sheet components, and each pair gets a small wrapper that watches the
 * open flag of its own submenu. The sheets receive no props, so each has to find its subject and
 * its open state by itself, as AddDocumentSheet does by naming its submenu.
 */
import { type ComponentType, useState } from 'react'
import { SubMenu } from '#/foundations/screenEnums'
import { AddDocumentSheet } from '#/library/AddDocumentSheet'
import { AddFeedFolderSheet } from '#/library/feeds/AddFeedFolderSheet'
import { EditFeedSheet } from '#/library/feeds/EditFeedSheet'
import { ManageFeedsInFolderSheet } from '#/library/feeds/ManageFeedsInFolderSheet'
import { ManageFoldersForFeedSheet } from '#/library/feeds/ManageFoldersForFeedSheet'
import { SubscribeToFeedSheet } from '#/library/feeds/SubscribeToFeedSheet'
import { AddFeedActionsSheet } from '#/library/list-actions/AddFeedActionsSheet'
import { BulkActionsSheet } from '#/library/list-actions/BulkActionsSheet'
import { FeedActionsSheet } from '#/library/list-actions/FeedActionsSheet'
import { FeedsActionsSheet } from '#/library/list-actions/FeedsActionsSheet'
import { LibraryOptionsSheet } from '#/library/list-actions/LibraryOptionsSheet'
import { TagActionsSheet } from '#/library/list-actions/TagActionsSheet'
import { ViewActionsSheet } from '#/library/list-actions/ViewActionsSheet'
import { EditLanguageSheet } from '#/library/metadata/EditLanguageSheet'
import { EditMetadataSheet } from '#/library/metadata/EditMetadataSheet'
import { SortDocumentsSheet } from '#/library/sorting/SortDocumentsSheet'
import { SortFeedsSheet, SortTagsSheet, SortViewsSheet } from '#/library/sorting/tableSortSheets'
import { CreateViewFromTag, EditTagSheet } from '#/library/tags/tagSheets'
import {
  EditQuerySheet,
  EditUnsavedQuerySheet,
  FilterQuerySheet,
} from '#/library/views/querySheets'
import { SplitBySheet } from '#/library/views/SplitBySheet'
import { EditViewSheet, SaveViewSheet } from '#/library/views/viewSheets'
import { useMobileSubmenuOpen } from '#/store/sheets'

/**
 * A sheet has to be listed here for this component to mount it. The record is partial because
 * other submenus, such as DocumentInboxActions, are drawn elsewhere, so the type checker won't
 * report a missing entry.
 */
const SHEETS: Partial<Record<SubMenu, ComponentType>> = {
  [SubMenu.AddDocument]: AddDocumentSheet,
  [SubMenu.AddFeedActions]: AddFeedActionsSheet,
  [SubMenu.AddFeedFolder]: AddFeedFolderSheet,
  [SubMenu.AllCommands]: LibraryOptionsSheet,
  [SubMenu.BulkActions]: BulkActionsSheet,
  [SubMenu.CreateViewFromTag]: CreateViewFromTag,
  [SubMenu.EditFeed]: EditFeedSheet,
  [SubMenu.EditLanguageSheet]: EditLanguageSheet,
  [SubMenu.EditMetadata]: EditMetadataSheet,
  [SubMenu.EditQuery]: EditQuerySheet,
  [SubMenu.EditTag]: EditTagSheet,
  [SubMenu.EditUnsavedQuery]: EditUnsavedQuerySheet,
  [SubMenu.EditView]: EditViewSheet,
  [SubMenu.FeedActions]: FeedActionsSheet,
  [SubMenu.FeedsActions]: FeedsActionsSheet,
  [SubMenu.FilterQuery]: FilterQuerySheet,
  [SubMenu.ManageFeedsInFolder]: ManageFeedsInFolderSheet,
  [SubMenu.ManageFoldersForFeed]: ManageFoldersForFeedSheet,
  [SubMenu.SaveView]: SaveViewSheet,
  [SubMenu.SelectSplitBy]: SplitBySheet,
  [SubMenu.SortFeeds]: SortFeedsSheet,
  [SubMenu.SortTags]: SortTagsSheet,
  [SubMenu.SortViews]: SortViewsSheet,
  [SubMenu.SortList]: SortDocumentsSheet,
  [SubMenu.SubscribeToFeed]: SubscribeToFeedSheet,
  [SubMenu.TagActions]: TagActionsSheet,
  [SubMenu.ViewActions]: ViewActionsSheet,
}

/** The sheets that act on lists, views, feeds and tags. */
export const LibrarySheets = () =>
  Object.entries(SHEETS).map(([subMenu, Sheet]) => (
    <MountedOnceOpened key={subMenu} subMenu={subMenu as SubMenu} Sheet={Sheet} />
  ))

/** There are many, and most people never open most of them. */
function MountedOnceOpened({ subMenu, Sheet }: { subMenu: SubMenu; Sheet: ComponentType }) {
  // Each wrapper subscribes to its own submenu here, and not the parent to all of them, so the
  // open flags are not read in LibrarySheets itself.
  const isOpen = useMobileSubmenuOpen(subMenu)
  // Starting from the current flag lets a sheet that is already open at mounting appear in the
  // first render.
  const [wasOpened, setWasOpened] = useState(isOpen)
  // Setting state while rendering makes React render this component again at once, before its
  // children, so the sheet appears without waiting for an effect. The `!wasOpened` check is what
  // keeps this from looping.
  if (isOpen && !wasOpened) {
    setWasOpened(true)
  }
  // Depends on wasOpened and not on isOpen: a closed sheet stays mounted, can still react to its
  // closing and keeps its React state. Whatever must not survive until the next opening has to be
  // reset by the sheet, as AddDocumentSheet does with its typed text.
  return wasOpened ? <Sheet /> : null
}
