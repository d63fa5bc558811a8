import type { PersistentState } from '#/foundations/stateTypes'

/** The server writes an empty list as an empty object. Changes the state in place. */
export function normalisePersistentState<State extends PersistentState>(state: State): State {
  if (!Array.isArray(state.rssFoldersAndItems)) {
    state.rssFoldersAndItems = []
  }
  return state
}
