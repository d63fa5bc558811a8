/*
 * Shows a turning icon that screen readers meet as a progress bar named "Loading".
 */
import type { StyleProp, ViewStyle } from 'react-native'
import { SpinnerDrawing } from '#/ui/icons/SpinnerDrawing'
import { Looping } from '#/ui/motion/Looping'
import { SvgIcon } from '#/ui/SvgIcon'

export function Spinner({ size = 52, style }: { size?: number; style?: StyleProp<ViewStyle> }) {
  // `style` comes after the size and can change the box, but the drawing keeps `size`.
  return (
    <Looping
      movement="turn"
      role="progressbar"
      aria-label="Loading"
      style={[{ width: size, height: size }, style]}
    >
      <SvgIcon svg={SpinnerDrawing} width={size} height={size} />
    </Looping>
  )
}
