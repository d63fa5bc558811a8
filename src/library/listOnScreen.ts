import { useMemo } from 'react'
import { getTokens } from '#/filters-compiler/parser'
import {
  getFeedIdFromTokens,
  getQueryOfView,
  getTagNameFromTokens,
} from '#/filters-compiler/viewConstants'
import type { FilteredView } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'

interface ListSubject {
  /** The saved view that the list shows, if it is one. */
  view: FilteredView | undefined
  /** Of the view, or of a list that nobody has saved. */
  query: string
  /** Empty unless the query selects exactly one feed. */
  feedId: string
  /** Empty unless the query selects exactly one tag. */
  tagName: string
}

/** What the list on screen shows, for the sheets that act on it. */
export function useListOnScreen(): ListSubject {
  const view = globalState(({ listOnScreen }) => listOnScreen?.savedFilterView)
  const filterQuery = globalState(({ listOnScreen }) => listOnScreen?.filterQuery)
  const query = view ? getQueryOfView(view) : (filterQuery ?? '')
  return useMemo(() => {
    const tokens = getTokens(query)
    return {
      view,
      query,
      feedId: getFeedIdFromTokens(tokens),
      tagName: getTagNameFromTokens(tokens),
    }
  }, [view, query])
}
