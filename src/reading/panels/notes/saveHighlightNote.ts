import { afterOtherNoteWrites } from '#/documents/highlights/afterOtherNoteWrites'
import { deleteHighlight, updateHighlightNote } from '#/documents/highlights/highlights'
import { getNoteFromHighlight } from '#/documents/stateGetters'
import { joinTexts } from '#/foundations/documents/noteTexts'

const BY_TAP = { userInteraction: 'tap' }

/** What others have written since `knownText`, and the field hasn't shown yet, stays. */
export const saveHighlightNote = (
  highlightId: string,
  text: string,
  knownText: string,
): Promise<void> =>
  afterOtherNoteWrites(highlightId, async (highlight) => {
    if (highlight) {
      const current = await getNoteFromHighlight(highlight)
      const note = joinTexts({ before: knownText, after: text, current })
      await updateHighlightNote(highlight, note, { ...BY_TAP, isUndoable: false })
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
