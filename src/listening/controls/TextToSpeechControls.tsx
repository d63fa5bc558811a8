/*
 * Draws the player bar and turns its buttons into commands to the controller. What it shows comes
 * from three sources: the stored listening state, the state of the track player, and progress
 * reports that move the times and the bar. Two scroll depths tell whether the reader is above or
 * below the spoken word. When the reader has left the voice within the same document, the two
 * outer transport buttons change from jumps in time to ways of bringing voice and screen together
 * again. The voice and rate buttons work only while the menu is open.
 */
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import {
  Animated,
  Easing,
  Pressable,
  StyleSheet,
  TouchableOpacity,
  View,
  type ViewProps,
} from 'react-native'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import type { TextToSpeechSettings } from '#/foundations/stateTypes'
import { getTimeFromSeconds } from '#/foundations/text/dates'
import { logFailure } from '#/listening/logFailure'
import { ttsController } from '#/listening/player/ttsController'
import { usePlayerProgress } from '#/listening/player/usePlayerProgress'
import { textToSpeechDefaultPlaybackRate } from '#/listening/preferences'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import type { Progress } from '#/platform/audioPlayer/types'
import { useFocusedDocumentId, usePartialDocument } from '#/store/documentHooks'
import { focusFormerList } from '#/store/lists/focusedList'
import { openTTSRatesSubmenu, openTTSVoicesSubmenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import type { TtsState } from '#/store/state/stateTree'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { loadingSpinnerAnimation } from '#/ui/animations/loadingSpinnerAnimation'
import {
  AutoScrollDownIcon,
  AutoScrollUpIcon,
  JumpBackIcon,
  JumpForwardIcon,
  PauseIcon,
  PlayIcon,
  SkipToLocationDownIcon,
  SkipToLocationUpIcon,
  StopIcon,
  VoiceIcon,
} from '#/ui/icons/icons'
import { LottieAnimation } from '#/ui/motion/LottieAnimation'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { useAnimatedValueListener } from '#/ui/motion/useAnimatedValueListener'
import { ProgressBar } from '#/ui/progress/ProgressBar'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { passOverTouches } from '#/ui/window/TouchGuard'

/** Without the row that names another document. */
export const PLAYER_BAR_HEIGHT = 66
/**
 * Also sets the height of the title row and, with 2 added, of the controls row.
 * `PLAYER_BAR_HEIGHT` is a number of its own and doesn't follow: the times take 18 and the
 * controls 46 of its 66, so a change here or in those styles must be carried over by hand.
 */
const BUTTON_SIZE = 44
export const PLAYER_TITLE_HEIGHT = BUTTON_SIZE
/**
 * Shorter than the second that the times are rounded to, so the bar moves between two changes of
 * the digits.
 */
const PROGRESS_INTERVAL_MS = 250

export interface TextToSpeechControlsProps {
  tts: TtsState | null
  settings: TextToSpeechSettings
  /** Lets the voice go on from what is on the screen. */
  onPressSkipTTSToLocation: () => void
  /** Depths in the document, 0 to 1: of what is on the screen, and of the spoken word. */
  scrollDepthValue: Animated.Value
  ttsIndicatorScrollValue: Animated.Value
  navigateToDocById: (documentId: string) => unknown
  isMenuOpen: boolean
  /** Lifts the bar in pages, so "Pause" doesn't do it: other buttons would come beneath the finger. */
  expandMenu: () => void
}

/**
 * Makes a press handler of an asynchronous command: nobody awaits it, so a rejection has to be
 * caught here. `jumpBackward` and `jumpForward` are arrow properties of the controller class and
 * can be handed over bare; `stop` and `toggleIsPlaying` are ordinary methods that would lose
 * `this`, hence the arrow functions around them.
 */
const command = (run: () => Promise<unknown>) => () => void run().catch(logFailure)

/**
 * Auto-scrolling has to be set first, as it is what swaps the buttons in the bar; only then is
 * there a new button for the touch guard to protect.
 */
async function followTheVoice(): Promise<void> {
  await ttsController.setIsAutoScrollingEnabled(true)
  // "Back 15 seconds" has come beneath the finger.
  passOverTouches()
  // Following also resumes a paused voice; if it is playing already, the controller doesn't start
  // it again.
  await ttsController.play()
}

/** The player bar below the text. */
export function TextToSpeechControls({
  tts,
  settings,
  onPressSkipTTSToLocation,
  scrollDepthValue,
  ttsIndicatorScrollValue,
  navigateToDocById,
  isMenuOpen,
  expandMenu,
}: TextToSpeechControlsProps) {
  const theme = useTheme()
  // Asks for just the fields that the bar and its title row use.
  const [playing] = usePartialDocument(tts?.playingDocId, ['id', 'title', 'overrides'])
  const focusedId = useFocusedDocumentId()
  const isOnScreen = playing?.id === focusedId
  // True only if the document being read aloud is the one on the screen and auto-scrolling is off.
  // While another document is open, the jumps in time stay, and the title row leads back to the
  // voice.
  const isAstray = isOnScreen && !tts?.autoScrolling
  // Decides the arrows: if the reader is past the word, the voice is further up, so following it
  // points up and fetching it to the screen points down.
  const isPastSpokenWord = useIsPast(scrollDepthValue, ttsIndicatorScrollValue)
  const playerState = useTrackPlayerState()
  // While loading, the left and the middle button are disabled; the right one stays usable.
  const isLoading = playerState === TrackPlayerState.Loading
  const isPlaying = playerState === TrackPlayerState.Playing
  const menu = { isMenuOpen, expandMenu }

  return (
    <View role="group" aria-label="Player" style={styles.bar}>
      {playing && !isOnScreen ? (
        <TitleRow document={playing} navigateToDocById={navigateToDocById} />
      ) : null}
      <Times onTouchEnd={expandMenu} />
      <View style={styles.controls}>
        <MenuZone label="Voice" onPress={command(openTTSVoicesSubmenu)} {...menu}>
          <SvgIcon svg={VoiceIcon} color={theme.iconSecondary} />
        </MenuZone>
        <View style={styles.transport}>
          {isAstray ? (
            <Button
              label="Follow the voice"
              icon={isPastSpokenWord ? AutoScrollUpIcon : AutoScrollDownIcon}
              disabled={isLoading}
              onPress={command(followTheVoice)}
            />
          ) : (
            <Button
              label="Back 15 seconds"
              icon={JumpBackIcon}
              disabled={isLoading}
              onPress={command(ttsController.jumpBackward)}
            />
          )}
          <Button
            label={isPlaying ? 'Pause' : 'Play'}
            icon={isPlaying ? PauseIcon : PlayIcon}
            disabled={isLoading}
            onPress={command(() => ttsController.toggleIsPlaying())}
          >
            {isLoading ? (
              <View style={styles.spinner}>
                <LottieAnimation
                  source={loadingSpinnerAnimation}
                  style={styles.spinnerAnimation}
                  autoPlay
                  loop
                />
              </View>
            ) : null}
          </Button>
          {isAstray ? (
            <Button
              label="Listen from here"
              icon={isPastSpokenWord ? SkipToLocationDownIcon : SkipToLocationUpIcon}
              onPress={onPressSkipTTSToLocation}
            />
          ) : (
            <Button
              label="Forward 15 seconds"
              icon={JumpForwardIcon}
              onPress={command(ttsController.jumpForward)}
            />
          )}
        </View>
        <MenuZone label="Playback rate" isAtEnd onPress={command(openTTSRatesSubmenu)} {...menu}>
          <ThemedText
            secondary
            size={17}
          >{`${settings.playbackRate ?? textToSpeechDefaultPlaybackRate}×`}</ThemedText>
        </MenuZone>
      </View>
    </View>
  )
}

/**
 * Tells whether one animated depth is greater than another: 0.42 against 0.40 gives true, equal
 * depths give false. Before either has reported a change both count as 0, so the answer starts as
 * false.
 */
function useIsPast(value: Animated.Value, mark: Animated.Value): boolean {
  // Each listener reports only its own depth, so the latest of both is kept here. A ref changes
  // without rendering, which matters as scrolling can report very often.
  const depths = useRef({ value: 0, mark: 0 })
  const [isPast, setIsPast] = useState(false)
  // React skips the update when the boolean stays the same, so the bar renders again only as one
  // depth crosses the other. The callback is stable and takes a listener's `{ value }` as it
  // comes; the second listener has to rename it to `mark`.
  const note = useCallback((change: Partial<typeof depths.current>) => {
    Object.assign(depths.current, change)
    setIsPast(depths.current.value > depths.current.mark)
  }, [])
  useAnimatedValueListener(value, note)
  useAnimatedValueListener(
    mark,
    useCallback(({ value: depth }) => note({ mark: depth }), [note]),
  )
  return isPast
}

/** Names what is being read aloud while another document is open, and leads there. */
function TitleRow({
  document,
  navigateToDocById,
}: { document: Pick<Document, 'id' | 'title' | 'overrides'> } & Pick<
  TextToSpeechControlsProps,
  'navigateToDocById'
>) {
  const theme = useTheme()
  const title = getDocumentOverrideOrReal(document, 'title')
  // Each step waits for the one before, and a failure ends the sequence and is logged by
  // `command`. The list is read from the state at the moment of the tap, and the voice is followed
  // only once its document has been opened.
  const open = async () => {
    await focusFormerList(globalState.getState().tts?.currentlyPlayingListQuery ?? null)
    await navigateToDocById(document.id)
    await followTheVoice()
  }
  return (
    <View style={styles.titleRow}>
      <TouchableOpacity
        role="button"
        aria-label={`Listening to ${title}`}
        style={styles.title}
        onPress={command(open)}
      >
        <ThemedText size={14} numberOfLines={1} ellipsizeMode="tail">{` ${title}`}</ThemedText>
      </TouchableOpacity>
      <TouchableOpacity
        role="button"
        aria-label="Stop"
        style={styles.button}
        onPress={command(() => ttsController.stop())}
      >
        <SvgIcon svg={StopIcon} color={theme.iconTertiary} width={20} height={20} />
      </TouchableOpacity>
    </View>
  )
}

/**
 * Compares with `undefined` because 0 is a real time at the start of a chunk; the dashes stand
 * only until the first report.
 */
const formatTimestamp = (seconds: number | undefined): string =>
  seconds === undefined ? '--:--' : getTimeFromSeconds(seconds)

/** Of the chunk being read. */
function Times({ onTouchEnd }: Pick<ViewProps, 'onTouchEnd'>) {
  // While the app is not active no listener is handed to the progress hook; the last times simply
  // stay.
  const isActive = globalState(({ mobileAppState }) => mobileAppState === 'active')
  const [position, setPosition] = useState<number>()
  const [duration, setDuration] = useState<number>()
  // Made once by the state initialiser and kept for the component's life. Setting it moves the bar
  // without rendering this component.
  const [played] = useState(() => new Animated.Value(0))
  // Whole seconds keep rendering rare: 12.25, 12.5 and 12.75 all store 12, which React ignores
  // after the first.
  const show = useCallback(
    (progress: Progress) => {
      setPosition(Math.floor(progress.position))
      setDuration(Math.floor(progress.duration))
      // A duration of 0 would make the division NaN or infinite, so the bar then keeps its last
      // place. Otherwise 30 of 120 seconds gives 0.25.
      if (progress.duration > 0) {
        played.setValue(progress.position / progress.duration)
      }
    },
    [played],
  )
  usePlayerProgress(isActive ? show : undefined, PROGRESS_INTERVAL_MS)
  return (
    <View onTouchEnd={onTouchEnd}>
      <ProgressBar
        thin={false}
        disableCurrentPositionDot
        readingDepthValue={played}
        scrollDepthValue={played}
      />
      <View style={styles.times}>
        <ThemedText secondary size={10}>
          {formatTimestamp(position)}
        </ThemedText>
        <ThemedText secondary size={10}>
          {formatTimestamp(duration)}
        </ThemedText>
      </View>
    </View>
  )
}

function Button({
  label,
  icon,
  disabled = false,
  onPress,
  children,
}: {
  label: string
  icon: Drawing
  disabled?: boolean
  onPress: () => void
  /**
   * Drawn after the icon and so over it. The spinner relies on this: at 54 wide and shifted by -5,
   * it reaches 5 beyond each side of a button of 44.
   */
  children?: ReactNode
}) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      disabled={disabled}
      style={styles.button}
      onPress={onPress}
    >
      <SvgIcon svg={icon} color={disabled ? theme.iconSecondary : theme.iconPrimary} />
      {children}
    </TouchableOpacity>
  )
}

/** A button that shows only with the menu; without it, a tap there opens the menu. */
function MenuZone({
  label,
  isAtEnd = false,
  onPress,
  isMenuOpen,
  expandMenu,
  children,
}: {
  label: string
  isAtEnd?: boolean
  onPress: () => void
  children: ReactNode
} & Pick<TextToSpeechControlsProps, 'isMenuOpen' | 'expandMenu'>) {
  // Starts at the value for the current menu state, 1 or 0, so nothing fades in when the bar first
  // appears.
  const [opacity] = useState(() => new Animated.Value(Number(isMenuOpen)))
  // Only the look fades; whether the button can be pressed changes at once with `isMenuOpen`.
  useEffect(() => {
    qvAnimatedTiming(opacity, {
      toValue: Number(isMenuOpen),
      duration: 200,
      easing: Easing.linear,
      useNativeDriver,
    }).start()
  }, [opacity, isMenuOpen])
  // Fading alone would leave an invisible button that still works. So with the menu closed the
  // button is disabled, and a transparent `Pressable` after it covers the whole zone and takes the
  // tap. With the menu open, a touch in the zone calls `expandMenu` as well as pressing the
  // button.
  return (
    <View
      style={[styles.zone, isAtEnd && styles.zoneAtEnd]}
      // Where the menu is closed, the button would be there before the press of this very touch.
      onTouchEnd={isMenuOpen ? expandMenu : undefined}
    >
      <Animated.View style={{ opacity }}>
        <TouchableOpacity
          role="button"
          aria-label={label}
          disabled={!isMenuOpen}
          style={styles.button}
          onPress={onPress}
        >
          {children}
        </TouchableOpacity>
      </Animated.View>
      {isMenuOpen ? null : (
        <Pressable
          role="button"
          aria-label="Open the menu"
          style={StyleSheet.absoluteFill}
          onPress={expandMenu}
        />
      )}
    </View>
  )
}

/**
 * Rows that begin or end with a button use `EDGE - 10`, because the button brings its own padding
 * of 10: together they make `EDGE`, and its content lines up with the times above.
 */
const EDGE = Spacing.baseHorizontalMargin

/**
 * The transport's width of 150 holds three buttons of 44, which is 132, and leaves two gaps of 9.
 * Wider icons would use up these gaps, since 44 is only the buttons' least width.
 */
const styles = StyleSheet.create({
  bar: { width: '100%' },
  titleRow: {
    height: PLAYER_TITLE_HEIGHT,
    flexDirection: 'row',
    paddingLeft: EDGE,
    paddingRight: EDGE - 10,
  },
  title: { flex: 1, justifyContent: 'center' },
  times: {
    height: 18,
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
    paddingHorizontal: EDGE,
  },
  controls: { height: BUTTON_SIZE + 2, flexDirection: 'row', paddingHorizontal: EDGE - 10 },
  transport: { width: 150, flexDirection: 'row', justifyContent: 'space-between' },
  zone: { flex: 1, alignItems: 'flex-start' },
  zoneAtEnd: { alignItems: 'flex-end' },
  button: {
    minWidth: BUTTON_SIZE,
    height: BUTTON_SIZE,
    paddingHorizontal: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  spinner: { position: 'absolute', top: -5, left: -5, pointerEvents: 'none' },
  spinnerAnimation: { width: 54, height: 54 },
})
