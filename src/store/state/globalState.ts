import { produce } from 'immer'
import { getDefaultGlobalState } from '#/store/state/defaultState'
import { makeStore } from '#/store/state/makeStore'
import { forgetRecordedEvents } from '#/store/state/recordedEvents'
import type { GlobalState } from '#/store/state/stateTree'

/** The app's one state tree. Written only through `updateState`. */
export const globalState = makeStore<GlobalState>(getDefaultGlobalState())

/** Back to the defaults, as at the first start, without a trace. For sign-out. */
export function resetGlobalState(): void {
  const { update } = globalState.getState()
  globalState.setState({ ...getDefaultGlobalState(), update }, true)
  // The app may start again in the same process, for somebody else.
  updateFocusedHighlightIdState((state) => {
    state.focusedHighlightId = null
  })
  forgetRecordedEvents()
}

/** Apart from the state tree, since it changes with every touch of a highlight. */
export const focusedHighlightIdState = makeStore<{ focusedHighlightId: string | null }>({
  focusedHighlightId: null,
})

export function updateFocusedHighlightIdState(
  recipe: (state: { focusedHighlightId: string | null }) => void,
): void {
  const next = produce(focusedHighlightIdState.getState(), (draft) => void recipe(draft))
  focusedHighlightIdState.setState(next, true)
}
