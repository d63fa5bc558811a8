import { parseFragment } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { newDocument } from '../library/newDocument'
import { log } from '../log'
import { countWords } from '../saving/countWords'
import type { ServerContext } from '../serverContext'
import { toLine } from './feedTexts'
import { type Feed, type FeedPost, identityOf } from './parseFeedText'
import { readFeed } from './readFeed'

const DAY = 86_400_000

const LONGEST_PICTURE_ADDRESS = 4096

/**
 * Adds the `count` newest posts of a new subscription, and later what has appeared since. Posts that were
 * there before stay away, and so do deleted ones.
 */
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
  const newPosts = listNewPosts(feed.posts, library, feedId, count)
  library.change((draft) => {
    // Oldest first, so that the newest post is also the one saved last.
    for (const post of newPosts.reverse()) {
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

/** Newest first, as `posts` are. */
function listNewPosts(
  posts: FeedPost[],
  library: Library,
  feedId: string,
  count: number,
): FeedPost[] {
  const held = [...library.documents.values()]
    .map(({ value }) => value)
    .filter(({ category }) => category === 'rss')
  const feedOf = (post: Document) => post.source_specific_data?.rss_feed ?? ''
  const identify = (documents: Document[]) =>
    new Set(documents.map(({ url }) => identityOf(url ?? '')))

  // What outlived an earlier subscription, or was saved from it, is there already.
  const kept = identify(
    held.filter(
      (post) =>
        !library.state.rssFeeds?.[feedOf(post)] && (!post.deleted_at || post.saved_from_feed_at),
    ),
  )
  const ownPosts = held.filter((post) => feedOf(post) === feedId)
  const own = identify(ownPosts)
  const isOwn = ({ url }: FeedPost) => own.has(identityOf(url))
  const oldestOwn = posts.findLastIndex(isOwn)
  const newestDay = Math.max(...ownPosts.map((post) => Number(post.published_date ?? 0)))
  const hasAppearedSince = (post: FeedPost, index: number) =>
    oldestOwn >= 0
      ? index < oldestOwn && !isOwn(post)
      : // The feed has moved on, or names its posts anew.
        post.published > newestDay
  const found = ownPosts.length === 0 ? posts.slice(0, count) : posts.filter(hasAppearedSince)
  return found.filter(({ url }) => !kept.has(identityOf(url)))
}

function makeDocument(
  feed: Feed,
  feedId: string,
  post: FeedPost,
  contentId: string,
  savedAt: number,
) {
  const content = parseFragment(sanitiseContent(post.html))
  const text = toLine({ value: post.html, type: 'html' })
  const picture = [...content.querySelectorAll('img')]
    .map((image) => image.getAttribute('src') ?? '')
    .find((address) => /^https?:/.test(address) && address.length <= LONGEST_PICTURE_ADDRESS)
  return newDocument({
    category: 'rss',
    triage_status: 'feed',
    saved_at: savedAt,
    title: post.title.slice(0, 350),
    author: post.author.slice(0, 250),
    url: post.url,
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

/** A feed that doesn't answer is an everyday thing, and keeps none of the others back. */
export function refreshFeed(
  server: ServerContext,
  library: Library,
  feedId: string,
): Promise<void> {
  return importPosts(server, library, feedId, 5).catch((error: Error) =>
    log.warn('A feed could not be read', { reason: error.message }),
  )
}

/** Looks for news in all subscriptions. */
export async function refreshFeeds(server: ServerContext, library: Library): Promise<void> {
  const feedIds = Object.keys(library.state.rssFeeds ?? {})
  await Promise.all(feedIds.map((feedId) => refreshFeed(server, library, feedId)))
}
