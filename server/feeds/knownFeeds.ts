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
}

/** The feeds of the sample sites and those that saved pages named. */
export function knownFeeds(server: ServerContext): KnownFeed[] {
  const ofSamples = Object.entries(sites).map(([key, { name, host, icon }]) => ({
    domain: host,
    url: `${server.address}/samples/feeds/${key}.xml`,
    name,
    description: feeds.find(({ site }) => site === key)?.description ?? `New on ${name}`,
    image_url: `${server.address}/pictures/${icon}.png`,
  }))
  return [...ofSamples, ...server.store.table<KnownFeed>('knownFeeds').values()]
}

export function rememberFeed(
  server: ServerContext,
  pageAddress: string,
  feed: Omit<KnownFeed, 'domain'>,
): void {
  const domain = new URL(pageAddress).hostname.replace(/^www\./, '')
  server.store.write([['knownFeeds', domain, { domain, ...feed }]])
}
