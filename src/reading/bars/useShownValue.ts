import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'

/** Runs to 1 while something is shown, and back to 0. */
export function useShownValue(isShown: boolean): Animated.Value {
  const [value] = useState(() => new Animated.Value(isShown ? 1 : 0))
  useEffect(() => {
    qvAnimatedTiming(value, {
      toValue: isShown ? 1 : 0,
      duration: 200,
      easing: Easing.linear,
      useNativeDriver,
    }).start()
  }, [isShown, value])
  return value
}

/** Bars come late and go early, so that they don't smear over the text. */
export const getBarOpacity = (value: Animated.Value) =>
  value.interpolate({ inputRange: [0, 0.3, 1], outputRange: [0, 0, 1] })

/** A book's bars fade where they stand, and leave the screen only then, so that they take no touches. */
export const getBookBarMotion = (value: Animated.Value, edge: 'top' | 'bottom') => ({
  opacity: getBarOpacity(value),
  transform: [
    {
      translateY: value.interpolate({
        inputRange: [0, 0.1, 1],
        outputRange: [edge === 'top' ? -80 : 80, 0, 0],
        extrapolate: 'clamp',
      }),
    },
  ],
})
