/*
 * Offers a way back to the reading position as a floating pill with an arrow, the name of the
 * place and a cross. The container decides where the pill stands, moves it along with the menu and
 * scales it; the button inside draws it and takes the presses. A press on the pill returns, one on
 * the cross calls for the current position to become the reading position. While there is nothing
 * to offer, the pill stays mounted but can't be pressed, which leaves time for it to shrink.
 */
import { useRef } from 'react'
import {
  Animated,
  type StyleProp,
  StyleSheet,
  TouchableOpacity,
  type View,
  type ViewStyle,
} from 'react-native'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import type { Document } from '#/foundations/documents/documentTypes'
import { MOBILE_FONTS } from '#/foundations/layout/typography'
import { Font } from '#/foundations/screenEnums'
import { usePageMargins } from '#/reading/bars/barHeights'
import { getPlaceName } from '#/reading/menu/progressLabels'
import { globalState } from '#/store/state/globalState'
import { ArrowDownIcon, CloseIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedTextXS } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { useInert } from '#/ui/window/useInert'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

/** Of a depth; nobody scrolls by less. */
const LEAST_STEP = 1e-6

interface ReturnToReadingButtonProps {
  shouldShowReturnToReadingPosition: boolean
  /** How far the document has been read, 0 to 1. */
  readingDepth: number
  /** Where the reader is now. */
  scrollDepthValue: Animated.Value
  setReadingPositionToCurrentScrollPosition: () => void
}

/** Floats above the menu, or the text of a page, while the reader is away from where they have read to. */
export function ReturnToReadingButtonContainer({
  doc,
  menuOpen,
  returnToReading,
  menuOffset,
  buttonScaleValue,
  isHidden,
  containerStyle,
  ...buttonProps
}: ReturnToReadingButtonProps & {
  doc: Document | null
  menuOpen: boolean
  returnToReading: () => void
  /**
   * Left out where no drawer moves; the button then stands still.
   */
  menuOffset?: Animated.Value
  buttonScaleValue: Animated.Value
  /**
   * Takes the pill away at once, without waiting for the scale to shrink.
   */
  isHidden: boolean
  containerStyle?: StyleProp<ViewStyle>
}) {
  const isSwitchedOff = globalState(({ client }) => client.mobileReadingProgressButtonDisabled)
  const windowHeight = useWindowHeight()
  const { top: topMargin } = usePageMargins()
  // Nobody can move a line of a page from under it. With the menu closed, the margin above the text is free.
  const isInMargin = useIsDocInPaginatedMode(doc) && !menuOpen
  // In the margin the button must not follow the drawer. Elsewhere it goes down with it: at 150
  // from the bottom and an offset of 20, it shows at 130.
  const translateY = isInMargin ? 0 : (menuOffset ?? 0)
  // Stays below the hooks. Returning before them would change their number when the setting is
  // switched, which React doesn't allow.
  if (isSwitchedOff) {
    return null
  }
  // In the margin the lower edge of the button meets the start of the text: in a window 800 high
  // with a top margin of 60, `bottom` is 740, which leaves 60 above it.
  return (
    <Animated.View
      style={[
        styles.container,
        isInMargin ? { bottom: windowHeight - topMargin } : containerStyle,
        {
          // Not "box-none": browsers don't know it here, and would stay with "none" for good.
          pointerEvents: buttonProps.shouldShowReturnToReadingPosition ? 'auto' : 'none',
          transform: [{ translateY }, { scale: buttonScaleValue }],
        },
      ]}
    >
      {isHidden ? null : <ReturnToReadingButton {...buttonProps} onPress={returnToReading} />}
    </Animated.View>
  )
}

export function ReturnToReadingButton({
  shouldShowReturnToReadingPosition,
  readingDepth,
  scrollDepthValue,
  setReadingPositionToCurrentScrollPosition,
  onPress,
}: ReturnToReadingButtonProps & { onPress: () => void }) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  const pill = useRef<View>(null)
  // A scale of 0 hides the pill from the eye only, so it is made inert too.
  useInert(pill, !shouldShowReturnToReadingPosition)
  /** Points to the place: upwards as soon as the reader is past it. */
  const rotate = scrollDepthValue.interpolate({
    inputRange: [readingDepth - LEAST_STEP, readingDepth],
    outputRange: ['0deg', '180deg'],
    extrapolate: 'clamp',
  })
  // With a reading depth of 0.45 the arrow points down until 0.449999 and up from 0.45 on; the
  // range is so narrow that it flips rather than turns. The cross lies inside the pill, but the
  // innermost touchable takes the press, so dismissing doesn't also return.
  return (
    <TouchableOpacity
      ref={pill}
      role="button"
      activeOpacity={1}
      disabled={!shouldShowReturnToReadingPosition}
      hitSlop={{ top: 20, bottom: 20 }}
      style={styles.pill}
      onPress={onPress}
    >
      <Animated.View style={{ transform: [{ rotate }] }}>
        <SvgIcon svg={ArrowDownIcon} color={theme.text} />
      </Animated.View>
      <ThemedTextXS style={styles.label}>Return to {getPlaceName(readingDepth)}</ThemedTextXS>
      <TouchableOpacity
        role="button"
        aria-label="Read on from here"
        style={styles.dismiss}
        onPress={setReadingPositionToCurrentScrollPosition}
      >
        <SvgIcon svg={CloseIcon} width={20} height={20} color={theme.buttonNeutralSubtleIcon} />
      </TouchableOpacity>
    </TouchableOpacity>
  )
}

/**
 * One above the 100 of the drawer, so the button isn't covered where the two meet.
 */
const styles = StyleSheet.create({
  container: { position: 'absolute', alignSelf: 'center', maxWidth: 250, zIndex: 101 },
})

/**
 * The radius of 21 is half the height of 42, which makes the ends round.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    pill: {
      height: 42,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 12,
      padding: 4,
      paddingLeft: 12,
      borderRadius: 21,
      borderWidth: 0.5,
      borderColor: theme.uAlpha100,
      backgroundColor: theme.backgroundElevated,
      ...theme.shadow100,
    },
    label: {
      fontFamily: MOBILE_FONTS.shared[Font.Inter],
      fontSize: 15,
      fontWeight: '500',
      color: theme.text,
    },
    dismiss: {
      padding: 6,
      borderRadius: 20,
      backgroundColor: theme.buttonNeutralSubtleBackground,
    },
  })
