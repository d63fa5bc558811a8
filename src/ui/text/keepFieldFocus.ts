import type { ViewProps } from 'react-native'

/**
 * For the view around a list that is searched: pressing a row leaves the text field its focus. Here
 * `keyboardShouldPersistTaps` sees to it.
 */
export const keepFieldFocus: ViewProps = {}

/** Whether the Enter key takes the focus from a field, and with it the keyboard from the screen. */
export const shouldBlurOnSubmit = (): boolean => true
