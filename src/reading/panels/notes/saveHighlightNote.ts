import { afterOtherNoteWrites } from '#/documents/highlights/afterOtherNoteWrites'
import { deleteHighlight, updateHighlightNote } from '#/documents/highlights/highlights'

const BY_TAP = { userInteraction: 'tap' }

export const saveHighlightNote = (highlightId: string, text: string): Promise<void> =>
  afterOtherNoteWrites(highlightId, async (highlight) => {
    if (highlight) {
      await updateHighlightNote(highlight, text, { ...BY_TAP, isUndoable: false })
    } else if (text.trim()) {
      throw new Error('The highlight was deleted while its note was written')
    }
  })

/** For a highlight that was made only to hold a note or tags. */
export const deleteHighlightIfBare = (highlightId: string): Promise<void> =>
  afterOtherNoteWrites(highlightId, async (highlight) => {
    if (
      highlight &&
      !highlight.children?.length &&
      Object.keys(highlight.tags ?? {}).length === 0
    ) {
      await deleteHighlight(highlightId, { ...BY_TAP, shouldShowToast: false })
    }
  })
