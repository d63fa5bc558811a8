/*
 * Puts icons into one touchable button and gives them a common colour. The children are narrowed
 * to elements, the colour is taken from the first of them or from the theme, and each element is
 * cloned with it.
 */
import { Children, cloneElement, isValidElement, memo, type ReactNode } from 'react'
import {
  type StyleProp,
  StyleSheet,
  TouchableOpacity,
  type TouchableOpacityProps,
  type ViewStyle,
} from 'react-native'
import { useTheme } from '#/ui/theming'

export interface IconButtonProps extends TouchableOpacityProps {
  /** Elements only: each gets the button's colour, which is the first one's if that has one. */
  children?: ReactNode
  style?: StyleProp<ViewStyle>
  secondary?: boolean
}

export const IconButton = memo(function IconButton({
  children,
  style,
  secondary = false,
  ...rest
}: IconButtonProps) {
  const theme = useTheme()
  // `toArray` leaves out null and booleans and gives each element a key, which the clones below
  // keep. Texts and numbers are dropped by the filter.
  const icons = Children.toArray(children).filter(isValidElement<{ color?: string }>)
  // With `||` an empty colour falls back to the theme as well.
  const color = icons[0]?.props.color || (secondary ? theme.iconSecondary : theme.iconPrimary)
  return (
    <TouchableOpacity role="button" style={[styles.button, style]} {...rest}>
      {icons.map((icon) => cloneElement(icon, { color }))}
    </TouchableOpacity>
  )
})

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: 15,
    paddingHorizontal: 15,
  },
})
