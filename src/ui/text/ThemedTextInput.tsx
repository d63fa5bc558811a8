/*
 * Draws a text field in the theme's colours, with the caller's style laid over them. The props of
 * ThemedTextInput come after its defaults and can replace them; the ref goes through to the field
 * itself.
 */
import { StyleSheet, TextInput, type TextInputProps } from 'react-native'
import { forwardRef, forwardRefOptional } from '#/ui/forwardRef'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import { useTheme } from '#/ui/theming'

export const ThemedTextInput = forwardRef<TextInput, TextInputProps>(({ style, ...rest }, ref) => {
  const theme = useTheme()
  return (
    <TextInput
      ref={ref}
      placeholderTextColor={theme.textPlaceholder}
      maxFontSizeMultiplier={MaxFontSizeMultiplier.BASE}
      {...rest}
      style={[styles.field, { backgroundColor: theme.uAlpha200, color: theme.text }, style]}
    />
  )
})

/**
 * Here the multiplier comes after the props, so a caller can't change it.
 */
export const ThemedTextInputXS = forwardRefOptional<TextInput, TextInputProps>((props, ref) => (
  <ThemedTextInput {...props} ref={ref} maxFontSizeMultiplier={MaxFontSizeMultiplier.XS} />
))

export const SheetThemedTextInput = ThemedTextInputXS

const styles = StyleSheet.create({
  field: {
    ...interfaceFont,
    borderRadius: 9,
    fontSize: 18,
    padding: 10,
    textAlignVertical: 'top',
  },
})
