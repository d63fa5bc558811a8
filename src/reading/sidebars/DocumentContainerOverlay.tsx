/*
 * Draws a pressable layer with a handle at either end, whose look follows the drag offset of the
 * sidebars on the UI thread. The offset alone decides how dark it is and whether it lies in front,
 * so it keeps up with the finger; the open flag only decides whether the button is inert.
 */
import { useRef } from 'react'
import { Pressable, StyleSheet, type View } from 'react-native'
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
} from 'react-native-reanimated'
import { DragHandleIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useInert } from '#/ui/window/useInert'

interface DocumentContainerOverlayProps {
  /** Of the sidebars; 0 while both are closed. */
  dragOffsetPosition: SharedValue<number>
  isSidebarOpen: boolean
  returnToReadingView: () => void
}

/** Lies over the dimmed text while a sidebar is open: a touch there closes it. */
export function DocumentContainerOverlay({
  dragOffsetPosition,
  isSidebarOpen,
  returnToReadingView,
}: DocumentContainerOverlayProps) {
  const button = useRef<View>(null)
  // The layer stays mounted and fills its parent even when it is fully transparent, so the button
  // has to be put out of use separately.
  useInert(button, !isSidebarOpen)
  // The sign of the offset doesn't matter: 50 and -50 both give an opacity of 0.35. The layer
  // comes forward much sooner, with a zIndex of 1 at 5 and 2 from 10 on. Clamping keeps both from
  // growing further on a longer drag.
  const style = useAnimatedStyle(() => ({
    opacity: interpolate(
      dragOffsetPosition.value,
      [-100, 0, 100],
      [0.7, 0, 0.7],
      Extrapolation.CLAMP,
    ),
    zIndex: Math.round(
      interpolate(dragOffsetPosition.value, [-10, 0, 10], [2, 0, 2], Extrapolation.CLAMP),
    ),
  }))
  return (
    <Animated.View style={[StyleSheet.absoluteFill, style]}>
      <Pressable
        ref={button}
        role="button"
        aria-label="Back to the text"
        style={styles.row}
        onPress={returnToReadingView}
      >
        <SvgIcon svg={DragHandleIcon} color={BASE_COLORS.neutral100} style={styles.grabber} />
        <SvgIcon svg={DragHandleIcon} color={BASE_COLORS.neutral100} style={styles.grabber} />
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  grabber: { marginHorizontal: 2, transform: [{ rotate: '90deg' }] },
})
