import { StyleSheet, TouchableOpacity } from 'react-native'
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
  ListMenuButton,
  SaveViewButton,
  TagActionsButton,
  ViewActionsButton,
} from '#/ui/header/headerButtons'
import { AddIcon } from '#/ui/icons/icons'
import type { DocumentListRouteParams } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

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
  const isFeedFolder = Boolean(savedView?.rssFolderId)
  const isSingleFeed = list.isFilteringByOneRss
  const isUnseenFeedTab = list.filterByFeedDocumentLocation === FeedDocumentLocation.New
  const isOpenedFromManager =
    previousRouteName === 'ManageFeedSources' || previousRouteName === 'ManageTags'
  return (
    <>
      {filterQuery && !savedView && !isSingleFeed && !isOpenedFromManager ? (
        <SaveViewButton />
      ) : null}
      {isUnseenFeedTab || isFeedFolder || isSingleFeed ? (
        <AddButton
          label={isUnseenFeedTab ? 'Add feed' : isSingleFeed ? 'Manage folders' : 'Manage feeds'}
          onPress={
            isUnseenFeedTab
              ? openAddFeedActionsSubmenu
              : isSingleFeed
                ? openManageFoldersForFeedSubmenu
                : openManageFeedsInFolderSubmenu
          }
        />
      ) : null}
      {list.filterByDocumentLocation && !list.filterByFeedDocumentLocation ? (
        <AddButton label="Add document" onPress={openAddDocumentSheet} />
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
  if (isSingleFeed) {
    return <FeedActionsButton />
  }
  if (isView) {
    return <ViewActionsButton />
  }
  if (isSingleTag) {
    return <TagActionsButton />
  }
  return isFeedView ? <FeedsActionsButton /> : <ListMenuButton />
}

function AddButton({ label, onPress }: { label: string; onPress: () => void }) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      {...HEADER_BUTTON_TOUCH}
      style={styles.button}
      onPress={onPress}
    >
      <SvgIcon svg={AddIcon} color={theme.iconSecondary} />
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: { paddingLeft: 10, marginLeft: 6 },
})
