/*
 * Keeps one animated value for the component's lifetime and starts its loop anew when the duration
 * or the motion setting changes.
 */
import { useEffect, useMemo } from 'react'
import { Animated, Easing } from 'react-native'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { useNativeDriver } from '#/ui/motion/nativeDriver'

/** A value that runs from 0 to 1 again and again. With motion off it stays at 0. */
export function useEndlessLoop(duration: number): Animated.Value {
  const value = useMemo(() => new Animated.Value(0), [])
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  useEffect(() => {
    if (areAnimationsDisabled) {
      // The stopped loop may have left the value midway.
      value.setValue(0)
      return
    }
    // Counted as an interaction, an endless loop would hold back work that waits for interactions
    // to finish.
    const loop = Animated.loop(
      Animated.timing(value, {
        toValue: 1,
        duration,
        easing: Easing.bezier(0.25, 0.1, 1, 1),
        useNativeDriver,
        isInteraction: false,
      }),
    )
    loop.start()
    return () => loop.stop()
  }, [duration, value, areAnimationsDisabled])
  return value
}
