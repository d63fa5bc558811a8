import { parseFragment } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Library } from '../library/library'
import { newDocument } from '../library/newDocument'
import { log } from '../log'
import { countWords } from '../saving/countWords'
import type { ServerContext } from '../serverContext'
import { type Feed, type FeedPost, readFeed } from './readFeed'

const DAY = 86_400_000

/** Apps store no longer addresses. */
const shorten = (url: string) => url.slice(0, 1000)
const LONGEST_PICTURE_ADDRESS = 4096

/** Adds up to `count` of the newest posts that the library has never held; deleted ones stay away. */
export async function importPosts(
  server: ServerContext,
  library: Library,
  feedId: string,
  count: number,
): Promise<void> {
  const subscription = library.state.rssFeeds?.[feedId]
  if (!subscription) {
    return
  }
  const feed = await readFeed(subscription.url)
  const known = new Set(
    [...library.documents.values()]
      .filter(({ value }) => value.source_specific_data?.rss_feed === feedId)
      .map(({ value }) => value.url),
  )
  const posts = feed.posts.filter(({ url }) => !known.has(shorten(url))).slice(0, count)
  library.change((draft) => {
    // Oldest first, so that the newest post is also the one saved last.
    for (const post of posts.reverse()) {
      const contentId = String(server.clock.stamp())
      draft.putContent({ id: contentId, status: 'success', html: post.html })
      draft.putDocument(makeDocument(feed, feedId, post, contentId, server.clock.stamp()))
    }
    const subscriptions = draft.member('rssFeeds') ?? {}
    const current = subscriptions[feedId]
    if (current) {
      current.name ||= feed.name
      current.description ||= feed.description
      current.image_url ||= feed.imageUrl
      current.db_feed_id ||= feedId
      current.last_updated = Date.now()
      draft.putMember('rssFeeds', subscriptions)
    }
  })
}

function makeDocument(
  feed: Feed,
  feedId: string,
  post: FeedPost,
  contentId: string,
  savedAt: number,
) {
  const content = parseFragment(sanitiseContent(post.html))
  const text = (content.textContent ?? '').trim().replace(/\s+/g, ' ')
  const picture = [...content.querySelectorAll('img')]
    .map((image) => image.getAttribute('src') ?? '')
    .find((address) => /^https?:/.test(address) && address.length <= LONGEST_PICTURE_ADDRESS)
  return newDocument({
    category: 'rss',
    triage_status: 'feed',
    saved_at: savedAt,
    title: post.title.slice(0, 350),
    author: post.author.slice(0, 250),
    url: shorten(post.url),
    site_name: feed.name.slice(0, 350),
    summary: text.slice(0, 300),
    image_url: picture ?? null,
    favicon_url: feed.imageUrl || null,
    published_date: Math.floor(post.published / DAY) * DAY,
    parsed_doc_id: Number(contentId),
    word_count: countWords(text),
    source_specific_data: { rss_feed: feedId },
  })
}

/** Looks for news in all subscriptions; one that doesn't answer keeps none of the others back. */
export async function refreshFeeds(server: ServerContext, library: Library): Promise<void> {
  await Promise.all(
    Object.keys(library.state.rssFeeds ?? {}).map((feedId) =>
      importPosts(server, library, feedId, 5).catch((error: Error) =>
        log.warn('A feed could not be read', { reason: error.message }),
      ),
    ),
  )
}
