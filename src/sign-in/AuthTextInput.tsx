/*
 * Shows a labelled text field with the server's messages for it underneath. The parent owns both
 * the text and the errors; the one thing kept here is whether the field has focus, for the border
 * colour. A field with messages has a red border, focused or not.
 */
import { omit } from 'lodash-es'
import { useState } from 'react'
import { StyleSheet, TextInput, type TextInputProps, View } from 'react-native'
import type { SignupFormErrors } from '#/sign-in/session/signUp'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { LIGHT_THEME } from '#/ui/themes/themes'

interface AuthTextInputProps extends TextInputProps {
  label: string
  /** The server's messages; those of this field stand under it until it is changed. */
  formErrors: SignupFormErrors
  /**
   * Key of this field in `formErrors`. It must match the server's name for the field, or its
   * messages are not found.
   */
  errorName: string
  setFormErrors: (errors: SignupFormErrors) => void
  onChangeText: (text: string) => void
}

export function AuthTextInput({
  label,
  formErrors,
  errorName,
  setFormErrors,
  onChangeText,
  ...rest
}: AuthTextInputProps) {
  const [isFocused, setIsFocused] = useState(false)
  const messages = formErrors[errorName] ?? []
  const borderColor = isFocused ? LIGHT_THEME.borderFocus : LIGHT_THEME.borderPrimary
  return (
    <View style={styles.field}>
      <SheetThemedText style={styles.label}>{label}</SheetThemedText>
      <TextInput
        aria-label={label}
        style={[styles.input, { borderColor: messages.length > 0 ? 'red' : borderColor }]}
        placeholderTextColor={LIGHT_THEME.textPlaceholder}
        maxFontSizeMultiplier={MaxFontSizeMultiplier.XS}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        onChangeText={(text) => {
          // The text is passed on first, then this field's messages are dropped. `omit` returns a
          // copy, so with errors for `email` and `password1`, typing an email leaves those of
          // `password1` standing. The check spares the parent a needless state change on later
          // keystrokes.
          onChangeText(text)
          if (errorName in formErrors) {
            setFormErrors(omit(formErrors, errorName))
          }
        }}
        {...rest}
      />
      <FormMessages messages={messages} />
    </View>
  )
}

/**
 * An empty list draws nothing. The message itself is the React key, so the messages of one list
 * must differ.
 */
export const FormMessages = ({ messages }: { messages: string[] }) =>
  messages.map((message) => (
    <SheetThemedText key={message} role="alert" style={styles.message}>
      {message}
    </SheetThemedText>
  ))

const styles = StyleSheet.create({
  field: { gap: 4 },
  label: { color: LIGHT_THEME.text, fontSize: 14, fontWeight: '500' },
  input: {
    ...interfaceFont,
    height: 40,
    borderWidth: 1,
    borderRadius: 8,
    paddingHorizontal: 10,
    fontSize: 14,
    color: LIGHT_THEME.text,
  },
  message: { color: 'red', fontSize: 14 },
})
