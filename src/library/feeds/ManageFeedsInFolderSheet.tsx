/*
 * Shows the feeds of the folder on screen and the remaining subscriptions in two lists, where each
 * row can be marked in or out. The stored feed ids are the base, and useMarks lays the person's
 * unsaved changes over them. Both lists are narrowed by the same search text. Only the right
 * button writes the result; closing in whatever way drops the search text and the changes.
 */
import { keyBy, uniq } from 'lodash-es'
import { useState } from 'react'
import { View } from 'react-native'
import { updateFeedIdsInFolder } from '#/documents/feeds/feedFolders'
import { SubMenu } from '#/foundations/screenEnums'
import { FeedForFolderItem } from '#/library/feeds/FeedForFolderItem'
import { MARKABLE_ITEM_HEIGHT } from '#/library/feeds/MarkableItem'
import { useMarks } from '#/library/feeds/useMarks'
import { useMatchingFeeds } from '#/library/feeds/useMatchingFeeds'
import { useListOnScreen } from '#/library/listOnScreen'
import { useRssFolders } from '#/store/lists/feedFolderHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { VirtualizedBottomSheetList } from '#/ui/sheet/VirtualizedBottomSheetList'
import { SearchBar } from '#/ui/text/SearchBar'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const close = () => void setMobileSubmenuOpen(SubMenu.ManageFeedsInFolder, false)

/** Which feeds the folder on screen holds. */
export function ManageFeedsInFolderSheet() {
  const windowHeight = useWindowHeight()
  const { view } = useListOnScreen()
  // Undefined when the list on screen belongs to no known folder; the sheet then shows all
  // matching feeds under "Feeds" and has nothing to save to.
  const folder = useRssFolders().find(({ id }) => id === view?.rssFolderId)
  // Without a folder uniq gets undefined and gives an empty array. Removing duplicates also keeps
  // the row keys unique.
  const storedFeedIds = uniq(folder?.childrenRssItems.map(({ rssSourceId }) => rssSourceId))
  const marks = useMarks(storedFeedIds)
  const [searchText, setSearchText] = useState('')
  const feeds = useMatchingFeeds(searchText)

  // Hands over the complete set of ids, not the differences. It includes marked feeds that the
  // search hides at the moment, so saving during a search doesn't drop them.
  const save = () => {
    if (folder) {
      updateFeedIdsInFolder({
        updatedFeedIds: marks.markedIds,
        rssFolderId: folder.id,
        options: { userInteraction: 'tap' },
      })
      close()
    }
  }
  // A row stays in its place when its mark changes.
  const feedsById = keyBy(feeds, 'id')
  // Split by what is stored, not by what is marked, which is why pressing a row doesn't move it.
  // With a and b stored and a search that matches b and c, this gives b and the other list gives
  // c. An id without a matching feed, like a here, becomes an empty array that flatMap removes.
  const feedsInFolder = storedFeedIds.flatMap((id) => feedsById[id] ?? [])
  const otherFeeds = feeds.filter(({ id }) => !storedFeedIds.includes(id))
  const renderFeed = (feed: (typeof feeds)[number]) => (
    <FeedForFolderItem
      key={feed.id}
      feed={feed}
      isAdded={marks.markedIds.includes(feed.id)}
      onPress={marks.toggle}
    />
  )
  return (
    <TitledSheet
      sheet={SubMenu.ManageFeedsInFolder}
      title="Manage feeds in this folder"
      openHeight={windowHeight - 100}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      onRightButtonPress={save}
      onClose={() => {
        setSearchText('')
        // Without this, changes given up with "Cancel" would still be marked at the next opening.
        marks.forgetAll()
      }}
    >
      <View style={{ paddingTop: 16 }}>
        <SearchBar
          searchQuery={searchText}
          setSearchQuery={setSearchText}
          placeHolder="Find feed"
          showCancel={false}
        />
        {feedsInFolder.length > 0 ? (
          <>
            <ListDivider label="In folder" />
            <List style={{ marginTop: 8 }}>{feedsInFolder.map(renderFeed)}</List>
          </>
        ) : null}
        <ListDivider label="Feeds" />
        <VirtualizedBottomSheetList itemHeight={MARKABLE_ITEM_HEIGHT} style={{ marginTop: 8 }}>
          {otherFeeds.map(renderFeed)}
        </VirtualizedBottomSheetList>
      </View>
    </TitledSheet>
  )
}
