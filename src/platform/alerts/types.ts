export interface AlertButton {
  text: string
  style?: 'default' | 'cancel' | 'destructive'
  onPress?: () => void
}

/** A system alert with up to three buttons; without any it has one, "OK". */
export type ShowAlert = (title: string, message?: string, buttons?: AlertButton[]) => void

/** For the alerts that are shown from now on. */
export type SetAlertColorScheme = (scheme: 'light' | 'dark') => void
