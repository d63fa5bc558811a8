import { useCallback, useMemo } from 'react'
import { Animated } from 'react-native'
import { useAnimatedValueListener } from '#/ui/motion/useAnimatedValueListener'

/**
 * Follows a value only within a range. Everything drawn by an animated value is drawn anew at each of
 * its steps: of a list's long way only the beginning matters to the header above it.
 */
export function useClampedValue(value: Animated.Value, min: number, max: number): Animated.Value {
  const clamped = useMemo(() => new Animated.Value(0), [])
  const last = useMemo(() => ({ step: 0 }), [])
  useAnimatedValueListener(
    value,
    useCallback(
      ({ value: current }) => {
        const step = Math.min(Math.max(current, min), max)
        if (step !== last.step) {
          last.step = step
          clamped.setValue(step)
        }
      },
      [clamped, last, min, max],
    ),
  )
  return clamped
}
