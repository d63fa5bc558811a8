/*
 * Draws a pressable row with a one-line label and, if given, an icon on either side. The side is
 * chosen by style alone: the label comes first in the tree in both cases. The whole label is also
 * the row's accessible name, even where the visible text is cut.
 */
import { StyleSheet, View } from 'react-native'
import { ListItem } from '#/ui/list/ListItem'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface ListActionItemProps {
  label: string
  onPress: () => void
  icon?: Drawing
  /**
   * Has no visible icon to place unless `icon` is set.
   */
  iconPosition?: 'left' | 'right'
  /** Takes something away for good: red, in the middle of its row. */
  isDanger?: boolean
}

/** The row of the sheets that act on a list. */
export function ListActionItem({
  label,
  onPress,
  icon,
  iconPosition = 'right',
  isDanger = false,
}: ListActionItemProps) {
  const { iconSecondary } = useTheme()
  return (
    <ListItem
      onPress={onPress}
      style={iconPosition === 'left' ? styles.withIconFirst : undefined}
      aria-label={label}
    >
      <SheetThemedText
        size={17}
        numberOfLines={1}
        ellipsizeMode="tail"
        error={isDanger}
        style={[styles.label, isDanger && styles.centred]}
      >
        {label}
      </SheetThemedText>
      {icon ? (
        <View style={iconPosition === 'left' ? styles.leftIcon : styles.rightIcon}>
          <SvgIcon svg={icon} color={iconSecondary} />
        </View>
      ) : null}
    </ListItem>
  )
}

/**
 * With the row reversed, the icon stands left of the label, and its right margin is the gap
 * between them. A centred label is centred in the room the icon leaves.
 */
const styles = StyleSheet.create({
  withIconFirst: { flexDirection: 'row-reverse' },
  label: { flex: 1 },
  centred: { textAlign: 'center' },
  leftIcon: { marginRight: 8 },
  rightIcon: { marginLeft: 5 },
})
