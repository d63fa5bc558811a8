import { identifyFeed } from '../../src/foundations/text/identifyFeed'
import type { Library } from '../library/library'
import { sites } from '../sample-library/sampleArticle'
import { feeds } from '../sample-library/texts/feedPosts'
import type { ServerContext } from '../serverContext'

/** A feed in the server's catalogue, by the site that it belongs to. */
export interface KnownFeed {
  domain: string
  url: string
  name: string
  description: string
  image_url: string
  /** Several sites share the host, so the feed says nothing of its other pages. */
  isOneOfSeveral?: boolean
}

/** Each account has its own: the address of a private feed lets in whoever knows it. */
const tableOf = ({ accountId }: Library) => `${accountId}/knownFeeds`

/** The feeds of the sample sites and those that the account's saved pages named. */
export function knownFeeds(server: ServerContext, library: Library): KnownFeed[] {
  const ofSamples = Object.entries(sites).map(([key, { name, host, icon }]) => ({
    domain: host,
    url: `${server.address}/samples/feeds/${key}.xml`,
    name,
    description: feeds.find(({ site }) => site === key)?.description ?? `New on ${name}`,
    image_url: `${server.address}/pictures/${icon}.png`,
  }))
  return [...ofSamples, ...server.store.table<KnownFeed>(tableOf(library)).values()]
}

export function rememberFeed(
  server: ServerContext,
  library: Library,
  pageAddress: string,
  feed: Omit<KnownFeed, 'domain'>,
): void {
  const domain = new URL(pageAddress).hostname.replace(/^www\./, '')
  const known = server.store.table<KnownFeed>(tableOf(library)).get(domain)
  const isOneOfSeveral =
    known && (known.isOneOfSeveral || identifyFeed(known.url) !== identifyFeed(feed.url))
  server.store.write([[tableOf(library), domain, { domain, ...feed, isOneOfSeveral }]])
}
