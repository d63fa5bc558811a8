import { globalState } from '#/store/state/globalState'
import type { HighlightResizeState } from '#/store/state/stateTree'

export const useHighlightResizeState = (): HighlightResizeState =>
  globalState((state) => state.highlightResizeState)

/** A finger on an edge of a highlight must not pull in a sidebar. */
export const useShouldHighlightResizeStateBlockSidebarGestures = (): boolean =>
  globalState(
    ({ highlightResizeState: { status, idsOfHighlightsWithResizeHandlesShown } }) =>
      status !== 'inactive' || idsOfHighlightsWithResizeHandlesShown.length > 0,
  )
