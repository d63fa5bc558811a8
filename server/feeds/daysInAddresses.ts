import type { FeedPost } from './parseFeedText'

const HOUR = 3_600_000
const DAY = 24 * HOUR
const WESTERNMOST = -11 * HOUR
const EASTERNMOST = 14 * HOUR
const DATED = /^https?:\/\/[^/]+\/(?:[^/?#\d]+\/)*(\d{4})\/(\d\d)\/(\d\d)\//
/** Fewer may agree by chance. */
const FEWEST = 3

/**
 * Many programs write all times of a feed in UTC, but the days of their own zone in its addresses. These hold where one
 * zone explains them all: elsewhere they may be those on which somebody began to write.
 *
 * @param posts Whose times are in UTC.
 */
export function takeDaysFromAddresses(posts: Pick<FeedPost, 'url' | 'published' | 'day'>[]): void {
  const dated = posts.flatMap((post) => {
    const [, year, month, day] = DATED.exec(post.url) ?? []
    return day ? [{ post, day: Date.UTC(Number(year), Number(month) - 1, Number(day)) }] : []
  })
  const earliest = Math.max(WESTERNMOST, ...dated.map(({ post, day }) => day - post.published))
  const latest = Math.min(EASTERNMOST, ...dated.map(({ post, day }) => day + DAY - post.published))
  if (dated.length >= FEWEST && earliest < latest) {
    for (const { post, day } of dated) {
      post.day = day
    }
  }
}
