/*
 * Picks the header buttons for a list from its filters, its saved view and the route it was opened
 * from. At most one add or manage button comes from the feed side, a separate one serves document
 * locations, and a single actions menu closes the row. The conditions overlap, so their order
 * decides.
 */
import { FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import type { DocumentListData } from '#/lists/listQuery'
import {
  openAddDocumentSheet,
  openAddFeedActionsSubmenu,
  openManageFeedsInFolderSubmenu,
  openManageFoldersForFeedSubmenu,
} from '#/store/sheets'
import {
  FeedActionsButton,
  FeedsActionsButton,
  HeaderButton,
  ListMenuButton,
  SaveViewButton,
  TagActionsButton,
  ViewActionsButton,
} from '#/ui/header/headerButtons'
import { AddIcon } from '#/ui/icons/icons'
import type { DocumentListRouteParams } from '#/ui/routes'

interface DocumentListHeaderButtonsProps {
  list: DocumentListData
  params: DocumentListRouteParams
  savedView?: FilteredView
}

/** What can be done with a list depends on what it shows. */
export function DocumentListHeaderButtons({
  list,
  params: { filterQuery, previousRouteName, isFeedView },
  savedView,
}: DocumentListHeaderButtonsProps) {
  // A folder is tested before a single feed. If a folder's list is also filtered by one feed, it
  // gets "Manage feeds", and its menu is that of a view, because `isSingleFeed` is withheld from
  // `ListActionsButton` below.
  const isFeedFolder = Boolean(savedView?.rssFolderId)
  const isSingleFeed = list.isFilteringByOneRss
  const isUnseenFeedTab = list.filterByFeedDocumentLocation === FeedDocumentLocation.New
  // A query opened from either of these routes is not offered for saving.
  const isOpenedFromManager =
    previousRouteName === 'ManageFeedSources' || previousRouteName === 'ManageTags'
  return (
    <>
      {filterQuery && !savedView && !isSingleFeed && !isOpenedFromManager ? (
        <SaveViewButton />
      ) : null}
      {isUnseenFeedTab ? (
        <HeaderButton label="Add feed" icon={AddIcon} onPress={openAddFeedActionsSubmenu} />
      ) : isFeedFolder ? (
        <HeaderButton
          label="Manage feeds"
          icon={AddIcon}
          onPress={openManageFeedsInFolderSubmenu}
        />
      ) : isSingleFeed ? (
        <HeaderButton
          label="Manage folders"
          icon={AddIcon}
          onPress={openManageFoldersForFeedSubmenu}
        />
      ) : null}
      {list.filterByDocumentLocation && !list.filterByFeedDocumentLocation ? (
        <HeaderButton label="Add document" icon={AddIcon} onPress={openAddDocumentSheet} />
      ) : null}
      <ListActionsButton
        isSingleFeed={isSingleFeed && !isFeedFolder}
        isView={Boolean(savedView)}
        isSingleTag={list.isFilteringByOneTag}
        isFeedView={Boolean(isFeedView)}
      />
    </>
  )
}

function ListActionsButton({
  isSingleFeed,
  isView,
  isSingleTag,
  isFeedView,
}: Record<'isSingleFeed' | 'isView' | 'isSingleTag' | 'isFeedView', boolean>) {
  // The first match wins: a saved view that shows one feed and is no folder gets the menu of the
  // feed, not of the view.
  if (isSingleFeed) {
    return <FeedActionsButton />
  }
  if (isView) {
    return <ViewActionsButton />
  }
  if (isSingleTag) {
    return <TagActionsButton />
  }
  // Reached by lists that are neither a single feed, a view nor a single tag.
  return isFeedView ? <FeedsActionsButton /> : <ListMenuButton />
}
