import { deleteHighlight, updateHighlightNote } from '#/documents/highlights/highlights'
import { getDocument } from '#/documents/stateGetters'
import type { Highlight } from '#/foundations/documents/documentTypes'

const BY_TAP = { userInteraction: 'tap' }

let lastStep: Promise<unknown> = Promise.resolve()

/** One after the other: each step finds the note that the one before has left. */
function afterOthers(
  highlightId: string,
  step: (highlight: Highlight | null) => Promise<unknown>,
): Promise<void> {
  const thisStep = lastStep.then(async () => {
    await step(await getDocument<Highlight>(highlightId))
  })
  // Its caller hears of a failure; the next step doesn't depend on it.
  lastStep = thisStep.catch(() => {})
  return thisStep
}

export const saveHighlightNote = (highlightId: string, text: string): Promise<void> =>
  afterOthers(highlightId, async (highlight) => {
    if (highlight) {
      await updateHighlightNote(highlight, text, { ...BY_TAP, isUndoable: false })
    } else if (text.trim()) {
      throw new Error('The highlight was deleted while its note was written')
    }
  })

/** For a highlight that was made only to hold a note or tags. */
export const deleteHighlightIfBare = (highlightId: string): Promise<void> =>
  afterOthers(highlightId, async (highlight) => {
    if (
      highlight &&
      !highlight.children?.length &&
      Object.keys(highlight.tags ?? {}).length === 0
    ) {
      await deleteHighlight(highlightId, { ...BY_TAP, shouldShowToast: false })
    }
  })
