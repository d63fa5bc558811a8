/*
 * Keeps one animated scale that grows to 1 or shrinks to 0 within 200 ms.
 */
import { useEffect, useState } from 'react'
import { Animated } from 'react-native'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'

/** 1 while the way back to the reading position is offered. */
export function useReturnButtonScale(isShown: boolean, isLoaded: boolean): Animated.Value {
  const [scale] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (isLoaded) {
      qvAnimatedTiming(scale, { toValue: isShown ? 1 : 0, duration: 200, useNativeDriver }).start()
    } else {
      // Before loading the value drops to 0 at once, so the button can't be seen shrinking over a
      // document that isn't there.
      scale.setValue(0)
    }
  }, [isShown, isLoaded, scale])
  return scale
}
