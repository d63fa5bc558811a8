/*
 * Derives what screens show of views, feeds, tags and sort rules from the global state and the
 * database. Most hooks select a piece of state and memoize what they build from it, so that
 * components get the same object until the source changes. Feed statistics go further: an effect
 * counts documents in the database and merges the numbers into the feeds as they come in.
 */
import { isEqual, keyBy, mapValues, orderBy, partition } from 'lodash-es'
import { useEffect, useMemo, useRef, useState } from 'react'
import { database } from '#/database/database'
import { type QueryInfo, type QuerySubscriptionResult, useFindAll } from '#/database/live/hooks'
import { convertQueryToDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import {
  allDefaultCategoriesQueries,
  articlesQueries,
  emailsQueries,
  epubsQueries,
  getFeedItemQueryFromFeedId,
  pdfsQueries,
  tweetsQueries,
  videosQueries,
} from '#/filters-compiler/viewConstants'
import { type DocumentLocation, SplitByKey } from '#/foundations/documents/documentEnums'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView, MangoQuery, RssFeed, SortRule } from '#/foundations/stateTypes'
import { type CurrentSortRuleParams, getCurrentSortRule } from '#/store/lists/currentSortRule'
import { useFilteredView, useFilteredViews } from '#/store/lists/filteredViewHooks'
import { DEFAULT_SORT_RULES } from '#/store/lists/sortRules'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { useGlobalStateWithFallback } from '#/store/state/useGlobalStateWithFallback'

/** How screens read the library as a whole. */

const logger = makeLogger('stateHooks')

/** Never with "feed", unless it is asked for. */
export function useDocumentLocations({
  shouldIncludeFeed = false,
}: {
  shouldIncludeFeed?: boolean
} = {}): DocumentLocation[] {
  const stored = useGlobalStateWithFallback(
    [],
    ({ persistent }) => persistent.settings?.documentLocations,
  )
  return useMemo(() => {
    const locations = fixBadDocumentLocationsValue(stored)
    return shouldIncludeFeed ? locations : locations.filter((it) => it !== 'feed')
  }, [stored, shouldIncludeFeed])
}

/**
 * The cast widens the list to plain strings, as includes would otherwise refuse a query that may
 * be any text.
 */
const isDefaultCategoryView = ({ query }: FilteredView): boolean =>
  (allDefaultCategoriesQueries as readonly string[]).includes(query)

/**
 * The position in this list is the rank of a view without an order, so moving a line here reorders
 * such views on screen.
 */
const CATEGORY_QUERIES_IN_ORDER: readonly string[] = [
  ...articlesQueries,
  ...epubsQueries,
  ...emailsQueries,
  ...pdfsQueries,
  ...tweetsQueries,
  ...videosQueries,
]

/** By the order that a person gave, else categories first. */
export function sortViews(a: FilteredView, b: FilteredView): number {
  const [orderOfA, orderOfB] = [getViewOrder(a), getViewOrder(b)]
  // Undefined means that a view has no order at all. Two new views both have infinity, so they tie
  // here with 0 and keep their places instead of being sorted by category.
  if (orderOfA !== undefined && orderOfB !== undefined) {
    return compareNumbers(orderOfA, orderOfB)
  }
  return compareNumbers(getCategoryPosition(a), getCategoryPosition(b))
}

/** A new view's order is infinity, which JSON brings back as null. */
const getViewOrder = ({ order }: FilteredView): number | undefined =>
  order === null ? Number.POSITIVE_INFINITY : order

function getCategoryPosition({ query }: FilteredView): number {
  const position = CATEGORY_QUERIES_IN_ORDER.indexOf(query)
  // indexOf gives -1 for a query of no category, which would sort before everything; infinity puts
  // such views after the categories.
  return position === -1 ? Number.POSITIVE_INFINITY : position
}

/** A difference would not do: infinity less infinity is no number. */
const compareNumbers = (a: number, b: number): number => (a === b ? 0 : a > b ? 1 : -1)

/** Pinned views in their order, then the others. */
export function useSavedFilteredViews({
  excludeCategoryViews = false,
}: {
  excludeCategoryViews?: boolean
} = {}): FilteredView[] {
  const views = useViews(excludeCategoryViews)
  return useMemo(() => {
    const [unpinned, pinned] = partition(views, ({ isUnpinned }) => isUnpinned)
    // sort works in place, which is fine here because partition has just made this array. The
    // unpinned views keep the order of the record.
    return [...pinned.sort(sortViews), ...unpinned]
  }, [views])
}

export function useViews(excludeCategoryViews: boolean): FilteredView[] {
  const views = useFilteredViews()
  return useMemo(
    () =>
      Object.values(views).filter((view) => !(excludeCategoryViews && isDefaultCategoryView(view))),
    [views, excludeCategoryViews],
  )
}

export const useSavedFilteredViewById = useFilteredView

/** Nothing when the count failed: one list that can't be counted must not hold up the others. */
export async function countDocuments(
  query: MangoQuery,
  failureMessage: string,
): Promise<number | undefined> {
  try {
    // The await is needed: without it a rejected count would leave the function before the catch
    // could handle it.
    return await database.collections.documents.count(query)
  } catch (error) {
    logger.error(failureMessage, { error: String(error) })
    return undefined
  }
}

/** By feed id, told apart by their addresses. */
export function useRssFeeds(): Record<string, RssFeed> {
  const feeds = useGlobalStateWithFallback({}, ({ persistent }) => persistent.rssFeeds)
  return useMemo(() => makeFeedUrlsUnique(feeds), [feeds])
}

/**
 * Goes through the feeds in the order of the record and returns a new one without changing the
 * feeds passed in. With two feeds 'a' and 'b' at address 'x', 'a' keeps 'x' and 'b' gets 'x (b)'.
 */
export function makeFeedUrlsUnique(feeds: Record<string, RssFeed>): Record<string, RssFeed> {
  const knownUrls = new Set<string>()
  return mapValues(feeds, (feed, id) => {
    // These need no entry in knownUrls, since the id in the text already tells them apart.
    if (!feed.url) {
      return { ...feed, url: `${feed.name} (${id})` }
    }
    if (knownUrls.has(feed.url)) {
      return { ...feed, url: `${feed.url} (${id})` }
    }
    knownUrls.add(feed.url)
    return feed
  })
}

export type RssFeedWithStats = RssFeed & { id: string; docsCount?: number }

/** The feeds, newest first, with their numbers of unseen documents: each counted once, one by one. */
export function useFeedsStats({ isEnabled = true }: { isEnabled?: boolean } = {}): {
  feedsWithStats: RssFeedWithStats[]
  hasFinishedCounts: boolean
} {
  // These are the feeds with their addresses as stored, not the ones made unique by useRssFeeds.
  const feedsById = useGlobalStateWithFallback({}, ({ persistent }) => persistent.rssFeeds)
  const feeds = useMemo(
    () =>
      orderBy(
        Object.entries(feedsById).map(([id, feed]) => ({ ...feed, id })),
        ({ last_updated }) => last_updated ?? 0,
        'desc',
      ),
    [feedsById],
  )
  const [counts, setCounts] = useState<Record<string, number>>({})
  const [hasFinishedCounts, setHasFinishedCounts] = useState(false)

  // A ref, as noting an id needs no render. It lasts as long as the component, so a feed that is
  // deleted and restored meanwhile is not counted again.
  const countedIds = useRef(new Set<string>())
  const countFeeds = async (ids: string[]) => {
    // Each count is awaited before the next starts, so many feeds don't query the database all at
    // once, and each number shows as soon as it is there.
    for (const id of ids) {
      const { mangoQuery } = convertQueryToDatabaseQuery({
        query: getFeedItemQueryFromFeedId(id),
        splitBy: SplitByKey.Seen,
        splitByValue: 'unseen',
      })
      if (!mangoQuery) {
        logger.error(`No database query could be built for feedId: ${id}`)
      }
      const count =
        mangoQuery &&
        (await countDocuments(mangoQuery, `Error getting count result for feedId: ${id}`))
      // The posts of a feed that was added just now are still to come.
      if (count || !hasFinishedCounts) {
        // In the first round a feed gets 0 when it has no documents or its count failed. The
        // updater function builds on the latest counts, so rounds that overlap don't drop each
        // other's numbers.
        setCounts((current) => ({ ...current, [id]: count ?? 0 }))
      }
    }
    setHasFinishedCounts(true)
  }
  // A feed may come later, such as by the undo of its deletion.
  // biome-ignore lint/correctness/useExhaustiveDependencies(countFeeds): what it reads is of this moment
  useEffect(() => {
    const newIds = feeds.map(({ id }) => id).filter((id) => !countedIds.current.has(id))
    // Without any feeds the round still runs, over an empty list, because only its end sets
    // hasFinishedCounts.
    if (isEnabled && (newIds.length > 0 || feeds.length === 0)) {
      // The ids are noted before the counting starts; otherwise a change of the feeds during the
      // round would count them a second time.
      countedIds.current = new Set([...countedIds.current, ...newIds])
      void countFeeds(newIds)
    }
  }, [isEnabled, feeds])

  const feedsWithStats = useMemo(
    () => feeds.map((feed) => (feed.id in counts ? { ...feed, docsCount: counts[feed.id] } : feed)),
    [feeds, counts],
  )
  return { feedsWithStats, hasFinishedCounts }
}

export function useGlobalTagsAsArray(): QuerySubscriptionResult<GlobalTag[]> {
  return useFindAll('global_tags')
}

export function useGlobalTagsAsObject(): [
  Record<string, GlobalTag>,
  QueryInfo<Record<string, GlobalTag>>,
] {
  const [, info] = useGlobalTagsAsArray()
  return useMemo(() => {
    const tagsById = keyBy(info.data, 'id')
    // The rest of the query info is passed on, but its data is replaced so that both elements hold
    // the same record.
    return [tagsById, { ...info, data: tagsById }]
  }, [info])
}

export function useSortRules({
  filteredView,
  listId,
}: {
  filteredView?: FilteredView | null
  listId?: string | null
}): SortRule[] {
  const listRules = globalState(({ client }) => (listId ? client.listSortRules[listId] : undefined))
  // A view's own rules win over those stored for the list, and the default comes last. An empty
  // array counts as rules, since ?? only passes over null and undefined.
  return filteredView?.sortRules ?? listRules ?? DEFAULT_SORT_RULES
}

export function useCurrentSortRule(args: Omit<CurrentSortRuleParams, 'state'>): SortRule {
  // isEqual compares by content, so a rule that is built anew with the same fields causes no
  // render.
  return globalState((state) => getCurrentSortRule({ ...args, state }), isEqual)
}
