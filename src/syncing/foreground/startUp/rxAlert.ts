import { showAlert } from '#/platform/alerts'

/** A problem with only one way on. */
export function rxAlert(message: string, onApply: () => unknown): void {
  showAlert('Alert', message, [{ text: 'Apply upgrade and restart', onPress: () => onApply() }])
}
