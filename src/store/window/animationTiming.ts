import { Animated } from 'react-native'
import {
  type AnimationCallback,
  ReduceMotion,
  type WithTimingConfig,
  withTiming,
} from 'react-native-reanimated'
import { getAreMobileAnimationsDisabled } from '#/store/settings/displayModes'
import { globalState } from '#/store/state/globalState'

/** All animations go through these, so that "Reduce motion" reaches every one. */

/** For the `animated` of a list that is told to scroll. */
export const isMotionOn = (): boolean => !getAreMobileAnimationsDisabled(globalState.getState())

/** To be started by the caller. */
export function qvAnimatedTiming(
  value: Animated.Value | Animated.ValueXY,
  config: Animated.TimingAnimationConfig,
): Animated.CompositeAnimation {
  return Animated.timing(value, isMotionOn() ? config : { ...config, duration: 1 })
}

/** For values of the UI thread; `isDisabled` comes from `useMobileAreAnimationsDisabled`. */
export function withQVTiming<Value extends number | string>(
  isDisabled: boolean,
  toValue: Value,
  config?: WithTimingConfig,
  callback?: AnimationCallback,
): Value {
  'worklet'
  return withTiming(
    toValue,
    {
      ...config,
      ...(isDisabled ? { duration: 10 } : undefined),
      // The app's own setting decides, not the device's.
      reduceMotion: ReduceMotion.Never,
    },
    callback,
  )
}
