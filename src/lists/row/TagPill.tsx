/*
 * Draws one tag as a rounded label on a single line, cutting off a name that is too long.
 */
import { StyleSheet } from 'react-native'
import { TAG_PADDING, TAG_TEXT } from '#/lists/row/titleStyle'
import { ThemedText } from '#/ui/ThemedText'
import { useTheme } from '#/ui/theming'

/** A tag beside or below the title. */
export function TagPill({ name, fontScale }: { name: string; fontScale: number }) {
  const theme = useTheme()
  // Fixes the height to one line of text at the current scale: at a fontScale of 1.5 the pill is
  // one and a half times as high.
  const height = TAG_TEXT.lineHeight * fontScale
  return (
    <ThemedText
      numberOfLines={1}
      style={[styles.pill, { backgroundColor: theme.uAlpha200, height, maxHeight: height }]}
    >
      {name}
    </ThemedText>
  )
}

const styles = StyleSheet.create({
  pill: {
    ...TAG_TEXT,
    marginTop: 2,
    paddingHorizontal: TAG_PADDING,
    borderRadius: 4,
    overflow: 'hidden',
  },
})
