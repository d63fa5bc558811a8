import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light'
import { useEffect, useImperativeHandle, useRef } from 'react'
import { View } from 'react-native'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import type { LottieAnimationProps } from '#/ui/motion/LottieAnimation.types'

export type { LottieAnimationHandle } from '#/ui/motion/LottieAnimation.types'

/** Plays a vector animation; with motion off, shows its middle frame. */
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
  const isStill = useMobileAreAnimationsDisabled()
  useEffect(() => {
    const item = lottie.loadAnimation({
      container: view.current as unknown as HTMLElement,
      // The player writes its own marks into the data.
      animationData: structuredClone(source),
      autoplay: autoPlay && !isStill,
      loop,
    })
    if (isStill) {
      item.goToAndStop(item.totalFrames / 2, true)
    }
    player.current = isStill ? null : item
    return () => item.destroy()
  }, [source, autoPlay, loop, isStill])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new player begins at normal speed
  useEffect(() => player.current?.setSpeed(speed), [speed, source, autoPlay, loop, isStill])
  useImperativeHandle(ref, () => ({
    play: () => player.current?.goToAndPlay(0, true),
  }))
  return <View ref={view} style={style} aria-hidden />
}
