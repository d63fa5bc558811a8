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
