import type { RssFeed } from '#/foundations/stateTypes'
import { identifyFeed } from '#/foundations/text/identifyFeed'

/**
 * All that lead to a feed, as `identifyFeed` writes them: sites, lists and people may go on naming it by one that it
 * had.
 */
export const getFeedAddresses = ({
  url,
  other_urls = [],
}: Pick<RssFeed, 'url' | 'other_urls'>): string[] => [url, ...other_urls].map(identifyFeed)
