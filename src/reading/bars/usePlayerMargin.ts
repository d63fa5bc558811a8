import { PLAYER_BAR_HEIGHT, PLAYER_TITLE_HEIGHT } from '#/listening/controls/TextToSpeechControls'
import { globalState } from '#/store/state/globalState'

const PLAYER_MARGIN = PLAYER_BAR_HEIGHT + 32

/** No last line of a document may lie under the player, which names what is heard unless that is open. */
export function usePlayerMargin(docId: string | undefined): number {
  const isListening = globalState(({ tts }) => tts !== null)
  const playingId = globalState(({ tts }) => tts?.playingDocId)
  const titleHeight = playingId && playingId !== docId ? PLAYER_TITLE_HEIGHT : 0
  return isListening ? PLAYER_MARGIN + titleHeight : 0
}
