import { makeStore } from '#/store/state/makeStore'

/** Whether the reading page holds a selection that can still become a highlight. */
export const canHighlightState = makeStore({ canHighlight: false })

export const useCanHighlight = (): boolean => canHighlightState((state) => state.canHighlight)
