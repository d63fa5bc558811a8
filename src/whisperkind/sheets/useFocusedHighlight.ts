/*
 * Follows the id of the focused highlight in the store and gives the few fields of it that the
 * sheets use.
 */
import type { Highlight } from '#/foundations/documents/documentTypes'
import { usePartialHighlight } from '#/store/documentHooks'
import { focusedHighlightIdState } from '#/store/state/globalState'

export type FocusedHighlight = Pick<
  Highlight,
  'id' | 'parent' | 'content' | 'markdown' | 'location'
>

export function useFocusedHighlight(): FocusedHighlight | null {
  const id = focusedHighlightIdState((state) => state.focusedHighlightId)
  const [highlight] = usePartialHighlight(id, ['id', 'parent', 'content', 'markdown', 'location'])
  // A highlight whose id is not the focused one is held back.
  return highlight?.id === id ? (highlight as FocusedHighlight) : null
}
