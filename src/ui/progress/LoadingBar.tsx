/*
 * Draws a thin line that fades in when `loading` turns true and out when it turns false. The line
 * stays mounted either way, hidden by its opacity and from screen readers, while the pulse on top
 * of it is mounted just for the time of loading.
 */
import { useEffect, useMemo } from 'react'
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { Looping } from '#/ui/motion/Looping'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { useTheme } from '#/ui/theming'

/** A hairline that pulses while something loads. */
export function LoadingBar({ loading, style }: { loading: boolean; style?: StyleProp<ViewStyle> }) {
  // Kept across renders, as a new value would jump back to 0. Starting at 0 also makes a bar that
  // mounts while loading fade in.
  const opacity = useMemo(() => new Animated.Value(0), [])
  useEffect(() => {
    qvAnimatedTiming(opacity, {
      toValue: loading ? 1 : 0,
      duration: 200,
      easing: Easing.linear,
      useNativeDriver,
    }).start()
  }, [loading, opacity])
  // When loading ends the pulse goes at once, and the plain strip is what fades out over the 200
  // ms.
  return (
    <Animated.View
      role="progressbar"
      aria-hidden={!loading}
      style={[styles.bar, { opacity }, style]}
    >
      <View style={styles.strip} />
      {loading ? <InternalLoadingBar /> : null}
    </Animated.View>
  )
}

function InternalLoadingBar() {
  const theme = useTheme()
  return (
    <Looping
      movement="pulse"
      style={[styles.pulse, { backgroundColor: theme.progressBarBackground }]}
    />
  )
}

const styles = StyleSheet.create({
  bar: { width: '100%', height: 1, alignItems: 'flex-end', alignSelf: 'flex-end' },
  strip: { width: '100%', height: 1, backgroundColor: '#43CBFF' },
  pulse: { position: 'absolute', width: '100%', height: 1 },
})
