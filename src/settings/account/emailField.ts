/*
 * Shared input props that keep the keyboard from altering a typed address.
 */
import type { TextInputProps } from 'react-native'

export const EMAIL_FIELD = {
  inputMode: 'email',
  autoCapitalize: 'none',
  autoCorrect: false,
} satisfies TextInputProps
