/*
 * Draws an icon as a pressable button that screen readers know by its label, in a paler theme
 * colour while disabled, and with a small dot if asked for.
 */
import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

interface MenuButtonProps {
  label: string
  icon: Drawing
  onPress: () => void
  disabled?: boolean
  /** A dot below the icon. */
  showIndicator?: boolean
  style?: StyleProp<ViewStyle>
}

export function MenuButton({
  label,
  icon,
  onPress,
  disabled = false,
  showIndicator = false,
  style,
}: MenuButtonProps) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      disabled={disabled}
      hitSlop={{ top: 20, bottom: 20 }}
      style={[styles.button, style]}
      onPress={onPress}
    >
      <SvgIcon svg={icon} color={disabled ? theme.iconTertiary : theme.iconPrimary} />
      {showIndicator ? (
        <View style={[styles.indicator, { backgroundColor: theme.iconPrimary }]} />
      ) : null}
    </TouchableOpacity>
  )
}

/**
 * The margin of -12 takes back the padding of 12, so in the layout the button is no bigger than
 * its icon. The indicator is absolute and adds no height either.
 */
const styles = StyleSheet.create({
  // A browser knows no `hitSlop`: there the padding is all that makes the icon fit for a finger.
  button: { alignItems: 'center', justifyContent: 'center', padding: 12, margin: -12 },
  indicator: { position: 'absolute', bottom: 6, width: 4, height: 4, borderRadius: 2 },
})
