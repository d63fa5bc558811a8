import { setTimeout } from 'node:timers/promises'
import { difference, groupBy, map, pick, sortBy } from 'lodash-es'
import { identifyFeed } from '../../src/foundations/text/identifyFeed'
import { listAddresses } from '../../src/foundations/text/identifyPage'
import { parseFragment } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import { writeInLine } from '../content/writeInLine'
import type { Library } from '../library/library'
import { newDocument } from '../library/newDocument'
import { log } from '../log'
import { countWords } from '../saving/countWords'
import { FetchError, PassingError, withoutLogin } from '../saving/fetchFromWeb'
import { findLanguage } from '../saving/findLanguage'
import { touchContent } from '../saving/parseDocument'
import { shorten } from '../saving/shorten'
import type { ServerContext } from '../serverContext'
import { toLine } from './feedTexts'
import { addAddresses, joinSubscriptions } from './joinSubscriptions'
import { listCorrected } from './listCorrected'
import { listRelaunched, listSeenTitles } from './listRelaunched'
import { keysOf, listUnseenPosts } from './listUnseenPosts'
import { isPhoto } from './missingPictures'
import { type Feed, type FeedPost, identityOf, markAddress, markOf } from './parseFeedText'
import { findFeed, readFeed } from './readFeed'

const DAY = 86_400_000

/** For one feed of a site, until the next is asked for as well. */
const PATIENCE = 1000

const LONGEST_PICTURE_ADDRESS = 4096

/** The key of when the ids of a feed's posts were first noted, beside their links. */
const IDS_NOTED = 'ids'

/**
 * Adds the `count` newest posts of a new subscription, and later what has appeared since. Posts that were
 * there before stay away, and so do deleted ones.
 * @param lookedAt The same for all feeds of one look, or the site that answers last would stand on top.
 */
export async function importPosts(
  server: ServerContext,
  library: Library,
  feedId: string,
  count: number,
  lookedAt = Date.now(),
): Promise<void> {
  const subscription = library.state.rssFeeds?.[feedId]
  if (!subscription) {
    return
  }
  const dateOf = (key: string) => library.seenPosts.get(`${feedId} ${key}`)
  const hasNotedIds = dateOf(IDS_NOTED) !== undefined
  // What undoes an unsubscribing may bring the subscription as it was before its first look.
  const isFirstLook = !hasNotedIds || !subscription.last_updated
  // Later, a page in the feed's place may be a network's sign-in, or the home page with the site's main feed.
  const found = isFirstLook ? await findFeed(subscription.url) : undefined
  const feed = found ?? (await readFeed(subscription.url))
  const unknown = listUnseenPosts(
    feed.posts,
    dateOf,
    hasNotedIds ? undefined : new Set(map(listSeenTitles(library, feedId), 'title')),
  )
  const relaunched = listRelaunched(library, feedId, feed.posts, unknown)
  const unseen = difference(unknown, relaunched)
  const isStrange = ({ published }: FeedPost) => published < (subscription.last_updated ?? 0)
  if (
    found?.isNamedBySite &&
    library.seenPosts.has(feedId) &&
    unseen.filter(isStrange).length > feed.posts.length / 2
  ) {
    throw new FetchError('The site names another feed by now.')
  }
  const url = found?.isNamedBySite ? feed.url : (feed.movedTo ?? subscription.url)
  // Somebody may have unsubscribed while the feed was read.
  if (!library.state.rssFeeds?.[feedId] || joinTwin(library, feedId, url)) {
    return
  }
  const corrected = listCorrected(
    library,
    feedId,
    feed.posts.filter((post) => !unseen.includes(post)),
  )
  if (!isFirstLook && unknown.length + corrected.length === 0 && !feed.movedTo) {
    return
  }
  const newPosts = listNewPosts(feed.posts, unseen, library, feedId, count)
  library.change((draft) => {
    const subscriptions = draft.member('rssFeeds') ?? {}
    const current = subscriptions[feedId]!
    const note = (key: string | undefined, time: number) =>
      key && draft.seenPosts.set(`${feedId} ${key}`, time)
    if (feed.posts.length > 0 && !hasNotedIds) {
      note(IDS_NOTED, Date.now())
    }
    // A site's next program may give other ids to posts that are known by their links. One that counts its posts anew
    // gives ids that others had.
    const known = difference(feed.posts, unknown).filter(({ id }) => id)
    if (!known.some(({ id }) => dateOf(id!) !== undefined)) {
      for (const post of known) {
        note(post.id, dateOf(keysOf(post).link) ?? post.published)
      }
    }
    for (const post of unknown) {
      for (const key of Object.values(keysOf(post))) {
        note(key, post.published)
      }
    }
    if (feed.posts.length > 0 && !library.seenPosts.has(feedId)) {
      draft.seenPosts.set(
        feedId,
        Math.min(Date.now(), ...feed.posts.map(({ published }) => published)),
      )
    }
    // Oldest first, so that the newest post is also the one saved last.
    let savedAt = 0
    for (const post of newPosts.reverse()) {
      savedAt = Math.max(savedAt + 1, getTimeInLook(post, lookedAt))
      const contentId = String(server.clock.stamp())
      draft.putContent({ id: contentId, status: 'success', html: post.html })
      draft.putDocument(makeDocument(feed, feedId, post, contentId, savedAt))
    }
    for (const { id, contentId, post } of corrected) {
      const document = draft.document(id)!
      const { image_url, ...fields } = makeDocument(feed, feedId, post, contentId, savedAt)
      Object.assign(document, pick(fields, 'title', 'summary', 'word_count'))
      document.image_url = image_url ?? document.image_url
      draft.putContent({ id: contentId, status: 'success', html: post.html })
      touchContent(document)
    }
    // Until then, one from a list without names is called by its address; older ones have its password there, too.
    if (!current.name || withoutLogin(current.name) === withoutLogin(current.url)) {
      current.name = feed.name || current.name
    }
    const oldUrl = current.url
    current.url = url
    addAddresses(current, oldUrl)
    current.description ||= feed.description
    current.image_url ||= feed.imageUrl
    current.db_feed_id ||= feedId
    current.last_updated = Date.now()
    draft.putMember('rssFeeds', subscriptions)
  })
}

/** Lists go by when a post was saved: those of one look then stand by their dates, ten years within some minutes. */
const getTimeInLook = ({ published }: FeedPost, lookedAt: number): number =>
  Math.round(lookedAt - Math.max(0, lookedAt - published) / 1_000_000)

/**
 * Only a new subscription joins the one that is there: of two that people know, they may end either, and mean to keep
 * the other.
 */
function joinTwin(library: Library, feedId: string, address: string): boolean {
  const subscriptions = library.state.rssFeeds!
  const identity = identifyFeed(address)
  const twin = Object.entries(subscriptions).find(
    ([id, { url }]) => id !== feedId && identifyFeed(url) === identity,
  )
  const isJoining = twin !== undefined && !subscriptions[feedId]!.last_updated
  if (isJoining) {
    joinSubscriptions(library, twin[0], feedId)
  }
  return isJoining
}

/** The newest of a first look, then all but older posts that have moved up where others were taken out. */
function listNewPosts(
  posts: FeedPost[],
  unseen: FeedPost[],
  library: Library,
  feedId: string,
  count: number,
): FeedPost[] {
  const subscriptions = library.state.rssFeeds ?? {}
  const lastLook = subscriptions[feedId]?.last_updated
  // Older subscriptions go on from the day of their last look: what they saw before isn't known.
  const start = library.seenPosts.get(feedId) ?? (lastLook && startOfDay(lastLook))
  // What the subscription brought, and what outlived an earlier one or was saved from it.
  const held = new Set(
    library
      .allDocuments()
      .filter(({ category, source_specific_data, deleted_at, saved_from_feed_at }) => {
        const feed = source_specific_data?.rss_feed ?? ''
        const isKept = !subscriptions[feed] && (!deleted_at || saved_from_feed_at)
        return category === 'rss' && (feed === feedId || isKept)
      })
      .flatMap(listAddresses)
      .map(identityOf),
  )
  const known = posts.filter((post) => !unseen.includes(post))
  const rises = known.filter(
    ({ published }, index) => published > (known[index - 1]?.published ?? published),
  )
  // Some bear a wrong year, or come out of an archive.
  const isNewestFirst = rises.length <= known.length / 4
  const end = isNewestFirst ? posts.lastIndexOf(known.at(-1)!) : 0
  const newestFirst = unseen.toSorted((a, b) => b.published - a.published)
  return (
    start === undefined
      ? newestFirst.slice(0, count)
      : newestFirst.filter((it) => it.published >= start || posts.indexOf(it) < end)
  )
    .map((post) => giveOwnAddress(post, library, feedId))
    .filter(({ url, id = '' }) => !held.has(identityOf(url)) && !held.has(id))
}

/** Today's weather has the address of yesterday's. */
function giveOwnAddress(post: FeedPost, { seenPosts }: Library, feedId: string): FeedPost {
  const { id, link, title } = keysOf(post)
  const isSeen = (key: string) => seenPosts.has(`${feedId} ${key}`)
  return isSeen(link)
    ? { ...post, url: markAddress(post.url, id && !isSeen(id) ? id : markOf(title)) }
    : post
}

const startOfDay = (time: number) => Math.floor(time / DAY) * DAY

function makeDocument(
  feed: Feed,
  feedId: string,
  post: FeedPost,
  contentId: string,
  savedAt: number,
) {
  const content = parseFragment(sanitiseContent(post.html))
  const text = toLine({ value: writeInLine(post.html), type: 'html' })
  const pictures = [...content.querySelectorAll('img')]
    .filter(isPhoto)
    .map((it) => it.getAttribute('src') ?? '')
  const picture = [...pictures, post.thumbnail ?? ''].find(
    (address) => /^https?:/.test(address) && address.length <= LONGEST_PICTURE_ADDRESS,
  )
  return newDocument({
    category: 'rss',
    triage_status: 'feed',
    saved_at: savedAt,
    title: shorten(post.title, 350),
    author: shorten(post.author, 250),
    language: findLanguage(`${post.title} ${text}`, post.language),
    url: post.url,
    site_name: shorten(feed.name, 350),
    summary: shorten(text, 300),
    image_url: picture ?? null,
    favicon_url: feed.imageUrl || null,
    published_date: post.day,
    parsed_doc_id: Number(contentId),
    word_count: countWords(text),
    source_specific_data: { rss_feed: feedId },
  })
}

/** For each feed of a library the look that is at it, or will come to it. */
const looks = new WeakMap<Library, Map<string, Promise<void>>>()

/** When a site last answered for a feed, be it that there is none. */
const answeredAt = new Map<string, number>()

/**
 * Looks for news in these subscriptions, and leaves to an earlier look those that it has yet to finish. Many sites
 * answer only so many requests a minute: each is asked for one feed after another, first for those that have waited
 * longest. A slow one holds up no others.
 */
export async function refreshFeeds(
  server: ServerContext,
  library: Library,
  feedIds = Object.keys(library.state.rssFeeds ?? {}),
): Promise<void> {
  const subscriptions = library.state.rssFeeds ?? {}
  const waiting = looks.get(library) ?? new Map<string, Promise<void>>()
  looks.set(library, waiting)
  const inTurn = sortBy(
    feedIds.filter((id) => !waiting.has(id)),
    (id) => answeredAt.get(id) ?? subscriptions[id]?.last_updated ?? 0,
  )
  const now = Date.now()
  const lookAtSite = async (ids: string[]) => {
    const started: Promise<unknown>[] = []
    for (const id of ids) {
      const look = refreshFeed(server, library, id, now).then(() => waiting.delete(id))
      started.push(look)
      await Promise.race([look, setTimeout(PATIENCE)])
    }
    await Promise.all(started)
  }
  const hostOf = (id: string) => withoutLogin(subscriptions[id]?.url ?? '').split('/')[2]
  for (const ids of Object.values(groupBy(inTurn, hostOf))) {
    const look = lookAtSite(ids)
    for (const id of ids) {
      waiting.set(id, look)
    }
  }
  await Promise.all(feedIds.map((id) => waiting.get(id)))
}

/** A feed that doesn't answer is an everyday thing, and keeps none of the others back. */
async function refreshFeed(
  server: ServerContext,
  library: Library,
  feedId: string,
  lookedAt: number,
): Promise<void> {
  let isRefused = false
  try {
    await importPosts(server, library, feedId, 5, lookedAt)
  } catch (error) {
    isRefused = error instanceof PassingError && (error.isOfSite || error.isOverloaded)
    log.warn('A feed could not be read', { reason: (error as Error).message })
  }
  if (!isRefused) {
    answeredAt.set(feedId, Date.now())
  }
}
