import { ContentRequestLoadingStatus } from '#/foundations/documents/documentEnums'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/** Lists ask for the contents of their rows; this many cover a screen and the way back to it. */
export const MOST_HELD_CONTENTS = 12

/** The one that was wanted last comes last. */
const heldIds = new Set<string>()
const pins = new Set<{ docId: string }>()

/** The document's content stays in memory until the answer is called. */
export function pinContent(docId: string): () => void {
  const pin = { docId }
  pins.add(pin)
  return () => void pins.delete(pin)
}

/**
 * Makes room for the contents of these documents: those that were not wanted for longest leave the
 * memory. They stay on the device, and are loaded again like any other.
 */
export function holdContents(wantedIds: readonly string[]): void {
  const { transientDocumentsData, tts } = globalState.getState()
  const isInUse = (id: string) =>
    id === tts?.playingDocId ||
    [...pins].some(({ docId }) => docId === id) ||
    transientDocumentsData[id]?.contentRequestLoadingStatus === ContentRequestLoadingStatus.Loading
  for (const id of wantedIds) {
    heldIds.delete(id)
    heldIds.add(id)
  }
  const idsToDrop = [...heldIds]
    .slice(0, -Math.max(MOST_HELD_CONTENTS, wantedIds.length))
    .filter((id) => !isInUse(id))
  for (const id of idsToDrop) {
    heldIds.delete(id)
  }
  if (idsToDrop.some((id) => transientDocumentsData[id])) {
    dropContents(idsToDrop)
  }
}

function dropContents(idsToDrop: string[]): void {
  void updateState(
    ({ transientDocumentsData }) => {
      for (const id of idsToDrop) {
        const searchMatches = transientDocumentsData[id]?.searchMatches
        if (searchMatches) {
          transientDocumentsData[id] = createInitialTransientDocumentData({ searchMatches })
        } else {
          delete transientDocumentsData[id]
        }
      }
    },
    {
      eventName: 'document-contents-dropped',
      shouldCreateUserEvent: false,
      isUndoable: false,
      userInteraction: null,
    },
  )
}
