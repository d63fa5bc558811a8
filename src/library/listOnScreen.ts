import { useMemo } from 'react'
import { tokenizer } from '#/filters-compiler/parser'
import { getFeedIdFromTokens, getTagNameFromTokens } from '#/filters-compiler/viewConstants'
import type { FilteredView } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'

export interface ListOnScreen {
  /** The saved view that the list shows, if it is one. */
  view: FilteredView | undefined
  /** Of the view, or of a list that nobody has saved. */
  query: string
  /** Empty unless the query selects exactly one feed. */
  feedId: string
  /** Empty unless the query selects exactly one tag. */
  tagName: string
}

/** The list that the sheets act on. */
export function useListOnScreen(): ListOnScreen {
  const { savedFilterView: view, filterQuery } = globalState(
    (state) => state.mobileFocusedListState,
  )
  const query = view?.query || filterQuery || ''
  return useMemo(() => {
    const tokens = query ? tokenizer(query).tokens : []
    return {
      view,
      query,
      feedId: getFeedIdFromTokens(tokens),
      tagName: getTagNameFromTokens(tokens),
    }
  }, [view, query])
}
