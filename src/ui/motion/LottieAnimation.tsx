/*
 * Wraps the native player and gives its parent a handle with `play`, while the motion setting
 * decides between a playing view and a still one.
 */
import LottieView from 'lottie-react-native'
import { useImperativeHandle, useRef } from 'react'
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
  const player = useRef<LottieView>(null)
  const isStill = useMobileAreAnimationsDisabled()
  useImperativeHandle(ref, () => ({
    play() {
      // Reset first, so that a repeated call begins at the start.
      player.current?.reset()
      player.current?.play()
    },
  }))
  if (isStill) {
    // The key makes React mount a new view when the setting changes; `player` isn't attached to
    // it, so `play` does nothing.
    return <LottieView key="still" source={source} style={style} progress={0.5} />
  }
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
