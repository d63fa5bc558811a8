import { showAlert } from '#/platform/alerts'

/** Asks before something is taken away. */
export function confirm(title: string, message: string, onConfirmed: () => void): void {
  showAlert(title, message, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'OK', onPress: onConfirmed },
  ])
}
