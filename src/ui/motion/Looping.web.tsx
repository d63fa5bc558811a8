/*
 * Picks one of two endless style sheet animations by `movement`, both built once as the module
 * loads, and lays `still` over it to pause it when motion is off.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { DURATIONS, type LoopingProps } from '#/ui/motion/Looping.types'

/** The browser moves it: a script would draw it anew in every frame, while the app is busiest. */
export function Looping({ movement, style, ...props }: LoopingProps) {
  const isStill = useMobileAreAnimationsDisabled()
  return <View {...props} style={[style, styles[movement], isStill && styles.still]} />
}

const loop = (duration: number, keyframes: object) =>
  ({
    animationKeyframes: [keyframes],
    animationDuration: `${duration}ms`,
    animationTimingFunction: 'cubic-bezier(0.25, 0.1, 1, 1)',
    animationIterationCount: 'infinite',
  }) as ViewStyle

/**
 * Each movement ends as it begins, at a full turn or at opacity 0, so no jump shows between
 * rounds.
 */
const styles = StyleSheet.create({
  turn: loop(DURATIONS.turn, {
    '0%': { transform: 'rotate(0deg)' },
    '100%': { transform: 'rotate(360deg)' },
  }),
  pulse: loop(DURATIONS.pulse, {
    '0%': { opacity: 0 },
    '50%': { opacity: 1 },
    '100%': { opacity: 0 },
  }),
  still: { animationPlayState: 'paused' } as ViewStyle,
})
