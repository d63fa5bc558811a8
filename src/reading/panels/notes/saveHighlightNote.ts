import { updateHighlightNote } from '#/documents/highlights'
import { getDocument } from '#/documents/stateGetters'
import type { Highlight } from '#/foundations/documentTypes'

let lastSave: Promise<unknown> = Promise.resolve()

/** One after the other: each save replaces the note that the one before has left. */
export function saveHighlightNote(highlightId: string, text: string): Promise<void> {
  const save = lastSave.then(async () => {
    const highlight = await getDocument<Highlight>(highlightId)
    // A highlight deleted in the meantime takes its note along.
    if (highlight) {
      await updateHighlightNote(highlight, text, { isUndoable: false, userInteraction: 'tap' })
    }
  })
  // Its caller hears of a failure; the next save doesn't depend on it.
  lastSave = save.catch(() => {})
  return save
}
