import type { AlertButton, SetAlertColorScheme, ShowAlert } from './types'

interface ShownAlert {
  title: string
  message?: string
  buttons: AlertButton[]
}

/** What a person would have seen; a test presses a button by calling its `onPress`. */
export const shownAlerts: ShownAlert[] = []

export const showAlert: ShowAlert = (title, message, buttons = [{ text: 'OK' }]) => {
  shownAlerts.push({ title, message, buttons })
}

export const setAlertColorScheme: SetAlertColorScheme = () => {}
