import { Alert } from 'react-native'
import type { ShowAlert } from './types'

export const showAlert: ShowAlert = (title, message, buttons, { cancelable = false } = {}) => {
  const cancelButton = buttons?.find(({ style }) => style === 'cancel')
  Alert.alert(title, message, buttons, { cancelable, onDismiss: cancelButton?.onPress })
}
