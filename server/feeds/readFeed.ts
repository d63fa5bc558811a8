import { Parser } from 'htmlparser2'
import { map, sortBy } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { decodeText } from '../saving/decodeText'
import {
  FetchError,
  fetchFromWeb,
  findWebAddress,
  keepLogin,
  PassingError,
} from '../saving/fetchFromWeb'
import { Thread } from '../threads/Thread'
import { type Feed, parseFeedText } from './parseFeedText'

/** Some sites still name one that is gone. */
const MOST_LINKS_TRIED = 3

/** A shorter feed is read sooner than a thread starts. */
const SHORT_FEED = 30_000

const thread = new Thread<typeof parseFeedText>('server/feeds/feedThread.ts')

/** `movedTo`: where the site wants to be asked from now on, or the whole of an address without a scheme. */
type FoundFeed = Feed & { movedTo?: string }

/** @throws FetchError */
export const readFeed = async (address: string): Promise<FoundFeed> =>
  (await fetchAndParse(address)).feed ?? fail()

/**
 * Reads a feed, or the feed that a site names.
 *
 * @throws FetchError
 */
export async function findFeed(address: string): Promise<FoundFeed & { isNamedBySite: boolean }> {
  // Many servers call their feeds HTML, so the text itself decides.
  const { feed, text, url } = await fetchAndParse(address)
  if (feed) {
    return { ...feed, isNamedBySite: false }
  }
  let failure: unknown
  for (const link of listFeedLinks(text, url).slice(0, MOST_LINKS_TRIED)) {
    try {
      const target = parseUrl(link, url)
      if (target) {
        return { ...(await readFeed(keepLogin(target, new URL(url)).href)), isNamedBySite: true }
      }
    } catch (error) {
      // Just now; it is the one that people mean.
      if (error instanceof PassingError) {
        throw error
      }
      failure ??= error
    }
  }
  if (failure) {
    throw failure
  }
  return fail()
}

function fail(): never {
  throw new FetchError('There is no feed at this address.')
}

async function fetchAndParse(address: string) {
  const whole = /^https?:/i.test(address) ? undefined : (await findWebAddress(address)).href
  const { bytes, charset, url, privateUrl, movedTo = whole } = await fetchFromWeb(whole ?? address)
  const file = { text: decodeText(bytes, charset), url }
  const feed = bytes.length < SHORT_FEED ? parseFeedText(file) : await thread.call(file)
  return { ...file, url: privateUrl, feed: feed && { ...feed, url: privateUrl, movedTo } }
}

/** As in "/feed/", "/rss.xml" and "/news.atom". */
const NAMED_AS_FEED = /(^|[/.])(atom|feed|rss)(\.xml)?\/?$/i

/**
 * What readers say has a feed of its own, which counts where there is no other. Some pages only have a link in their
 * text, beside those of single posts.
 */
function listFeedLinks(page: string, address: string): string[] {
  const isOfSite = (link: string) => parseUrl(link, address)?.host === new URL(address).host
  const inText: string[] = []
  const links: { href: string; isOfComments: boolean }[] = []
  new Parser({
    onopentag(name, { rel = '', type = '', title = '', href }) {
      const isFeed = /\balternate\b/i.test(rel) && /rss|atom|feed\+json/i.test(type)
      if (name === 'link' && isFeed && href) {
        links.push({ href, isOfComments: /\bcomments\b/i.test(`${title} ${href}`) })
      } else if (name === 'a' && href && NAMED_AS_FEED.test(href) && isOfSite(href)) {
        inText.push(href)
      }
    },
  }).end(page)
  const own = links.filter((it) => !it.isOfComments)
  return links.length > 0 ? map(own.length > 0 ? own : links, 'href') : sortBy(inText, 'length')
}
