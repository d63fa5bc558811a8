import type { RssFeed } from '#/foundations/stateTypes'

/** All that lead to a feed: sites, lists and people may go on naming it by one that it had. */
export const getFeedAddresses = ({
  url,
  other_urls = [],
}: Pick<RssFeed, 'url' | 'other_urls'>): string[] => [url, ...other_urls]
