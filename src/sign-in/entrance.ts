import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { passOverTouches } from '#/ui/window/TouchGuard'

/** From here on the buttons, which come last, can be seen. */
const BUTTONS_SHOW_MS = 600

/** Goes from 0 to 1 as a signed-out screen appears; everything on it moves by this one value. */
export function useEntrance(): Animated.Value {
  const [value] = useState(() => new Animated.Value(0))
  useEffect(() => {
    passOverTouches(BUTTONS_SHOW_MS)
    const timer = setTimeout(() => {
      qvAnimatedTiming(value, {
        toValue: 1,
        duration: 800,
        easing: Easing.ease,
        useNativeDriver,
      }).start()
    }, 100)
    return () => clearTimeout(timer)
  }, [value])
  return value
}

const between = (value: Animated.Value, outputRange: [number, number, number]) =>
  value.interpolate({ inputRange: [0, 0.5, 1], outputRange, extrapolate: 'clamp' })

/** Shows in the first half. */
export const earlyFade = (value: Animated.Value) => ({ opacity: between(value, [0, 1, 1]) })
/** Shows in the second half. */
export const lateFade = (value: Animated.Value) => ({ opacity: between(value, [0, 0, 1]) })
/** Comes up from below in the first half. */
export const rise = (value: Animated.Value, from = 100) => ({
  transform: [{ translateY: between(value, [from, 0, 0]) }],
})
/** Comes in from the side in the second half. */
export const slideIn = (value: Animated.Value, from: number) => ({
  transform: [{ translateX: between(value, [from, from, 0]) }],
})
/** Comes in from the side in the first half, up to `to`. */
export const slideInEarly = (value: Animated.Value, from: number, to: number) => ({
  transform: [{ translateX: between(value, [from, to, to]) }],
})
