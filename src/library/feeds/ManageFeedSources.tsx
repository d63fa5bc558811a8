/*
 * Lists the subscriptions that match the search text, in the order the person has set, with a
 * count of documents on each. useShownFeeds joins the stored feeds and their counts with the sort
 * settings, and the screen renders what it returns. While the counts are incomplete, a loading
 * pill shows and useCountingFlag keeps a shared flag raised. Pressing a row opens a list filtered
 * down to that one feed.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useMemo, useState } from 'react'
import { setAreFeedsDocumentCountsIndexing } from '#/documents/feeds/feeds'
import { getFeedItemQueryFromFeedId } from '#/filters-compiler/viewConstants'
import { holdsTyped } from '#/foundations/text/text'
import { BottomPillLoadingIndicator } from '#/library/BottomPillLoadingIndicator'
import { FeedImage } from '#/library/feeds/FeedImage'
import { getFeedDisplayName, isFeedNamed } from '#/library/feeds/feedNames'
import { SearchableListScreen } from '#/library/SearchableListScreen'
import { orderFeeds } from '#/library/sorting/orderRecords'
import { type RssFeedWithStats, useFeedsStats } from '#/store/lists/libraryHooks'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { AddFeedButton, SortFeedsMenuButton } from '#/ui/header/headerButtons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import type { FeedStackParams } from '#/ui/routes'
import { useTheme } from '#/ui/theming'

/** All subscriptions with their numbers of unseen documents; each leads to its documents. */
export function ManageFeedSources({
  route: { params },
  navigation,
}: NativeStackScreenProps<FeedStackParams, 'ManageFeedSourcesInFeed'>) {
  const { listItemBackground } = useTheme()
  const [searchText, setSearchText] = useState('')
  const { feeds, hasFinishedCounts } = useShownFeeds(searchText)
  useCountingFlag(!hasFinishedCounts)
  // A single feed has no stored view of its own here, so the query is built from its id and the
  // title from the name that the row shows.
  const open = (feed: RssFeedWithStats) => {
    navigation.navigate('FeedFilteredViewDocumentList', {
      screen: FilteredViewScreen.SplitBySeenStatusUnseen,
      filterQuery: getFeedItemQueryFromFeedId(feed.id),
      queryName: getFeedDisplayName(feed),
      previousViewName: 'Feeds',
      previousRouteName: 'ManageFeedSources',
    })
    // Clears the search as the person leaves, so the full list is there on coming back.
    setSearchText('')
  }
  return (
    <SearchableListScreen
      title="Feeds"
      canGoBack
      previousViewName={params?.previousViewName}
      headerButtons={
        <>
          <AddFeedButton />
          <SortFeedsMenuButton />
        </>
      }
      placeholder="Find feed"
      searchText={searchText}
      onSearchTextChanged={setSearchText}
      items={feeds}
      renderItem={({ item, index }) => (
        <ListItemWithIcon
          name={getFeedDisplayName(item)}
          isFirst={index === 0}
          isLast={index === feeds.length - 1}
          leftElement={<FeedImage url={item.image_url} />}
          badgeContent={item.docsCount?.toString()}
          itemStyles={{ backgroundColor: listItemBackground }}
          onPress={() => open(item)}
        />
      )}
    >
      <BottomPillLoadingIndicator hasFinishedLoadingStats={hasFinishedCounts} />
    </SearchableListScreen>
  )
}

function useShownFeeds(searchText: string) {
  const { feedsWithStats, hasFinishedCounts } = useFeedsStats()
  const key = globalState(({ client }) => client.sortFeedsByKey)
  const order = globalState(({ client }) => client.sortFeedsByOrder)
  // Filters before it sorts, so only matching feeds are put in order. A feed matches by its shown
  // name or by its description. hasFinishedCounts goes to the sorting and is therefore a
  // dependency too: the order is worked out again once the counts are complete.
  const feeds = useMemo(() => {
    const matchingFeeds = feedsWithStats.filter(
      (feed) => isFeedNamed(feed, searchText) || holdsTyped(feed.description, searchText),
    )
    return orderFeeds(matchingFeeds, key, order, { hasFinishedCounts })
  }, [feedsWithStats, hasFinishedCounts, searchText, key, order])
  return { feeds, hasFinishedCounts }
}

/** The tab bar tells of the counting too. */
function useCountingFlag(isCounting: boolean): void {
  // The cleanup lowers the flag both when counting ends and when the screen goes away halfway
  // through; otherwise the flag would stay up after leaving. If the counts are complete from the
  // start, nothing is written at all.
  useEffect(() => {
    if (isCounting) {
      void setAreFeedsDocumentCountsIndexing(true)
      return () => void setAreFeedsDocumentCountsIndexing(false)
    }
  }, [isCounting])
}
