import { deleteHighlight, updateHighlightNote } from '#/documents/highlights/highlights'
import { getDocument } from '#/documents/stateGetters'
import type { Highlight } from '#/foundations/documents/documentTypes'

const BY_TAP = { userInteraction: 'tap' }

let lastStep: Promise<unknown> = Promise.resolve()

/** One after the other: each step finds the note that the one before has left. */
function afterOthers(
  highlightId: string,
  step: (highlight: Highlight) => Promise<unknown>,
): Promise<void> {
  const thisStep = lastStep.then(async () => {
    const highlight = await getDocument<Highlight>(highlightId)
    // One that is deleted by now has taken its note along.
    if (highlight) {
      await step(highlight)
    }
  })
  // Its caller hears of a failure; the next step doesn't depend on it.
  lastStep = thisStep.catch(() => {})
  return thisStep
}

export const saveHighlightNote = (highlightId: string, text: string): Promise<void> =>
  afterOthers(highlightId, (highlight) =>
    updateHighlightNote(highlight, text, { ...BY_TAP, isUndoable: false }),
  )

/** For a highlight that was made only to hold a note or tags. */
export const deleteHighlightIfBare = (highlightId: string): Promise<void> =>
  afterOthers(highlightId, async ({ id, children, tags }) => {
    if (!children?.length && Object.keys(tags ?? {}).length === 0) {
      await deleteHighlight(id, { ...BY_TAP, shouldShowToast: false })
    }
  })
