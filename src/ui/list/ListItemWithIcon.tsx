/*
 * Builds a row from a left element, a name, an optional badge and a right element, and leaves the
 * pressing to `ListItem`. The name takes the width that the others leave and is cut to one line.
 * Theme colours enter through `makeStyles`, and the default chevron takes its own directly.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { ChevronRightIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

interface ListItemWithIconProps {
  name: string
  /** Rounds the corners of a group of rows. */
  isFirst?: boolean
  /**
   * Together with `isFirst` it rounds all four corners, as a group of one row needs.
   */
  isLast?: boolean
  leftElement: ReactNode
  /** A chevron unless given. */
  rightElement?: ReactNode
  /**
   * Required, so the row always has the button role that `ListItem` gives to a row with a handler.
   */
  onPress: () => void
  /**
   * An empty value, including the number 0, draws no badge.
   */
  badgeContent?: ReactNode
  itemStyles?: StyleProp<ViewStyle>
}

export function ListItemWithIcon({
  name,
  isFirst = false,
  isLast = false,
  leftElement,
  rightElement,
  onPress,
  badgeContent,
  itemStyles,
}: ListItemWithIconProps) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  // `itemStyles` comes last and beats the corners and background set here. No `size` is passed, so
  // the row stays 48 high unless those styles change the height and its limits.
  return (
    <ListItem
      onPress={onPress}
      style={[isFirst && styles.first, isLast && styles.last, styles.row, itemStyles]}
    >
      <View style={styles.content}>
        {leftElement}
        <ThemedText style={styles.name} numberOfLines={1} ellipsizeMode="tail">
          {name}
        </ThemedText>
        {badgeContent ? (
          <ThemedText secondary size={17} style={styles.badge}>
            {badgeContent}
          </ThemedText>
        ) : null}
        {rightElement ?? <SvgIcon svg={ChevronRightIcon} color={theme.iconPlaceholder} />}
      </View>
    </ListItem>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    first: { borderTopLeftRadius: 12, borderTopRightRadius: 12 },
    last: { borderBottomLeftRadius: 12, borderBottomRightRadius: 12 },
    row: { backgroundColor: theme.backgroundPrimary },
    content: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
    name: { flex: 1, marginLeft: 8, color: theme.text, fontSize: 17 },
    badge: { marginHorizontal: 8, textAlign: 'center' },
  })
