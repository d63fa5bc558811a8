import type { RssFeed } from '#/foundations/stateTypes'

type Named = Pick<RssFeed, 'name' | 'url'>

export const getFeedDisplayName = ({ name, url }: Named): string => name || `No name (${url})`

/** By the name that is shown, so that feeds without one are found too. */
export const isFeedNamed = (feed: Named, searchText: string): boolean =>
  getFeedDisplayName(feed).toLowerCase().includes(searchText.toLowerCase())
