/*
 * Gives the narrow floating bars their shell and their round buttons. A bar stacks its children in
 * one column, and both parts take their looks from one style factory that depends on the theme and
 * on high contrast. BAR_WIDTH comes from placeBar, which reckons with the same width when it looks
 * for a free place, so the drawn bar and the computed one agree.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native'
import { BAR_WIDTH } from '#/reading/annotationBar/placeBar'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { passOverTouches } from '#/ui/window/TouchGuard'

const BUTTON_SIZE = 44
const BUTTON_MARGIN = 4
/**
 * The margin counts twice, above and below: 44 + 2 * 4 = 52 for one button, so five stacked
 * buttons take 260.
 */
export const BAR_BUTTON_HEIGHT = BUTTON_SIZE + 2 * BUTTON_MARGIN

/** The body of the narrow bars that float over the text. */
export function FloatingBar({
  children,
  style,
}: {
  children: ReactNode
  style?: StyleProp<ViewStyle>
}) {
  const styles = useStyleWithTheme(makeStyles)
  return <View style={[styles.bar, style]}>{children}</View>
}

interface FloatingBarButtonProps {
  label: string
  icon: Drawing
  iconSize?: number
  onPress: () => void
  disabled?: boolean
  hasDot?: boolean
  isDangerous?: boolean
}

export function FloatingBarButton({
  label,
  icon,
  iconSize = 24,
  onPress,
  disabled = false,
  hasDot = false,
  isDangerous = false,
}: FloatingBarButtonProps) {
  // The theme is needed here besides the styles, because the icon takes its colour as a prop.
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      disabled={disabled}
      style={[styles.button, isDangerous && styles.dangerous, disabled && styles.disabled]}
      onPress={() => {
        // The bar goes with it, and the text would take a second touch.
        passOverTouches()
        // Comes after passOverTouches, so the touches are already passed over when the handler
        // takes the bar away.
        onPress()
      }}
    >
      <SvgIcon
        svg={icon}
        width={iconSize}
        height={iconSize}
        color={isDangerous ? theme.iconDanger : theme.iconSecondary}
      />
      {hasDot ? <View style={styles.dot} /> : null}
    </TouchableOpacity>
  )
}

/**
 * The dot sits at mid-height near the right edge: top 19 plus half of its 6 makes 22, half of the
 * 44 of the button. Both offsets must change along with BUTTON_SIZE.
 */
const makeStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    bar: {
      width: BAR_WIDTH,
      alignItems: 'center',
      borderRadius: 36,
      backgroundColor: theme.backgroundElevated,
      borderWidth: isHighContrast ? 1 : 0,
      borderColor: theme.borderSecondary,
      ...theme.shadow300,
    },
    button: {
      width: BUTTON_SIZE,
      height: BUTTON_SIZE,
      margin: BUTTON_MARGIN,
      borderRadius: BUTTON_SIZE / 2,
      alignItems: 'center',
      justifyContent: 'center',
    },
    disabled: { opacity: 0.4 },
    dangerous: { backgroundColor: theme.annotationBarPopoverDeleteButtonBackground },
    dot: {
      position: 'absolute',
      right: 2,
      top: 19,
      width: 6,
      height: 6,
      borderRadius: 3,
      backgroundColor: theme.iconSecondary,
    },
  })
