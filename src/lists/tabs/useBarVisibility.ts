import { useCallback, useEffect, useMemo } from 'react'
import { Animated } from 'react-native'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'

/** For bars at the foot of a list: they sink away while it is scrolled down. */
export function useBarVisibility(isScrollingDown: boolean) {
  const visibility = useMemo(() => new Animated.Value(1), [])
  const animateTo = useCallback(
    (toValue: number, duration: number) => {
      visibility.stopAnimation()
      qvAnimatedTiming(visibility, { toValue, duration, useNativeDriver }).start()
    },
    [visibility],
  )
  useEffect(() => animateTo(isScrollingDown ? 0 : 1, 250), [isScrollingDown, animateTo])
  const barStyle = useMemo(
    () => ({
      opacity: visibility,
      transform: [
        { translateY: visibility.interpolate({ inputRange: [0, 1], outputRange: [100, 0] }) },
      ],
    }),
    [visibility],
  )
  /** At once: a browser scrolls to what is focused, and would move the whole screen for a bar below it. */
  const showForFocus = useCallback(() => {
    visibility.stopAnimation()
    visibility.setValue(1)
  }, [visibility])
  return { barStyle, showForFocus, show: useCallback(() => animateTo(1, 100), [animateTo]) }
}
