import { setCurrentlyReading } from '#/documents/reading/currentlyReading'
import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { globalState } from '#/store/state/globalState'

/**
 * Ends reading aloud when the document leaves the shelf while it plays. Called inside a write, which
 * has to end first: stopping writes to the store itself.
 */
export function stopListeningToDocumentSoon(documentId: string): void {
  if (globalState.getState().tts?.playingDocId !== documentId) {
    return
  }
  setTimeout(async () => {
    await stopTextToSpeech()
    await setCurrentlyReading(null, { userInteraction: null })
  }, 50)
}
