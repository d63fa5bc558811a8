/*
 * Finds the feed behind a document and tells whether the person already has it. A document that
 * came from a stored feed is answered directly. Otherwise a candidate is taken from the page, the
 * known sites or the address, and is then looked up among the stored feeds.
 */
import { buildSettings } from '#/foundations/build/buildSettings'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { getFeedAddresses } from '#/foundations/feedAddresses'
import type { RssFeed } from '#/foundations/stateTypes'
import { identifyFeed } from '#/foundations/text/identifyFeed'
import { getDomainFromUrl } from '#/foundations/text/urls'

export type FeedCandidate = Pick<RssFeed, 'url' | 'name'>

export interface MatchingFeed {
  possibleRss: FeedCandidate | null
  /** In the person's feeds. */
  storedFeedId?: string
}

interface KnownFeeds {
  /** The person's feeds by id. */
  storedFeeds: Record<string, RssFeed>
  /** By domain; null for a site without a feed. */
  feedsOfSites: Record<string, RssFeed | null>
}

const WITH_FEED = new Set<Category>([Category.RSS, Category.Article])

/** The feed that a document came from, or could have come from. */
export function findFeedOfDocument(
  doc: Pick<Document, 'category' | 'url' | 'source_specific_data'>,
  { storedFeeds, feedsOfSites }: KnownFeeds,
): MatchingFeed {
  const { category, url = '', source_specific_data } = doc
  if (!WITH_FEED.has(category)) {
    return { possibleRss: null }
  }
  // An article's rss_feed is ignored. An id that is no longer stored falls through to the
  // candidates below.
  const ownFeedId = category === Category.RSS ? source_specific_data?.rss_feed : undefined
  const ownFeed = ownFeedId ? storedFeeds[ownFeedId] : undefined
  if (ownFeed) {
    return { possibleRss: ownFeed, storedFeedId: ownFeedId }
  }
  // From the most specific to the least. A site known as null also goes on to deriveFeed.
  const candidate =
    source_specific_data?.site_feed ?? feedsOfSites[getDomainFromUrl(url)] ?? deriveFeed(url)
  // Compared with the several addresses a stored feed can have, so one that moved is still found.
  // Without a candidate there is no identity, and nothing matches.
  const identity = candidate && identifyFeed(candidate.url)
  const [storedFeedId, storedFeed] =
    Object.entries(storedFeeds).find(
      ([, feed]) => identity && getFeedAddresses(feed).includes(identity),
    ) ?? []
  return { possibleRss: storedFeed ?? candidate, storedFeedId }
}

/** Of an author's page on one of two services that keep their feeds at known addresses. */
function deriveFeed(url: string): FeedCandidate | null {
  const { bloggingServiceHost: blogs, newsletterServiceHost: newsletters } = buildSettings
  const host = getDomainFromUrl(url)
  const [, page] = URL.canParse(url) ? new URL(url).pathname.split('/') : []
  // The extra 1 is the dot: "ada.medium.com" gives "ada".
  const author = (service: string) =>
    host.endsWith(`.${service}`) ? host.slice(0, -service.length - 1) : undefined

  if (host === blogs && page) {
    return { url: `https://${blogs}/feed/${page}`, name: `${page} - Medium` }
  }
  if (author(blogs)) {
    return { url: `https://${host}/feed`, name: `${author(blogs)} - Medium` }
  }
  if (author(newsletters) && page === 'p') {
    return { url: `https://${host}/feed`, name: `${author(newsletters)} on Substack` }
  }
  return null
}
