export interface AlertButton {
  text: string
  style?: 'default' | 'cancel' | 'destructive'
  onPress?: () => void
}

export interface AlertOptions {
  /** A tap outside closes the alert like its cancel button. */
  cancelable?: boolean
}

/** A system alert with up to three buttons; without any it has one, "OK". */
export type ShowAlert = (
  title: string,
  message?: string,
  buttons?: AlertButton[],
  options?: AlertOptions,
) => void

/** For the alerts that are shown from now on. */
export type SetAlertColorScheme = (scheme: 'light' | 'dark') => void
