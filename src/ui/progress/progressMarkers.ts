import type { Animated } from 'react-native'

export const MARKER_WIDTH = 4

/**
 * The marker in the reading colour shows before the point that has been read, the one in the scroll
 * colour after it; they change over within a point on either side.
 */
export function getMarkerOpacities(
  offset: Animated.AnimatedInterpolation<number>,
  readTo: number,
  width: number,
) {
  return {
    scroll: offset.interpolate({
      inputRange: [0, readTo, Math.min(width, readTo + 1), width],
      outputRange: [0, 0, 1, 1],
    }),
    reading: offset.interpolate({
      inputRange: [0, Math.max(0, readTo - 1), Math.min(width, readTo), width],
      outputRange: [1, 1, 0, 0],
    }),
  }
}
