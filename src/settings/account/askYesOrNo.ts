/*
 * Asks a question in an alert; only pressing Yes runs onYes.
 */
import { showAlert } from '#/platform/alerts'

export const askYesOrNo = (title: string, message: string, onYes: () => void): void =>
  showAlert(title, message, [{ text: 'No' }, { text: 'Yes', onPress: onYes }])
