/*
 * Stores the id of the document being read, or clears it when no id is given. The document is
 * looked up first, and one that is missing, archived or not first-class leaves the state as it
 * was. Both writes cancel themselves when the ids already stand as wanted, so a repeated call
 * sends no event.
 */
import { getDocument } from '#/documents/stateGetters'
import { Category, ReadingStatus } from '#/foundations/documents/documentEnums'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'

/** Records which document is being read, with the query of the list that it was opened from. */
export async function setCurrentlyReading(
  id: string | null | undefined,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  const writeOptions = { ...options, eventName: 'set-currently-reading-doc', isUndoable: false }

  if (!id) {
    await updateState(({ persistent }) => {
      if (!persistent.currentlyReadingId) {
        throw new CancelStateUpdate()
      }
      // harrowinCurrentlyReadingId is not cleared with these two.
      persistent.currentlyReadingId = null
      persistent.currentlyReadingListQuery = null
    }, writeOptions)
    return
  }

  const doc = await getDocument(id)
  if (!doc || !isFirstClassDocument(doc) || doc.reading_status === ReadingStatus.Archived) {
    return
  }
  const isEpub = doc.category === Category.EPUB
  await updateState(({ persistent, focusedDocumentListQuery }) => {
    // An EPUB has a second field to match, so a book that is already current is still written if
    // harrowinCurrentlyReadingId names another. Documents of other categories leave that field
    // alone.
    if (
      persistent.currentlyReadingId === id &&
      (persistent.harrowinCurrentlyReadingId === id || !isEpub)
    ) {
      throw new CancelStateUpdate()
    }
    persistent.currentlyReadingId = id
    persistent.currentlyReadingListQuery = JSON.stringify(focusedDocumentListQuery)
    if (isEpub) {
      persistent.harrowinCurrentlyReadingId = id
    }
  }, writeOptions)
}
