import { type FeedPost, identityOf } from './parseFeedText'

const MINUTE = 60_000

/** What a look notes of a post, each with the time when the post was published. */
export const keysOf = ({ id, url, published, title }: FeedPost) => ({
  id,
  link: identityOf(url),
  title: `${published} ${title}`,
  number: numberOf(url),
})

/** Behind a story's headline, which may change, and the rest of its address and its id with it. No day says as much. */
const numberOf = (url: string): string | undefined =>
  /[-/](?!(19|20)\d\d[01]\d[0-3]\d)\d{7,}(?=(\.\w+)?\/?([?#]|$))/.exec(url)?.[0]

/**
 * What no look at the feed has found yet. A post is what its id says. Where ids change from look to look or pass
 * from post to post, it is its link, and where links change its title and time.
 *
 * @param dateOf The time that earlier looks have noted under a key.
 * @param earlierTitles Where those looks noted no ids yet: the titles of all that they found.
 */
export function listUnseenPosts(
  posts: FeedPost[],
  dateOf: (key: string) => number | undefined,
  earlierTitles?: ReadonlySet<string>,
): FeedPost[] {
  // Posts without a date, and those of feeds that date all anew, are as old as the look.
  const lastMinute = Date.now() - MINUTE
  const found = posts.map((post) => {
    const keys = keysOf(post)
    const byId = keys.id === undefined ? undefined : dateOf(keys.id)
    const byLink = dateOf(keys.link)
    const isUndated = post.published > lastMinute
    const hasTitleOf = (date?: number) =>
      date !== undefined && dateOf(keysOf({ ...post, published: date }).title) !== undefined
    const isLike = (date?: number) => post.published === date || hasTitleOf(date)
    return {
      post,
      title: keys.title,
      number: keys.number,
      byId,
      byLink,
      isUndated,
      isLikeLast: isLike(byLink),
      // A feed of one post may keep its id and link for the next one.
      hasKeptId:
        byId !== undefined &&
        (byLink === undefined || posts.length === 1 ? isLike(byId) : byLink === byId),
      isUnchanged: post.published === byLink || (isUndated && hasTitleOf(byLink)),
    }
  })
  const keepers = found.filter(({ hasKeptId }) => hasKeptId).length
  const losers = found.filter(
    ({ post, byId, byLink, isLikeLast }) => post.id && byId !== byLink && isLikeLast,
  )
  // One alone may be today's weather, with the link and the title of yesterday's.
  const areIdsOfUse =
    (!earlierTitles || posts.length === 1) &&
    losers.length <= keepers + (losers.some(({ isUnchanged }) => isUnchanged) ? 0 : 1)

  // A corrected story keeps its link. Else the number counts the issues of a letter, or a podcast's episodes.
  const isCorrected = ({ post, byLink }: (typeof found)[number]) =>
    byLink !== undefined && post.earlierIds.some((id) => dateOf(id) === byLink)
  const areAllIdsReused = keepers === 0 && found.every(({ byId }) => byId !== undefined)
  const isInPlace = (it: (typeof found)[number]) => {
    if (!it.post.id || !areIdsOfUse) {
      return it.byLink !== undefined && (posts.length > 1 || it.isUndated || it.isLikeLast)
    }
    return it.byId === undefined
      ? it.isUnchanged || isCorrected(it)
      : it.hasKeptId || it.isUndated || !areAllIdsReused
  }
  const inPlace = found.filter(isInPlace)
  // Beside a post that is known, one of the same title or number and the same time is another.
  const titlesInPlace = new Set(inPlace.map(({ title }) => title))
  const numbersInPlace = new Set(inPlace.map(({ post, number }) => `${post.published} ${number}`))
  return found
    .filter((it) => !inPlace.includes(it))
    .filter(({ title }) => dateOf(title) === undefined || titlesInPlace.has(title))
    .filter(
      ({ post, number }) =>
        number === undefined ||
        dateOf(number) !== post.published ||
        numbersInPlace.has(`${post.published} ${number}`),
    )
    .filter(({ post, isUndated }) => !isUndated || !earlierTitles?.has(post.title))
    .map(({ post }) => post)
}
