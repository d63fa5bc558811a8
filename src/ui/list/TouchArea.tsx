/*
 * Reports only the start of a touch and doesn't call `onEnd`.
 */
import { View } from 'react-native'
import type { TouchArea as TouchAreaType } from '#/ui/list/TouchArea.types'

export const TouchArea: TouchAreaType = ({ onTouch, children }) => (
  <View onTouchStart={onTouch}>{children}</View>
)
