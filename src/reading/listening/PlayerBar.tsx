/*
 * Connects the listening controls to the store, the settings and the page, and tells the menus
 * whether there is a player to make room for. The menu's state and the two scroll values are
 * passed through from the caller.
 */
import { TextToSpeechControls } from '#/listening/controls/TextToSpeechControls'
import { logFailure } from '#/listening/logFailure'
import { useTtsSettings } from '#/listening/preferences'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import type { ReadingMenuProps } from '#/reading/menu/OmbrelSettingsMenu'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { globalState } from '#/store/state/globalState'

export function useIsPlayerOn(): boolean {
  // Read before the condition below, since a hook behind && would be skipped whenever the player
  // is off.
  const settings = useTtsSettings()
  return useTrackPlayerState() !== TrackPlayerState.Off && settings !== undefined
}

/** The player's controls, as both menus below the text show them. */
export function PlayerBar({
  menuOpen,
  setMenuOpen,
  ...depths
}: Pick<
  ReadingMenuProps,
  'menuOpen' | 'setMenuOpen' | 'scrollDepthValue' | 'ttsIndicatorScrollValue'
>) {
  const tts = globalState((state) => state.tts)
  const settings = useTtsSettings()
  const { navigateToDocById } = useDocumentNavigation()
  // Checks the settings but not the player's state; a menu that wants the bar gone with the player
  // asks useIsPlayerOn first.
  return settings ? (
    <TextToSpeechControls
      {...depths}
      tts={tts}
      settings={settings}
      navigateToDocById={navigateToDocById}
      isMenuOpen={menuOpen}
      expandMenu={() => setMenuOpen(true)}
      onPressSkipTTSToLocation={() =>
        void contentFrame.mobilePlayTtsFromCurrentScrollPosition().catch(logFailure)
      }
    />
  ) : null
}
