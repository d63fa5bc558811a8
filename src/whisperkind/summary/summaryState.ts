import { overrideGeneratedSummaryInDocData } from '#/documents/documentMutators'
import { updateDocument } from '#/documents/updateDocument'
import { isDocumentWithSummary } from '#/foundations/documents/documentPredicates'
import type { UserEvent, UserInteraction } from '#/foundations/stateTypes'
import { updatePropertyInState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

const LONGEST_SUMMARY = 1000

/** The store's mark is one for all documents; this is the one for which it was set last. */
let summarizedDocId: string | undefined

const setMark = async (isSet: boolean, eventName: string, userInteraction: UserInteraction) => {
  await updatePropertyInState('isDocumentSummaryGenerating', isSet, { eventName, userInteraction })
}

export function startDocumentSummaryGeneration(
  userInteraction: UserInteraction,
  docId?: string,
): Promise<void> {
  summarizedDocId = docId
  return setMark(true, 'document-summary-generation-started', userInteraction)
}

export const stopDocumentSummaryGeneration = (userInteraction: UserInteraction): Promise<void> =>
  setMark(false, 'document-summary-generation-stopped', userInteraction)

export const resetDocumentSummaryGeneration = (userInteraction: UserInteraction): Promise<void> =>
  setMark(false, 'document-summary-generation-reset', userInteraction)

/** A panel that opens to show the summary coming must not take the mark of its own document away. */
export function resetMarkOfOtherDocument(docId: string | undefined): void {
  if (docId === undefined || docId !== summarizedDocId) {
    void resetDocumentSummaryGeneration('unknown')
  }
}

/** Takes the place of the person's own summary, if that is still the one that is `replaced`. */
export async function updateGeneratedDocumentSummary(
  docId: string,
  text: string,
  replaced?: string,
): Promise<{ userEvent?: UserEvent }> {
  const isCut = text.length > LONGEST_SUMMARY
  const { userEvent } = await updateDocument(
    docId,
    (doc) => {
      if (!isDocumentWithSummary(doc)) {
        throw new Error('Document type does not support summaries')
      }
      doc.generated_summary = isCut ? `${text.slice(0, LONGEST_SUMMARY)}…` : text
      if (doc.overrides?.generated_summary === replaced) {
        overrideGeneratedSummaryInDocData(doc)
      }
    },
    { eventName: 'generated-document-summary-updated', userInteraction: 'click' },
  )
  createToast({
    content: isCut
      ? `Document summary generated but truncated (longer than ${LONGEST_SUMMARY} characters)`
      : 'Document summary generated',
    category: 'success',
    undoableUserEventId: userEvent?.id,
  })
  return { userEvent }
}
