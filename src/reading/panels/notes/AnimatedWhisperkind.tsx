/*
 * Draws a small icon that fades and bobs endlessly over its parent and takes no touches.
 */
import { Animated, StyleSheet } from 'react-native'
import { WhisperkindIcon } from '#/ui/icons/icons'
import { useEndlessLoop } from '#/ui/motion/useEndlessLoop'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

/** Floats over a note field while the assistant writes the note. */
export function AnimatedWhisperkind() {
  const theme = useTheme()
  const progress = useEndlessLoop(1500)
  // One progress value drives both motions, so they stay in step: halfway through the loop the
  // icon is fully opaque and 5 above its place, at both ends it is half faded and 5 below.
  const swing = (outputRange: number[]) =>
    progress.interpolate({ inputRange: [0, 0.5, 1], outputRange })
  return (
    <Animated.View
      style={[
        styles.icon,
        { opacity: swing([0.5, 1, 0.5]), transform: [{ translateY: swing([5, -5, 5]) }] },
      ]}
    >
      <SvgIcon svg={WhisperkindIcon} color={theme.text} width={16} height={16} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  icon: { position: 'absolute', top: 18, left: 2, pointerEvents: 'none' },
})
