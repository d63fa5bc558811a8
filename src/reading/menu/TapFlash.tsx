/*
 * Lays a coloured layer over its parent and flashes it by running one value from 0 to 1, which the
 * opacity follows up to its peak and down again.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, type ViewStyle } from 'react-native'
import { useIsHighContrastMode } from '#/store/settings/displayModes'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { useTheme } from '#/ui/theming'

/** Lights up where to tap, for those who tap on the text more than once and get no menu. */
export function TapFlash({ tapId, style }: { tapId: number; style?: ViewStyle }) {
  const theme = useTheme()
  const peak = useIsHighContrastMode() ? 1 : 0.2
  const [progress] = useState(() => new Animated.Value(0))
  useEffect(() => {
    // Runs again whenever the id changes, so 2, 3 and 4 each flash. The opacity is 0 at both ends
    // of the way, so nobody sees the value being set back for the next flash.
    if (tapId >= 2) {
      qvAnimatedTiming(progress, {
        toValue: 1,
        duration: 300,
        easing: Easing.linear,
        useNativeDriver,
      }).start(() => progress.setValue(0))
    }
  }, [tapId, progress])
  return (
    <Animated.View
      style={[
        styles.flash,
        style,
        {
          backgroundColor: theme.iconInteractive,
          opacity: progress.interpolate({ inputRange: [0, 0.5, 1], outputRange: [0, peak, 0] }),
        },
      ]}
    />
  )
}

const styles = StyleSheet.create({
  flash: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
})
