/*
 * Finds, for a list of feeds, the filtered views whose query names them.
 */
import type { FilteredView } from '#/foundations/stateTypes'

/**
 * Looks at the query as plain text. For the feed `f1`, both `rssSource:"f1"` and `rss_source:f1`
 * count.
 */
const namesFeed = (query: string, feedId: string): boolean =>
  ['rssSource:', 'rss_source:'].some(
    (key) => query.includes(`${key}"${feedId}"`) || query.includes(key + feedId),
  )

/** A feed that no view names has no entry. */
export function getFilteredViewsByFeedId(
  filteredViews: Record<string, FilteredView> | undefined,
  feedIds: string[],
): Record<string, FilteredView[]> {
  const views = Object.values(filteredViews ?? {})
  return Object.fromEntries(
    feedIds
      .map((id) => [id, views.filter(({ query }) => query && namesFeed(query, id))] as const)
      .filter(([, found]) => found.length > 0),
  )
}
