/*
 * Draws a text button for a sheet: a press gives a light haptic tap and then runs the caller's
 * action. BottomSheetTopRow puts it beside the title, and its invisible copy uses the same two
 * button styles to match the width.
 */
import { type StyleProp, type TextStyle, TouchableOpacity } from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { BottomSheetStyles } from '#/ui/sheet/styles'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useStyleWithTheme } from '#/ui/theming'

interface BottomSheetActionButtonProps {
  text: string
  onPress: () => void
  disabled?: boolean
  /**
   * Lands on the text, after the sheet's own text style, so it wins over that.
   */
  style?: StyleProp<TextStyle>
  testID?: string
}

export function BottomSheetActionButton({
  text,
  onPress,
  disabled = false,
  style,
  testID,
}: BottomSheetActionButtonProps) {
  const styles = useStyleWithTheme(BottomSheetStyles)
  const press = () => {
    // Not awaited: the action runs without waiting for the haptic.
    void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
    onPress()
  }
  return (
    <TouchableOpacity
      role="button"
      style={[styles.bottomSheetButton, disabled && { opacity: 0.5 }]}
      disabled={disabled}
      onPress={press}
      testID={testID}
    >
      <SheetThemedText style={[styles.bottomSheetButtonText, style]}>{text}</SheetThemedText>
    </TouchableOpacity>
  )
}
