/*
 * Draws a full-width pressable button with an optional icon ahead of its label. The caller
 * supplies both colours and the press handler; nothing here depends on the chosen theme.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, TouchableOpacity, type ViewStyle } from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'

export const AMAZON_YELLOW = 'rgba(251, 218, 131, 1)'

interface AuthButtonProps {
  text: string
  onPress: () => void
  color: string
  backgroundColor: string
  size?: number
  icon?: ReactNode
  style?: StyleProp<ViewStyle>
}

/** The wide buttons of the signed-out screens. */
export function AuthButton({
  text,
  onPress,
  color,
  backgroundColor,
  size = 17,
  icon,
  style,
}: AuthButtonProps) {
  // The caller's `style` comes last in the list, so it can override the background and the layout,
  // as the sign-up sheet does to dim a waiting button.
  return (
    <TouchableOpacity
      role="button"
      style={[styles.button, { backgroundColor }, style]}
      onPress={onPress}
    >
      {icon}
      <ThemedText allowFontScaling={false} size={size} style={[styles.text, { color }]}>
        {text}
      </ThemedText>
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: {
    width: '100%',
    minHeight: 50,
    borderRadius: 10,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
  },
  text: { fontWeight: '600' },
})
