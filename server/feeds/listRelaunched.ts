import { groupBy, maxBy, minBy, partition } from 'lodash-es'
import type { Library } from '../library/library'
import { keysOf } from './listUnseenPosts'
import type { FeedPost } from './parseFeedText'

const HOUR = 3_600_000

/** Between a post's time and the day that stands for it elsewhere, from zone to zone. */
const MOST_APART = 36 * HOUR

/** Fewer may agree by chance. */
const FEWEST = 3

interface SeenTitle {
  title: string
  published: number
}

/** What looks at a feed have noted of its posts' titles. */
export const listSeenTitles = ({ seenPosts }: Library, feedId: string): SeenTitle[] =>
  [...seenPosts].flatMap(([key, published]) => {
    const title = key.startsWith(`${feedId} `) && /^-?\d+ (.*)/s.exec(key.slice(feedId.length + 1))
    return title ? [{ title: title[1]!, published }] : []
  })

/** Another program writes other quotes and dashes. */
const toWords = (title: string): string =>
  title
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{M}\p{N}]+/gu)
    ?.join(' ') ?? title

/** A plain object would have an entry for a post on "constructor". */
const groupByWords = <T extends { title: string }>(titles: T[]): Map<string, T[]> =>
  new Map(Object.entries(groupBy(titles, ({ title }) => toWords(title))))

/**
 * Which of these posts are known ones, of a site that has changed all ids and links at once, and writes its dates or
 * titles a little differently. A title that returns within days may be tomorrow's: such a post rather comes twice.
 */
export function listRelaunched(
  library: Library,
  feedId: string,
  posts: FeedPost[],
  unseen: FeedPost[],
): FeedPost[] {
  const isSeen = (key?: string) => key !== undefined && library.seenPosts.has(`${feedId} ${key}`)
  const isKept = (post: FeedPost) => isSeen(keysOf(post).id) || isSeen(keysOf(post).link)
  if (unseen.length === 0 || posts.length < FEWEST || posts.some(isKept)) {
    return []
  }
  const seen = listSeenTitles(library, feedId)
  const seenByWords = groupByWords(seen)
  const postsByWords = groupByWords(posts)
  const known = posts.filter(({ title, published }) => {
    const listNear = (titles: Map<string, Pick<FeedPost, 'published'>[]>) =>
      (titles.get(toWords(title)) ?? []).filter(
        (it) => Math.abs(it.published - published) < 2 * MOST_APART,
      )
    const [near, ...others] = listNear(seenByWords)
    return (
      near &&
      Math.abs(near.published - published) < MOST_APART &&
      others.length === 0 &&
      listNear(postsByWords).length === 1
    )
  })
  // News of the same titles, as of the weather in several towns, is later than all before. Forecasts are of days to come.
  const lastLook = library.state.rssFeeds?.[feedId]?.last_updated ?? 0
  const lastSeen = Math.min(lastLook, maxBy(seen, 'published')?.published ?? 0)
  const older = known.filter(({ published }) => published <= lastSeen)
  const start = minBy(known, 'published')?.published ?? 0
  const [titled, untitled] = partition(
    posts.filter(({ published }) => published >= start),
    ({ title }) => seenByWords.has(toWords(title)),
  )
  return older.length >= FEWEST &&
    older.length > known.length / 2 &&
    titled.length > untitled.length
    ? unseen.filter((post) => known.includes(post))
    : []
}
