import { getDocument } from '#/documents/stateGetters'
import type { Highlight } from '#/foundations/documents/documentTypes'

let lastStep: Promise<unknown> = Promise.resolve()

/** One after the other: each step finds the note that the one before has left. */
export function afterOtherNoteWrites(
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
