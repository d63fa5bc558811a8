/*
 * Renders a tag's name as one line of small text on a rounded plate, with separate style overrides
 * for the plate and for the text.
 */
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface TagProps {
  children: string
  style?: StyleProp<ViewStyle>
  innerStyle?: StyleProp<TextStyle>
}

/** The name of a tag on a small plate. */
export function Tag({ children, style, innerStyle }: TagProps) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={[styles.plate, style]}>
      <ThemedText
        secondary
        numberOfLines={1}
        ellipsizeMode="tail"
        style={[styles.name, innerStyle]}
      >
        {children}
      </ThemedText>
    </View>
  )
}

/**
 * The plate grows with its name up to the width of its parent, where the name is cut with an
 * ellipsis. Without vertical padding, its height comes from the line height of 20.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    plate: {
      maxWidth: '100%',
      paddingHorizontal: 6,
      borderRadius: 4,
      justifyContent: 'center',
      backgroundColor: theme.uAlpha200,
    },
    name: { fontSize: 12, lineHeight: 20 },
  })
