/*
 * Draws a row that acts as a radio button, with an icon, a label and a check mark when it is
 * selected. It holds no state: a press goes to the caller, which passes the new selection back in.
 */
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import { CheckIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface ChoiceItemProps {
  label: string
  labelStyle?: StyleProp<TextStyle>
  icon?: Drawing
  /**
   * Rows don't know of each other, so the caller must set this for one row of the group at a time.
   */
  isSelected: boolean
  onPress: () => void
}

/** One of several rows of which one is marked. */
export function ChoiceItem({ label, labelStyle, icon, isSelected, onPress }: ChoiceItemProps) {
  const { iconInteractive, iconSecondary } = useTheme()
  return (
    <ListItem role="radio" aria-checked={isSelected} aria-label={label} onPress={onPress}>
      <SvgIcon svg={icon} color={iconSecondary} style={styles.icon} />
      <SheetThemedText size={17} style={[styles.label, labelStyle]}>
        {label}
      </SheetThemedText>
      {isSelected ? <SvgIcon svg={CheckIcon} color={iconInteractive} /> : null}
    </ListItem>
  )
}

const styles = StyleSheet.create({ icon: { marginRight: 12 }, label: { flex: 1 } })
