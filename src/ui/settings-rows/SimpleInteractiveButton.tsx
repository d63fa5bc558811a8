/*
 * Renders a full-width, rounded button with a centred title in the inverse text colour. It keeps
 * no state and has no disabled form, so a caller that must prevent presses has to do so itself.
 */
import { type StyleProp, StyleSheet, TouchableOpacity, type ViewStyle } from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface SimpleInteractiveButtonProps {
  title: string
  onPress: () => void
  style?: StyleProp<ViewStyle>
}

/** The one main button of a screen. */
export function SimpleInteractiveButton({ title, onPress, style }: SimpleInteractiveButtonProps) {
  const styles = useStyleWithTheme(makeStyles)
  // The caller's `style` comes last and can override the width or colour; `onPress` is called
  // without the press event.
  return (
    <TouchableOpacity role="button" style={[styles.button, style]} onPress={() => onPress()}>
      <ThemedText style={styles.title}>{title}</ThemedText>
    </TouchableOpacity>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    button: {
      width: '100%',
      borderRadius: 48,
      padding: 10,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: theme.bgInteractive,
    },
    title: { color: theme.textInverse, fontSize: 16, lineHeight: 20, fontWeight: '500' },
  })
