/*
 * Gives React hooks that read views, tags, feeds, the profile and the focused document out of
 * shared state, with plain functions beside them for the parts that compute something. Hooks that
 * pass a selector to globalState redraw their component when the selected value changes. The view
 * statistics work differently: they query the database after mount, one view at a time, and gather
 * the answers in component state. Their loop runs once per mount, guarded by a ref, and the
 * finished flags tell a caller which of its two passes is complete.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { database } from '#/database/database'
import { getLastUpdatedMangoQueryFromView } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { FilterQueryToken } from '#/filters-compiler/parser'
import { isFilteringBySingleFeedOrByFeedTrueAndSingleFeed } from '#/filters-compiler/viewConstants'
import type { DocumentWithTransientData } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView, MangoQuery, Profile, SortRule } from '#/foundations/stateTypes'
import { getWords } from '#/foundations/text/text'
import type { DocumentResult } from '#/store/documentHooks'
import { useDocument, useFocusedDocumentId } from '#/store/documentHooks'
import { useFilteredViews } from '#/store/lists/filteredViewHooks'
import {
  countDocuments,
  useDocumentLocations,
  useGlobalTagsAsObject,
  useViews,
} from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'
import type { ClientDocumentSettings } from '#/store/state/stateTree'
import { useGlobalStateWithFallback } from '#/store/state/useGlobalStateWithFallback'

/** What screens with a sidebar read of the library and its owner. */

const logger = makeLogger('libraryHooks')

export function useFocusedDocument(): DocumentResult<DocumentWithTransientData> {
  return useDocument(useFocusedDocumentId())
}

export function useClientDocumentSettings(
  docId: string | null | undefined,
): ClientDocumentSettings | undefined {
  // The test is for truthiness, so null, undefined and an empty id all give undefined without a
  // lookup.
  return globalState(({ client }) => (docId ? client.documents[docId] : undefined))
}

/**
 * A view without the count key has not been counted, which differs from a count of 0.
 */
type FilteredViewWithStats = FilteredView & { count?: number; lastUpdate?: number }

/** Counts once, when first drawn, one view after the other; each result shows as it arrives. */
export function useFilteredViewsStats({
  computeLastUpdated = true,
  excludeCategoryViews = false,
}: {
  computeLastUpdated?: boolean
  excludeCategoryViews?: boolean
} = {}): {
  viewsWithStats: FilteredViewWithStats[]
  hasFinishedLastUpdate: boolean
  hasFinishedCounts: boolean
} {
  const documentLocations = useDocumentLocations()
  const views = useViews(excludeCategoryViews)
  const [counts, setCounts] = useState<Record<string, number | undefined>>({})
  const [lastUpdates, setLastUpdates] = useState<Record<string, number | undefined>>({})
  const [hasFinishedCounts, setHasFinishedCounts] = useState(false)
  const [hasFinishedLastUpdate, setHasFinishedLastUpdate] = useState(false)

  // The callback closes over the views and locations of the first render, so a view added later
  // gets no count until the component mounts again.
  useRunOnce(async () => {
    const queries = views.map((view) => {
      const query = getLastUpdatedMangoQueryFromView(view, documentLocations)
      // A view without a query stays in the list: it gets a count of 0 and an undefined last
      // update below.
      if (!query) {
        logger.error(`No database query could be built for viewId: ${view.id}`)
      }
      return { id: view.id, query }
    })
    // Awaiting inside the loop keeps a single count query in flight instead of starting one per
    // view together.
    for (const { id, query } of queries) {
      const count = query
        ? await countDocuments(query, `Error getting count result for viewId: ${id}`)
        : 0
      // The functional form merges into the latest map; the counts variable seen here is still the
      // empty one of the first render.
      setCounts((current) => ({ ...current, [id]: count }))
    }
    setHasFinishedCounts(true)
    // With computeLastUpdated off, hasFinishedLastUpdate stays false for good, so a caller that
    // passes false must not wait for it.
    if (!computeLastUpdated) {
      return
    }
    for (const { id, query } of queries) {
      const lastUpdate = query && (await findLastUpdate(query, id))
      setLastUpdates((current) => ({ ...current, [id]: lastUpdate }))
    }
    setHasFinishedLastUpdate(true)
  })

  // The test is for the key and not the value, so a last update that came back undefined still
  // puts its key on the view. Spreading false adds nothing.
  const viewsWithStats = useMemo(
    () =>
      views.map((view) => ({
        ...view,
        ...(view.id in counts && { count: counts[view.id] }),
        ...(view.id in lastUpdates && { lastUpdate: lastUpdates[view.id] }),
      })),
    [views, counts, lastUpdates],
  )
  return { viewsWithStats, hasFinishedLastUpdate, hasFinishedCounts }
}

/**
 * Takes the first match, so which document counts as newest depends on the order the query asks
 * for. A failure is logged and gives undefined, which lets the caller's loop go on with the next
 * view.
 */
async function findLastUpdate(query: MangoQuery, viewId: string): Promise<number | undefined> {
  try {
    const newest = await database.collections.documents.findOne(query)
    return newest?.last_status_update
  } catch (error) {
    logger.error(`Error getting first doc for viewId: ${viewId}`, { error: String(error) })
    return undefined
  }
}

/** The saved views that name a tag, by tag id. */
export function useViewsByTagId(): Record<string, FilteredView[]> {
  const views = useFilteredViews()
  const [tagsById] = useGlobalTagsAsObject()
  return useMemo(() => getViewsByTagId(views, Object.keys(tagsById)), [views, tagsById])
}

/**
 * Searches the query text and does not parse it. Queries 'Tag:news' and 'feed:x' with the ids news
 * and work give only { news: [view] }: the first query is lowercased and matches, the second is
 * filtered out, and work gets no key, so looking it up yields undefined.
 */
export function getViewsByTagId(
  views: Record<string, FilteredView>,
  tagIds: string[],
): Record<string, FilteredView[]> {
  const tagQueries = Object.values(views)
    .map((view) => ({ view, query: view.query.toLowerCase() }))
    .filter(({ query }) => query.includes('tag:'))
  // An id may stand quoted or bare in a query. Both forms share one condition, so a view that uses
  // both is still listed once.
  const findViews = (id: string) =>
    tagQueries.flatMap(({ view, query }) =>
      query.includes(`tag:"${id}"`) || query.includes(`tag:${id}`) ? [view] : [],
    )
  return Object.fromEntries(
    tagIds.map((id) => [id, findViews(id)] as const).filter(([, found]) => found.length > 0),
  )
}

export function useProfileName(): string | null {
  return globalState(({ client }) => getProfileName(client.profile))
}

/**
 * A last name alone gives null, as the first name is required.
 */
function getProfileName(profile: Profile | null): string | null {
  if (!profile?.first_name) {
    return null
  }
  return profile.last_name ? `${profile.first_name} ${profile.last_name}` : profile.first_name
}

export function useProfileNameInitials(): string | null {
  const firstName = globalState(({ client }) => client.profile?.first_name)
  const lastName = globalState(({ client }) => client.profile?.last_name)
  return useMemo(() => getInitials(firstName, lastName), [firstName, lastName])
}

/**
 * With a last name each part gives one letter, so 'mary ann' and 'smith' become 'MS'. Without one,
 * up to two words of the first name are used instead.
 */
export function getInitials(
  firstName: string | undefined,
  lastName: string | undefined,
): string | null {
  if (!firstName) {
    return null
  }
  const names = lastName ? [firstName, lastName] : getWords(firstName, 'unknown').slice(0, 2)
  return names
    .map((name) => name.charAt(0))
    .join('')
    .toLocaleUpperCase()
}

export function useDocumentListSortRules(listId: string): SortRule[] {
  return useGlobalStateWithFallback([], ({ client }) => client.listSortRules[listId])
}

export function useFaviconUrlFromFeedId(feedId: string | null | undefined): string | undefined {
  return globalState(({ persistent }) =>
    feedId ? persistent.rssFeeds?.[feedId]?.image_url : undefined,
  )
}

export function useNameFromFeedId(feedId: string | null | undefined): string | undefined {
  return globalState(({ persistent }) => (feedId ? persistent.rssFeeds?.[feedId]?.name : undefined))
}

export function useFocusedDocumentListQuery(): MangoQuery | null {
  return globalState(({ focusedDocumentListQuery }) => focusedDocumentListQuery)
}

/**
 * The result is memoized by the identity of filterTokens, so tokens changed in place would not be
 * noticed.
 */
export const useIsFilteringBySingleFeedOrByFeedTrueAndSingleFeed = ({
  filterTokens,
}: {
  filterTokens: FilterQueryToken[] | null | undefined
}): boolean =>
  useMemo(() => isFilteringBySingleFeedOrByFeedTrueAndSingleFeed({ filterTokens }), [filterTokens])

/**
 * The ref outlives renders and the repeated effect of React's Strict Mode, so run starts once per
 * mount. Its promise is not awaited, so run has to deal with its own failures.
 */
function useRunOnce(run: () => Promise<void>): void {
  const hasRun = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies(run): it runs once
  useEffect(() => {
    if (!hasRun.current) {
      hasRun.current = true
      void run()
    }
  }, [])
}
