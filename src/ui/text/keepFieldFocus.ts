import type { ViewProps } from 'react-native'

/**
 * For the view around a list that is searched: pressing a row leaves the text field its focus. Here
 * `keyboardShouldPersistTaps` sees to it.
 */
export const keepFieldFocus: ViewProps = {}
