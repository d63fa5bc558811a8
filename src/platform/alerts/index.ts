import { Alert } from 'react-native'
import type { SetAlertColorScheme, ShowAlert } from './types'

export const showAlert: ShowAlert = (title, message, buttons, { cancelable = false } = {}) => {
  const cancelButton = buttons?.find(({ style }) => style === 'cancel')
  Alert.alert(title, message, buttons, { cancelable, onDismiss: cancelButton?.onPress })
}

/** The system colours its alerts itself. */
export const setAlertColorScheme: SetAlertColorScheme = () => {}
