import {
  type DocumentLocation,
  type FeedDocumentLocation,
  SortKey,
} from '#/foundations/documents/documentEnums'
import type { SortRule } from '#/foundations/stateTypes'
import { DEFAULT_DOCUMENT_SORT_RULES } from '#/store/lists/sortRules'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

/** The key under which a list's default sort rules are looked up. */
export function getSortActiveViewName({
  activeDocumentLocation,
  documentLocations,
  isFeedView,
}: {
  activeDocumentLocation?: string | null
  documentLocations: string[]
  isFeedView?: boolean
}): string {
  if (isFeedView) {
    return `feed-${activeDocumentLocation}`
  }
  return activeDocumentLocation || documentLocations.find((it) => it !== 'feed') || 'later'
}

export interface CurrentSortRuleParams {
  filterByFeedDocumentLocation?: FeedDocumentLocation | null
  filterByDocumentLocation?: DocumentLocation | null
  listId?: string | null
  sortRules?: SortRule[] | null
  sortRulesKey?: string | null
  state?: GlobalState
  isDigestView?: boolean
}

/** The rule that a document list sorts by: its own, the one stored for it, or its location's. */
export function getCurrentSortRule({
  filterByFeedDocumentLocation,
  filterByDocumentLocation,
  listId,
  sortRules,
  sortRulesKey,
  state = globalState.getState(),
  isDigestView = false,
}: CurrentSortRuleParams): SortRule {
  if (sortRules?.length) {
    return sortRules[0]!
  }

  const defaults: Record<string, SortRule[] | undefined> = DEFAULT_DOCUMENT_SORT_RULES
  const viewName =
    sortRulesKey ??
    getSortActiveViewName({
      activeDocumentLocation: filterByFeedDocumentLocation || filterByDocumentLocation,
      documentLocations: fixBadDocumentLocationsValue(state.persistent.settings.documentLocations),
      isFeedView: Boolean(filterByFeedDocumentLocation),
    })
  const storedRules = listId ? state.client.listSortRules[listId] : undefined
  const rule = storedRules?.[0] ?? defaults[viewName]?.[0] ?? defaults.new![0]!

  // The digest gathers documents of several locations, so the time of the last move says nothing.
  return isDigestView && rule.key === SortKey.LastStatusUpdate
    ? { ...rule, key: SortKey.SavedAt }
    : rule
}
