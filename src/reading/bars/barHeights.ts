import { PLAYER_BAR_HEIGHT, PLAYER_TITLE_HEIGHT } from '#/listening/controls/TextToSpeechControls'
import { globalState } from '#/store/state/globalState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'

/** Heights of the bars above and below the text. The long form is that of books. */

const LEAST_INSET = 16

export const useReadingViewNavBarHeight = (isLongForm = false): number =>
  getNavBarHeight(useSafeAreaInsets().top, isLongForm)

export const useReadingViewBottomMenuHeight = (isLongForm = false): number =>
  getBottomMenuHeight(useSafeAreaInsets().bottom, isLongForm)

export const getNavBarHeight = (topInset: number, isLongForm: boolean): number =>
  isLongForm ? 24 + Math.max(Math.max(topInset, LEAST_INSET) + 4, 28) : Math.max(topInset, 24)

export const getBottomMenuHeight = (bottomInset: number, isLongForm: boolean): number =>
  Math.max(bottomInset, LEAST_INSET) + (isLongForm ? 32 : 16)

const PLAYER_MARGIN = PLAYER_BAR_HEIGHT + 32

/** No last line of a document may lie under the player, which names what is heard unless that is open. */
export function usePlayerMargin(docId: string | undefined): number {
  const isListening = globalState(({ tts }) => tts !== null)
  const playingId = globalState(({ tts }) => tts?.playingDocId)
  const titleHeight = playingId && playingId !== docId ? PLAYER_TITLE_HEIGHT : 0
  return isListening ? PLAYER_MARGIN + titleHeight : 0
}

/** The page keeps its text clear of both bars, whichever it has. */
const SPACE_BESIDE_BARS = 12

export function usePageMargins(): { top: number; bottom: number } {
  const top = useReadingViewNavBarHeight(true) + SPACE_BESIDE_BARS
  const bottom = useReadingViewBottomMenuHeight(true) + SPACE_BESIDE_BARS
  return { top, bottom }
}
