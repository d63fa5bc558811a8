/*
 * Draws a touchable row whose height, role and press feedback follow from its props. Styles are
 * stacked so that later ones win: the base row, the caller's `style`, a fixed height, then the
 * growing variant. A press goes through one callback, which gives a light haptic tick before
 * calling the caller's handler. Props not taken by name are spread last on the touchable and so
 * beat the values set there.
 */
import type { ReactNode } from 'react'
import { useCallback } from 'react'
import {
  type StyleProp,
  StyleSheet,
  TouchableOpacity,
  type TouchableOpacityProps,
  type ViewStyle,
} from 'react-native'
import { Haptics } from '#/foundations/haptics'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

const ROW_HEIGHTS = { small: 44, medium: 52, large: 62 }

export type ListItemSize = keyof typeof ROW_HEIGHTS

export interface ListItemProps extends Omit<TouchableOpacityProps, 'onPress' | 'disabled'> {
  children?: ReactNode
  onPress?: () => void
  style?: StyleProp<ViewStyle>
  /** Only takes the press feedback away: for a dead row, pass no `onPress`. */
  disabled?: boolean
  /** Beats `size` and the height of `style`. */
  height?: number
  size?: ListItemSize
  /** For texts of several lines. */
  canGrow?: boolean
}

/** The pressable row of every grouped list. */
export function ListItem({
  children,
  onPress,
  style,
  disabled = false,
  height,
  size,
  canGrow = false,
  ...rest
}: ListItemProps) {
  const styles = useStyleWithTheme(makeStyles)
  // Without `onPress` a touch gives no tick and does nothing.
  const press = useCallback(() => {
    if (onPress) {
      void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
      onPress()
    }
  }, [onPress])
  // A `height` of 0 counts as not given, so `size` 'medium' would still yield 52. Both limits are
  // set along with the height, because the base row's maximum would hold a 'large' row of 62 down
  // to 48.
  const rowHeight = height || (size && ROW_HEIGHTS[size])
  return (
    <TouchableOpacity
      role={onPress ? 'button' : undefined}
      focusable={Boolean(onPress)}
      style={[
        styles.row,
        style,
        rowHeight ? { height: rowHeight, minHeight: rowHeight, maxHeight: rowHeight } : undefined,
        canGrow && styles.growing,
      ]}
      onPress={press}
      activeOpacity={disabled || !onPress ? 1 : 0.2}
      delayPressOut={100}
      {...rest}
    >
      {children}
    </TouchableOpacity>
  )
}

/**
 * `growing` leaves the minimum alone: a 'large' row that can grow is between 62 and 120 high.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    row: {
      width: '100%',
      height: 48,
      minHeight: 48,
      maxHeight: 48,
      paddingHorizontal: 16,
      flexDirection: 'row',
      justifyContent: 'space-between',
      alignItems: 'center',
      backgroundColor: theme.listItemBackground,
      marginBottom: 1,
    },
    growing: { height: 'auto', maxHeight: 120, paddingVertical: 10 },
  })
