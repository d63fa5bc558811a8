/*
 * Draws the rim of light round a card that is loading. A long bar turns about the card's centre,
 * and two smaller layers on top hide all of it but a thin edge. Its owner can fade the light with
 * an animated value and stop the turning, each without the other.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { isMotionOn } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useTheme } from '#/ui/theming'

const TURN_MS = 2000

interface WebviewLoadingItemProps {
  /** 0 to 1; the light fades as it rises. */
  documentLoadedAnimatedValue?: Animated.Value
  /** Not while nobody can see it. */
  isTurning?: boolean
}

/** An empty card, with a light that runs round its rim. */
export function WebviewLoadingItem({
  documentLoadedAnimatedValue: loaded,
  isTurning = true,
}: WebviewLoadingItemProps) {
  const { ombrelBackground } = useTheme()
  const [turn] = useState(() => new Animated.Value(0))
  // Whether motion is on is read when this effect runs, so a change of that setting isn't followed
  // until the turning is switched. With motion off the bar stands still. The loop isn't counted as
  // an interaction, since work that waits for interactions to end would be held up by one without
  // end.
  useEffect(() => {
    if (isTurning && isMotionOn()) {
      const loop = Animated.loop(
        Animated.timing(turn, {
          toValue: 1,
          duration: TURN_MS,
          easing: Easing.linear,
          useNativeDriver,
          isInteraction: false,
        }),
      )
      loop.start()
      return () => loop.stop()
    }
  }, [isTurning, turn])

  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] })
  // The reverse of the preview's fade: at 0.25 the light is at 0.75. Without a value it stays at
  // full strength.
  const opacity = loaded?.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }) ?? 1
  return (
    <View style={styles.clip}>
      <Animated.View style={[styles.bar, { opacity, transform: [{ rotate }] }]} />
      <View style={styles.rim} />
      <View style={[styles.panel, { backgroundColor: ombrelBackground }]} />
    </View>
  )
}

/**
 * The bar's centre is the card's: 25% and half of 50% across, -50% and half of 200% down. As it
 * sticks out on both sides, light shows at two opposite places. The black layer leaves 2 of it at
 * the edge.
 */
const styles = StyleSheet.create({
  clip: { position: 'absolute', inset: 0, borderRadius: 40, overflow: 'hidden' },
  bar: {
    position: 'absolute',
    left: '25%',
    top: '-50%',
    width: '50%',
    height: '200%',
    backgroundColor: BASE_COLORS.purple50,
  },
  rim: { position: 'absolute', inset: 2, borderRadius: 40, backgroundColor: 'black' },
  panel: { position: 'absolute', inset: 4, borderRadius: 40 },
})
