import { delay } from '#/foundations/delay'
import { setFocusedHighlightId } from '#/store/transientState'

/**
 * Focusing another highlight closes the sheets of the one before; only after that can the new one's
 * sheet be opened.
 */
export async function openHighlightSheet(id: string, open: () => Promise<void>): Promise<void> {
  setFocusedHighlightId(id)
  await delay()
  await open()
}
