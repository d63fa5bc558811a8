import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light'
import { useEffect, useImperativeHandle, useRef } from 'react'
import { View } from 'react-native'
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
  const view = useRef<View>(null)
  const player = useRef<AnimationItem>(null)
  useEffect(() => {
    const item = lottie.loadAnimation({
      container: view.current as unknown as HTMLElement,
      // The player writes its own marks into the data.
      animationData: structuredClone(source),
      autoplay: autoPlay,
      loop,
    })
    player.current = item
    return () => item.destroy()
  }, [source, autoPlay, loop])
  useEffect(() => player.current?.setSpeed(speed), [speed, source, autoPlay, loop])
  useImperativeHandle(ref, () => ({
    play: () => player.current?.goToAndPlay(0, true),
  }))
  return <View ref={view} style={style} aria-hidden />
}
