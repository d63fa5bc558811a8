/*
 * Shows alerts through React Native. Android lets one be dismissed only where findWayOut finds a
 * button, and dismissal then runs that button's onPress.
 */
import { Alert } from 'react-native'
import { findWayOut } from './findWayOut'
import type { SetAlertColorScheme, ShowAlert } from './types'

export const showAlert: ShowAlert = (title, message, buttons = [{ text: 'OK' }]) => {
  const wayOut = findWayOut(buttons)
  Alert.alert(title, message, buttons, {
    cancelable: wayOut !== undefined,
    onDismiss: wayOut?.onPress,
  })
}

/** The system colours its alerts itself. */
export const setAlertColorScheme: SetAlertColorScheme = () => {}
