/*
 * Lays out a settings row: an optional icon, a title with an optional second line, and whatever
 * the caller puts at the end. The other kinds of row pass their props through to it and differ in
 * what they give as children or defaults. It also settles how the row grows with enlarged text and
 * whether screen readers get the row or the control inside it.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { ListItem, type ListItemSize } from '#/ui/list/ListItem'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { useFontScale } from '#/ui/text/fontScale'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

export interface SettingsButtonBaseProps {
  onPress?: () => void
  title: string
  /** A second, quieter line. */
  label?: string
  /**
   * Puts the label above the title instead of below it.
   */
  startWithLabel?: boolean
  icon?: Drawing
  iconPosition?: 'left' | 'right'
  titleStyle?: StyleProp<TextStyle>
  labelStyle?: StyleProp<TextStyle>
  containerStyle?: StyleProp<ViewStyle>
  /** Of the title; 1, or 2 for an enlarged one. */
  numberOfLines?: number
  /**
   * Takes away the press handler; the row's colours stay the same.
   */
  disabled?: boolean
  size?: ListItemSize
  height?: number
  testID?: string
  /** The children hold a control with the title as its name: screen readers and keys get that one alone. */
  isControlNamed?: boolean
  /** What stands at the row's end. */
  children?: ReactNode
}

/** What all rows of the settings have in common. */
export function SettingsButtonBase({
  onPress,
  title,
  label,
  startWithLabel = false,
  icon,
  iconPosition = 'left',
  titleStyle,
  labelStyle,
  containerStyle,
  numberOfLines,
  disabled = false,
  size,
  height,
  testID,
  isControlNamed = false,
  children,
}: SettingsButtonBaseProps) {
  const theme = useTheme()
  const isEnlarged = useFontScale() > 1
  // A given `numberOfLines` wins even with enlarged text. Without one, a font scale of 1.3 gives 2
  // lines, which also lets the row grow through `canGrow`.
  const titleLines = numberOfLines ?? (isEnlarged ? 2 : 1)
  const iconBox = (style: ViewStyle) => (
    <View style={style}>
      <SvgIcon svg={icon} width={24} height={24} color={theme.iconSecondary} />
    </View>
  )
  const labelText = label ? (
    <ThemedText secondary size={15} numberOfLines={1} style={[styles.label, labelStyle]}>
      {label}
    </ThemedText>
  ) : null
  // The accessibility props are spread last so that they win. When `isControlNamed` is false
  // nothing is spread, and ListItem keeps its own defaults.
  return (
    <ListItem
      onPress={disabled ? undefined : onPress}
      style={[styles.row, containerStyle]}
      size={size}
      height={height}
      canGrow={titleLines > 1 || label !== undefined}
      testID={testID}
      {...(isControlNamed && { role: undefined, accessible: false, focusable: false })}
    >
      {icon && iconPosition === 'left' ? iconBox(styles.leftIcon) : null}
      <View style={styles.texts}>
        {startWithLabel ? labelText : null}
        <ThemedText
          size={17}
          numberOfLines={titleLines}
          style={[styles.title, titleStyle]}
          aria-hidden={isControlNamed}
        >
          {title}
        </ThemedText>
        {startWithLabel ? null : labelText}
      </View>
      {icon && iconPosition === 'right' ? iconBox(styles.rightIcon) : null}
      {children}
    </ListItem>
  )
}

/**
 * `texts` takes all free width, which pushes a right icon and the children to the row's end.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  texts: { flex: 1 },
  title: { lineHeight: 22 },
  label: { lineHeight: 20 },
  leftIcon: { marginRight: 12 },
  rightIcon: { marginLeft: 12 },
})
