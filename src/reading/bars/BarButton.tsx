/*
 * Draws the icon button of the bars at the top of the reading page. The caller supplies label,
 * icon and handler, and chooses with isRaised whether the button brings its own background.
 */
import { StyleSheet, TouchableOpacity } from 'react-native'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

interface BarButtonProps {
  label: string
  icon: Drawing
  onPress: () => void
  /** On a disc of its own, for bars that have no background. */
  isRaised?: boolean
  testID?: string
}

export function BarButton({ label, icon, onPress, isRaised = false, testID }: BarButtonProps) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      hitSlop={5}
      style={[styles.button, isRaised && styles.raised]}
      onPress={onPress}
      testID={testID}
    >
      <SvgIcon svg={icon} width={24} height={24} color={theme.iconPrimary} />
    </TouchableOpacity>
  )
}

/**
 * The radius is half of the 32 of width and height, which makes the disc round. With the hitSlop
 * of 5 on each side, the button takes touches over 42. The border of high contrast lies within the
 * 32, so it doesn't shift the neighbours.
 */
const makeStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    button: {
      width: 32,
      height: 32,
      borderRadius: 16,
      alignItems: 'center',
      justifyContent: 'center',
    },
    raised: {
      backgroundColor: theme.backgroundElevated,
      borderWidth: isHighContrast ? 1 : 0,
      borderColor: theme.borderPrimary,
    },
  })
