import { useEffect } from 'react'
import type { Animated } from 'react-native'

/** Keeps the listener on the value while the component is mounted. */
export function useAnimatedValueListener(
  value: Animated.Value | null | undefined,
  listener: (state: { value: number }) => void,
): void {
  useEffect(() => {
    const id = value?.addListener(listener)
    return () => {
      if (id) {
        value?.removeListener(id)
      }
    }
  }, [value, listener])
}
