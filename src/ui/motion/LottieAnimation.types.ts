import type { Ref } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import type { VectorAnimation } from '#/ui/animations/vectorAnimation'

export interface LottieAnimationHandle {
  /** From the start. */
  play(): void
}

export interface LottieAnimationProps {
  source: VectorAnimation
  /** Gives the box; the animation keeps its proportions within it. */
  style?: StyleProp<ViewStyle>
  autoPlay?: boolean
  loop?: boolean
  speed?: number
  ref?: Ref<LottieAnimationHandle>
}
