/*
 * Draws the strip that offers the current document again, with its title, picture, progress, a
 * play button and a close button. One hook tells the surrounding screen whether the strip is worth
 * showing; the component itself picks the document and draws nothing without one. Whether
 * something is read aloud comes from the shared state, and the play button follows the player's
 * state on its own. Presses go out through the stop and toggle calls, so the strip does not deal
 * with the player directly.
 */
import { Image, StyleSheet, TouchableOpacity, View } from 'react-native'
import { setCurrentlyReading } from '#/documents/reading/currentlyReading'
import { stopTextToSpeech, toggleTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import {
  useCurrentlyReadingOrPlayingDocument,
  usePartialFirstClassDocument,
} from '#/store/documentHooks'
import { focusFormerList, getCurrentlyReadingListQuery } from '#/store/lists/focusedList'
import { useIsHighContrastMode } from '#/store/settings/displayModes'
import { globalState } from '#/store/state/globalState'
import { loadingSpinnerAnimation } from '#/ui/animations/loadingSpinnerAnimation'
import { BlurView } from '#/ui/BlurView'
import { CloseIcon, PauseIcon, PlayIcon } from '#/ui/icons/icons'
import { LottieAnimation } from '#/ui/motion/LottieAnimation'
import { ProgressBar } from '#/ui/progress/ProgressBar'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

/** A document that is finished or put aside is only offered while it is read aloud. */
export const isWorthContinuing = (
  document: Pick<Document, 'triage_status' | 'readingPosition'> | null,
): boolean =>
  document !== null &&
  document.triage_status !== DocumentLocation.Archive &&
  (document.readingPosition?.scrollDepth ?? 0) < 1

/**
 * Any playing document is enough, even an archived or finished one. The document being read has to
 * pass isWorthContinuing: at a scroll depth of 0.4 it does, at 1 it does not.
 */
export function useShouldRenderCurrentlyReadingBar(): boolean {
  const playingId = globalState(({ tts }) => tts?.playingDocId)
  const readingId = globalState(({ persistent }) => persistent.currentlyReadingId)
  const [playing] = usePartialFirstClassDocument(playingId, ['id'])
  const [reading] = usePartialFirstClassDocument(readingId, ['triage_status', 'readingPosition'])
  return playing !== null || isWorthContinuing(reading)
}

/** Leads back to the document that is read aloud, else to the one that was read last. */
export function CurrentlyReadingDocumentBar() {
  const theme = useTheme()
  const isHighContrast = useIsHighContrastMode()
  const document = useCurrentlyReadingOrPlayingDocument()
  const { navigateToDoc } = useDocumentNavigation()
  // This return has to stay below the hooks above, since React needs the same hooks to run in each
  // render.
  if (!document) {
    return null
  }
  // The list gets the focus before the document opens. If that step fails, the navigation does not
  // happen.
  const open = async () => {
    await focusFormerList(getCurrentlyReadingListQuery())
    await navigateToDoc(document)
  }
  const close = async () => {
    // Read at the moment of the press, so that reading aloud that has started or ended since the
    // last render is seen rightly.
    if (globalState.getState().tts) {
      // Clearing the current document alone would not be enough:
      // useShouldRenderCurrentlyReadingBar keeps the strip for as long as a document is playing.
      await stopTextToSpeech()
    }
    await setCurrentlyReading(null, { userInteraction: 'tap' })
  }
  // The picture is optional. Without one, the title takes up its room in the row.
  const imageUrl = getDocumentOverrideOrReal(document, 'image_url')
  const title = getDocumentOverrideOrReal(document, 'title')
  return (
    <View style={{ borderTopWidth: isHighContrast ? 1 : 0, borderTopColor: theme.borderSecondary }}>
      <View style={styles.strip}>
        <BlurView />
        <TouchableOpacity
          role="button"
          aria-label={`Continue: ${title}`}
          style={styles.document}
          onPress={() => void open()}
        >
          {imageUrl ? (
            <Image aria-hidden source={{ uri: imageUrl }} style={styles.picture} />
          ) : null}
          <ThemedText numberOfLines={1} ellipsizeMode="tail" style={styles.title}>
            <ThemedText secondary>Continue:</ThemedText> {title}
          </ThemedText>
        </TouchableOpacity>
        <PlayButton />
        <TouchableOpacity
          role="button"
          aria-label="Close"
          {...HEADER_BUTTON_TOUCH}
          onPress={() => void close()}
        >
          <SvgIcon svg={CloseIcon} color={theme.iconSecondary} width={22} height={22} />
        </TouchableOpacity>
      </View>
      <ProgressBar
        thin
        readingDepth={document.readingPosition?.scrollDepth ?? 0}
        scrollDepth={document.currentScrollPosition?.scrollDepth ?? 0}
      />
    </View>
  )
}

/** Only while something is read aloud. */
function PlayButton() {
  const { iconSecondary } = useTheme()
  // Held here and not in the strip, so a change from loading to playing draws this button again
  // without the picture and the title.
  const playerState = useTrackPlayerState()
  // A paused player is not "Off": the button stays, so that playing can go on from it.
  if (playerState === TrackPlayerState.Off) {
    return null
  }
  // While loading, the button shows the play icon and is labelled "Play", with the spinner laid
  // over it. The spinner lets touches through, so a press still reaches the button and toggles.
  const isPlaying = playerState === TrackPlayerState.Playing
  return (
    <TouchableOpacity
      role="button"
      aria-label={isPlaying ? 'Pause' : 'Play'}
      {...HEADER_BUTTON_TOUCH}
      style={styles.playButton}
      onPress={() => void toggleTextToSpeech()}
    >
      <SvgIcon
        svg={isPlaying ? PauseIcon : PlayIcon}
        color={iconSecondary}
        width={22}
        height={22}
      />
      {playerState === TrackPlayerState.Loading ? (
        <View style={styles.spinner} pointerEvents="none">
          <LottieAnimation
            source={loadingSpinnerAnimation}
            style={styles.spinnerAnimation}
            autoPlay
            loop
          />
        </View>
      ) : null}
    </TouchableOpacity>
  )
}

/**
 * The spinner is twice as wide as the button it surrounds. To share its centre it starts at (22 -
 * 44) / 2 = -11 from the top and the left; a change to either size has to change that offset too.
 */
const styles = StyleSheet.create({
  strip: {
    height: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: Spacing.baseHorizontalMargin,
  },
  document: { flex: 1, height: '100%', flexDirection: 'row', alignItems: 'center', gap: 12 },
  picture: { width: 28, height: 28, borderRadius: 8 },
  title: { flex: 1, fontSize: 15 },
  playButton: { width: 22, height: 22 },
  spinner: { position: 'absolute', top: -11, left: -11 },
  spinnerAnimation: { width: 44, height: 44 },
})
