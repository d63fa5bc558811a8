/*
 * Turns the stored record of feeds into an array, adds each key as the id and keeps the feeds
 * whose shown name matches.
 */
import { useMemo } from 'react'
import type { RssFeed } from '#/foundations/stateTypes'
import { isFeedNamed } from '#/library/feeds/feedNames'
import { globalState } from '#/store/state/globalState'

/** The subscriptions whose names hold a text. */
export function useMatchingFeeds(searchText: string): (RssFeed & { id: string })[] {
  const feeds = globalState(({ persistent }) => persistent.rssFeeds)
  // The array stays the same one until the feeds or the text change.
  return useMemo(
    () =>
      Object.entries(feeds ?? {})
        .map(([id, feed]) => ({ ...feed, id }))
        .filter((feed) => isFeedNamed(feed, searchText)),
    [feeds, searchText],
  )
}
