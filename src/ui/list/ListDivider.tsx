/*
 * Draws one short line of secondary text, with the colour taken from the current theme through
 * `makeStyles`.
 */
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

/** The small label above a `List`. */
export function ListDivider({ label, style }: { label: string; style?: StyleProp<TextStyle> }) {
  const styles = useStyleWithTheme(makeStyles)
  // The passed style comes last, so it beats the label's margins, size and colour.
  return <ThemedText style={[styles.label, style]}>{label}</ThemedText>
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    label: {
      marginTop: 20,
      marginBottom: -1,
      fontSize: 12,
      color: theme.secondaryText,
      textTransform: 'uppercase',
    },
  })
