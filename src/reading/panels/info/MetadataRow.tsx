/*
 * Shows a title above a one-line value, with a thin border on top. The presence of onPress decides
 * whether the row acts as a button: with it the row gets the role, reacts to touches and ends in a
 * chevron, and without it the same touchable is disabled and stands as plain text.
 */
import { type StyleProp, StyleSheet, type TextStyle, TouchableOpacity, View } from 'react-native'
import { ChevronRightIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

interface MetadataRowProps {
  title: string
  value: string
  /** Leads to the documents that have the value in common. */
  onPress?: () => void
  /**
   * Reaches the value's text, not the title or the row.
   */
  valueStyle?: StyleProp<TextStyle>
}

export function MetadataRow({ title, value, onPress, valueStyle }: MetadataRowProps) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  return (
    <TouchableOpacity
      role={onPress && 'button'}
      disabled={!onPress}
      onPress={onPress}
      style={styles.row}
    >
      <View style={styles.texts}>
        <ThemedText secondary size={13}>
          {title}
        </ThemedText>
        <ThemedText size={15} numberOfLines={1} style={valueStyle}>
          {value}
        </ThemedText>
      </View>
      {onPress ? <SvgIcon svg={ChevronRightIcon} color={theme.iconSecondary} /> : null}
    </TouchableOpacity>
  )
}

/**
 * The texts take the free width, which keeps the chevron at the end of the row.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      paddingVertical: 10,
      borderTopWidth: 1,
      borderTopColor: theme.borderSecondaryAlpha,
    },
    texts: { flex: 1, gap: 2 },
  })
