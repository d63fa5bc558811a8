/*
 * Turns the stored feeds into a searchable list and draws it in the drawer below the folders. The
 * query narrows the rows, while isSearching follows the focus of the search field and hides the
 * folders meanwhile. The two are separate, so leaving the field brings the folders back with the
 * rows still filtered.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DrawerPage } from '#/app/drawers/DrawerPage'
import type { DrawerNavigation } from '#/app/drawers/drawerNavigation'
import { FeedFoldersList } from '#/app/drawers/FeedFoldersList'
import { FeedItem, type ListedFeed } from '#/app/drawers/FeedItem'
import { searchRows } from '#/app/drawers/searchRows'
import { Spacing } from '#/foundations/layout/spacing'
import { globalState } from '#/store/state/globalState'
import { SearchBar } from '#/ui/text/SearchBar'
import { ThemedText } from '#/ui/text/ThemedText'

/** The feed folders with what is new in them, and all feeds. */
export function FeedsDrawerContent({ navigation }: { navigation: DrawerNavigation }) {
  const [isSearching, setIsSearching] = useState(false)
  const [query, setQuery] = useState('')
  const rssFeeds = globalState(({ persistent }) => persistent.rssFeeds)
  // The id is written after the spread, so the record's key wins over an id within the feed. A
  // record { f1: { name: 'A' } } becomes [{ name: 'A', id: 'f1' }], and an absent one becomes an
  // empty list.
  const feeds = useMemo(
    (): ListedFeed[] => Object.entries(rssFeeds ?? {}).map(([id, feed]) => ({ ...feed, id })),
    [rssFeeds],
  )
  // A feed stays if the query is found in its name or in its description.
  const shownFeeds = useMemo(
    () => searchRows(feeds, query, ({ name, description }) => [name, description]),
    [feeds, query],
  )
  // The folders get the unfiltered feeds, so a query left in the field does not thin them out.
  // While they are hidden, null holds their place among the children; the search field keeps its
  // slot and is not mounted anew when its own focus changes this state.
  return (
    <DrawerPage
      navigation={navigation}
      rows={shownFeeds}
      renderRow={(feed, position) => <FeedItem {...position} item={feed} navigation={navigation} />}
    >
      {isSearching ? null : (
        <>
          <ThemedText role="heading" style={styles.title}>
            Browse
          </ThemedText>
          <FeedFoldersList navigation={navigation} feeds={feeds} />
        </>
      )}
      <ThemedText role="heading" style={[styles.subtitle, !isSearching && styles.belowFolders]}>
        All feeds
      </ThemedText>
      {feeds.length > 0 || query !== '' ? (
        <View style={styles.search}>
          <SearchBar
            placeHolder="Find feed"
            searchQuery={query}
            setSearchQuery={setQuery}
            showCancel={false}
            onFocus={() => setIsSearching(true)}
            onBlur={() => setIsSearching(false)}
          />
        </View>
      ) : null}
    </DrawerPage>
  )
}

const styles = StyleSheet.create({
  title: { fontSize: 26, fontWeight: '600', marginBottom: 14 },
  subtitle: { fontSize: 17, fontWeight: '600' },
  belowFolders: { marginTop: 24 },
  search: { marginVertical: Spacing.baseHorizontalMargin },
})
