import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import { SpinnerDrawing } from '#/ui/icons/SpinnerDrawing'
import { useEndlessLoop } from '#/ui/motion/useEndlessLoop'
import { SvgIcon } from '#/ui/SvgIcon'

export function Spinner({ size = 52, style }: { size?: number; style?: StyleProp<ViewStyle> }) {
  const turn = useEndlessLoop(900)
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] })
  return (
    <Animated.View
      role="progressbar"
      aria-label="Loading"
      style={[{ width: size, height: size }, style, { transform: [{ rotate }] }]}
    >
      <SvgIcon svg={SpinnerDrawing} width={size} height={size} />
    </Animated.View>
  )
}
