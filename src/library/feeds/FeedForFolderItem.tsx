/*
 * Shows a feed as a row that can be marked, with its display name and image, and leaves the mark
 * itself to the parent.
 */
import type { RssFeed } from '#/foundations/stateTypes'
import { FeedImage } from '#/library/feeds/FeedImage'
import { getFeedDisplayName } from '#/library/feeds/feedNames'
import { MarkableItem } from '#/library/feeds/MarkableItem'

interface FeedForFolderItemProps {
  feed: RssFeed & { id: string }
  isAdded: boolean
  /**
   * Gets the id of the feed, so a parent can pass a function that toggles ids as it is.
   */
  onPress: (feedId: string) => void
}

export const FeedForFolderItem = ({ feed, isAdded, onPress }: FeedForFolderItemProps) => (
  <MarkableItem
    name={getFeedDisplayName(feed)}
    image={<FeedImage url={feed.image_url} />}
    isMarked={isAdded}
    onPress={() => onPress(feed.id)}
  />
)
