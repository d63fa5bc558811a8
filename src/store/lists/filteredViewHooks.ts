/*
 * Gives React components the saved views from the persistent state: all of them by id, all as an
 * array, or one by its id. The array is derived from the record, and the digest hook is the lookup
 * by id with a fixed id.
 */
import { useMemo } from 'react'
import { todaysDailyDigestId } from '#/filters-compiler/viewConstants'
import type { FilteredView } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'
import { useGlobalStateWithFallback } from '#/store/state/useGlobalStateWithFallback'

/** By view id. */
export function useFilteredViews(): Record<string, FilteredView> {
  return useGlobalStateWithFallback({}, ({ persistent }) => persistent.filteredViews)
}

export function useFilteredViewsArray(): FilteredView[] {
  const filteredViews = useFilteredViews()
  // Object.values builds a new array at each call, so the memo hands out the same one until the
  // record changes.
  return useMemo(() => Object.values(filteredViews), [filteredViews])
}

export function useFilteredView(id: string | null | undefined): FilteredView | undefined {
  return globalState(({ persistent }) => (id ? persistent.filteredViews?.[id] : undefined))
}

export function useTodaysDailyDigestFilteredView(): FilteredView | undefined {
  return useFilteredView(todaysDailyDigestId)
}
