import { Animated } from 'react-native'
import { DURATIONS, type LoopingProps } from '#/ui/motion/Looping.types'
import { useEndlessLoop } from '#/ui/motion/useEndlessLoop'

/** A view that moves again and again. With motion off it stays as it begins. */
export function Looping({ movement, style, ...props }: LoopingProps) {
  const loop = useEndlessLoop(DURATIONS[movement])
  const moving =
    movement === 'turn'
      ? {
          transform: [
            { rotate: loop.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] }) },
          ],
        }
      : { opacity: loop.interpolate({ inputRange: [0, 0.5, 1], outputRange: [0, 1, 0] }) }
  return <Animated.View {...props} style={[style, moving]} />
}
