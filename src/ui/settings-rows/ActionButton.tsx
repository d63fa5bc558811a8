/*
 * Renders a rounded button in one of two forms, chosen by `active`. The active form can be
 * pressed; the other is a plain view with muted colours and no press handler. Both take their look
 * from the same themed styles, with the caller's styles laid over them.
 */
import {
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  View,
  type ViewStyle,
} from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface ActionButtonProps {
  text: string
  onPress: () => void
  active?: boolean
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** A pill-shaped button; while not active it only shows that it is there. */
export function ActionButton({
  text,
  onPress,
  active = true,
  style,
  textStyle,
}: ActionButtonProps) {
  const styles = useStyleWithTheme(makeStyles)
  if (!active) {
    // The order in these arrays matters: the inactive colours override the base, and the caller's
    // style overrides both.
    return (
      <View style={[styles.button, styles.inactiveButton, style]} role="button" aria-disabled>
        <ThemedText style={[styles.text, styles.inactiveText, textStyle]}>{text}</ThemedText>
      </View>
    )
  }
  // The wrapper keeps the press event from reaching `onPress`, which takes no arguments.
  return (
    <TouchableOpacity role="button" style={[styles.button, style]} onPress={() => onPress()}>
      <ThemedText style={[styles.text, textStyle]}>{text}</ThemedText>
    </TouchableOpacity>
  )
}

/**
 * No padding or height is set here, so room around the text has to come from `style`.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    button: {
      borderRadius: 48,
      backgroundColor: theme.buttonPrimaryDefaultColor,
      alignItems: 'center',
      justifyContent: 'center',
    },
    inactiveButton: { backgroundColor: theme.buttonSecondaryDefaultColor },
    text: { color: theme.textInteractive, fontSize: 15, fontWeight: '500' },
    inactiveText: { color: theme.textDisabled },
  })
