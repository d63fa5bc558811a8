/*
 * Draws the row that leads to the new feed documents and, below it, the folders with their feeds.
 * Folders are joined to saved views by filteredViewId and to the caller's feeds by rssSourceId,
 * and whatever finds no partner is left out. A press on a row closes the drawer and navigates,
 * while a press on the chevron just changes the folder's stored flag and stays here. The rows form
 * one block, so the marks for first and last are worked out across folders and feeds together.
 */
import { Fragment } from 'react'
import { StyleSheet, TouchableOpacity } from 'react-native'
import { type DrawerNavigation, leaveDrawerFor } from '#/app/drawers/drawerNavigation'
import { FeedItem, type ListedFeed } from '#/app/drawers/FeedItem'
import { updateRssFolderIsCollapsedInMobile } from '#/documents/feeds/feedFolders'
import { useViewBadgeContent } from '#/documents/highlights/highlightHooks'
import { FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import { Haptics } from '#/foundations/haptics'
import type { FilteredView, RssFolder } from '#/foundations/stateTypes'
import { useRssFolders } from '#/store/lists/feedFolderHooks'
import { useSavedFilteredViews } from '#/store/lists/libraryHooks'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { ChevronRightIcon, FeedIcon, FolderIcon } from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import { inTab } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

interface FeedFoldersListProps {
  navigation: DrawerNavigation
  feeds: ListedFeed[]
}

/** The way to all that is new, and the folders. */
export function FeedFoldersList({ navigation, feeds }: FeedFoldersListProps) {
  const theme = useTheme()
  const views = useSavedFilteredViews()
  // Joins and filters in one pass, since an empty array adds nothing. The length is then that of
  // the folders drawn: of three folders with one view absent, two remain and index 1 is the last.
  // Counting the unfiltered folders would leave the block without its last row.
  const folders = useRssFolders().flatMap((folder) => {
    const view = views.find(({ id }) => id === folder.filteredViewId)
    return view ? [{ folder, view }] : []
  })
  const openFeed = () =>
    leaveDrawerFor(navigation).navigate(
      ...inTab('Feed', 'TabsList', { screen: FeedDocumentLocation.New }),
    )
  return (
    <>
      <ListItemWithIcon
        isFirst
        isLast={folders.length === 0}
        name="Feed"
        leftElement={<SvgIcon svg={FeedIcon} color={theme.orange70} />}
        onPress={openFeed}
      />
      {folders.map(({ folder, view }, index) => (
        <FolderItem
          key={folder.id}
          folder={folder}
          rssFolderFilteredView={view}
          isLast={index === folders.length - 1}
          navigation={navigation}
          feeds={feeds}
        />
      ))}
    </>
  )
}

interface FolderItemProps extends FeedFoldersListProps {
  folder: RssFolder
  rssFolderFilteredView: FilteredView
  /**
   * Says that no further folder follows. The folder's own row may still have its feeds beneath it.
   */
  isLast: boolean
}

function FolderItem({
  folder,
  rssFolderFilteredView: view,
  isLast,
  navigation,
  feeds,
}: FolderItemProps) {
  const theme = useTheme()
  // The copy asks for a count whatever the saved view says about it, and leaves the saved view as
  // it is.
  const badge = useViewBadgeContent({ view: { ...view, showCountBadge: true } })
  const isCollapsed = folder.isCollapsedInMobileSidebar
  // Being empty for a collapsed folder, this list decides both which rows are drawn and which one
  // is last. A child whose feed is not among the given feeds is skipped: of two children with one
  // feed known, one row is left.
  const feedsInFolder = isCollapsed
    ? []
    : folder.childrenRssItems.flatMap(({ id, rssSourceId }) => {
        const feed = feeds.find((it) => it.id === rssSourceId)
        return feed ? [{ id, feed }] : []
      })
  // Unlike a single feed, a folder hands on the id of its saved view along with the query and the
  // name.
  const open = () =>
    leaveDrawerFor(navigation).navigate(
      ...inTab('Feed', 'FeedFilteredViewDocumentList', {
        screen: FilteredViewScreen.SplitBySeenStatusUnseen,
        filterQuery: view.query,
        queryName: view.name,
        canGoBack: false,
        filteredViewId: folder.filteredViewId,
      }),
    )
  // The folder keeps no state of its own. The new value is the opposite of the one last drawn, and
  // the chevron turns once the store hands down the changed folder. The haptic tap is not awaited,
  // so it cannot hold up the change.
  const toggle = () => {
    void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
    updateRssFolderIsCollapsedInMobile(folder.id, !isCollapsed, { userInteraction: 'click' })
  }

  // The end of the block moves with the folding. If the last folder is open with two feeds, its
  // own row is not last but the feed at index 1 is; once collapsed, the folder's row is last
  // again. A folder without children gets an empty element in place of the chevron.
  return (
    <Fragment>
      <ListItemWithIcon
        isLast={isLast && feedsInFolder.length === 0}
        name={view.name}
        badgeContent={badge}
        leftElement={<SvgIcon svg={FolderIcon} color={theme.iconSecondary} />}
        rightElement={
          folder.childrenRssItems.length > 0 ? (
            <TouchableOpacity
              role="button"
              aria-label={`Feeds in ${view.name}`}
              aria-expanded={!isCollapsed}
              activeOpacity={1}
              hitSlop={10}
              onPress={toggle}
            >
              <SvgIcon
                svg={ChevronRightIcon}
                color={theme.iconTertiary}
                style={isCollapsed ? undefined : styles.turned}
              />
            </TouchableOpacity>
          ) : (
            <Fragment />
          )
        }
        onPress={open}
      />
      {feedsInFolder.map(({ id, feed }, index) => (
        <FeedItem
          key={id}
          item={feed}
          isFirst={false}
          isLast={isLast && index === feedsInFolder.length - 1}
          navigation={navigation}
          itemStyles={styles.indented}
          showCountBadge
        />
      ))}
    </Fragment>
  )
}

/**
 * A quarter turn clockwise makes the chevron that points right point down, which marks an open
 * folder.
 */
const styles = StyleSheet.create({
  indented: { paddingLeft: 32 },
  turned: { transform: [{ rotate: '90deg' }] },
})
