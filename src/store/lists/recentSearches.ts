/*
 * Keeps the recent search terms in the client state, oldest first. Saving and deleting both ignore
 * an empty term and share one filter that takes a term out.
 */
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'

const MAX_RECENT_SEARCHES = 19

/** Remembers a search whose result was opened, as the newest. */
export async function saveSearchField(
  term: string,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  if (!term) {
    return
  }
  await updateState(
    (state) => {
      // Taking the term out first moves a repeated one to the end instead of doubling it. The
      // negative slice keeps the last 19, so the oldest drop off the front.
      state.client.recentSearches = [...withoutTerm(state.client.recentSearches, term), term].slice(
        -MAX_RECENT_SEARCHES,
      )
    },
    { ...options, eventName: 'search-terms-updated', isUndoable: false },
  )
}

export async function deleteSearchField(
  term: string,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  if (!term) {
    return
  }
  await updateState(
    (state) => {
      state.client.recentSearches = withoutTerm(state.client.recentSearches, term)
    },
    { ...options, eventName: 'search-term-deleted', isUndoable: false },
  )
}

function withoutTerm(terms: string[] | undefined, term: string): string[] {
  return (terms ?? []).filter((it) => it !== term)
}
