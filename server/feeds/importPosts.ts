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
  const posts = [...library.documents.values()].filter(({ value }) => value.category === 'rss')
  const feedOf = (post: Document) => post.source_specific_data?.rss_feed ?? ''
  const ownPosts = posts.filter(({ value }) => feedOf(value) === feedId)
  // What outlived an earlier subscription, or was saved from it, is there already.
  const keptPosts = posts.filter(
    ({ value }) =>
      !library.state.rssFeeds?.[feedOf(value)] && (!value.deleted_at || value.saved_from_feed_at),
  )
  const identify = (found: typeof posts) =>
    new Set(found.map(({ value }) => identityOf(value.url ?? '')))
  const [own, kept] = [identify(ownPosts), identify(keptPosts)]
  const isOwn = ({ url }: FeedPost) => own.has(identityOf(url))
  const newestDay = Math.max(...ownPosts.map(({ value }) => Number(value.published_date ?? 0)))
  const oldestKnown = feed.posts.findLastIndex(isOwn)
  const isNew = (post: FeedPost, index: number) =>
    ownPosts.length === 0
      ? index < count
      : oldestKnown >= 0
        ? index < oldestKnown
        : // The feed has moved on, or names its posts anew.
          post.published > newestDay
  const newPosts = feed.posts.filter(
    (post, index) => isNew(post, index) && !isOwn(post) && !kept.has(identityOf(post.url)),
  )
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
