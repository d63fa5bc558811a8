import LottieView from 'lottie-react-native'
import { useImperativeHandle, useRef } from 'react'
import type { LottieAnimationProps } from '#/ui/motion/LottieAnimation.types'

export type { LottieAnimationHandle } from '#/ui/motion/LottieAnimation.types'

/** Plays a vector animation. */
export function LottieAnimation({
  source,
  style,
  autoPlay = false,
  loop = false,
  speed = 1,
  ref,
}: LottieAnimationProps) {
  const player = useRef<LottieView>(null)
  useImperativeHandle(ref, () => ({
    play() {
      player.current?.reset()
      player.current?.play()
    },
  }))
  return (
    <LottieView
      ref={player}
      source={source}
      style={style}
      autoPlay={autoPlay}
      loop={loop}
      speed={speed}
    />
  )
}
