/*
 * Draws a themed text field with an optional clear button beside it. The text stays with the
 * caller: a press gives a light haptic tap and calls onCancel, and nothing here empties the field.
 * The variant for sheets differs only in how far the system's font size may enlarge the text.
 */
import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { forwardRef } from '#/ui/forwardRef'
import { IconButton } from '#/ui/IconButton'
import { ClearIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import { useTheme } from '#/ui/theming'

export interface CancelableThemedTextInputProps extends TextInputProps {
  /** Runs when the clear button is pressed; emptying the text is the caller's part. */
  onCancel?: () => void
  containerStyle?: StyleProp<ViewStyle>
}

/**
 * The other properties are spread after the defaults, so a caller can replace the placeholder
 * colour or the font limit. The style is taken out first and merged last, which keeps the themed
 * look beneath it.
 */
export const CancelableThemedTextInput = forwardRef<TextInput, CancelableThemedTextInputProps>(
  ({ onCancel, containerStyle, style, ...rest }, ref) => {
    const theme = useTheme()
    const cancel = () => {
      void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
      onCancel?.()
    }
    return (
      <View style={[styles.row, { backgroundColor: theme.uAlpha200 }, containerStyle]}>
        <TextInput
          ref={ref}
          placeholderTextColor={theme.textPlaceholder}
          maxFontSizeMultiplier={MaxFontSizeMultiplier.BASE}
          {...rest}
          style={[styles.field, { color: theme.text }, style]}
        />
        {onCancel ? (
          <IconButton secondary onPress={cancel} style={styles.clear} aria-label="Clear">
            <SvgIcon svg={ClearIcon} color={theme.iconTertiary} />
          </IconButton>
        ) : null}
      </View>
    )
  },
)

/**
 * The limit comes after the spread props, so it wins over one from the caller. It takes effect
 * because the inner field lets its default be replaced.
 */
export const CancelableThemedTextInputXS = forwardRef<TextInput, CancelableThemedTextInputProps>(
  (props, ref) => (
    <CancelableThemedTextInput
      {...props}
      ref={ref}
      maxFontSizeMultiplier={MaxFontSizeMultiplier.XS}
    />
  ),
)

export const SheetCancelableThemedTextInput = CancelableThemedTextInputXS

const styles = StyleSheet.create({
  row: { borderRadius: 9, flexDirection: 'row', alignItems: 'center' },
  field: {
    ...interfaceFont,
    fontSize: 18,
    padding: 10,
    textAlignVertical: 'top',
    width: '100%',
    flex: 5,
  },
  clear: { paddingVertical: 8, paddingHorizontal: 10 },
})
