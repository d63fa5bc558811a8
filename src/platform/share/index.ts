import { shareAsync } from 'expo-sharing'
import { Share as SystemShare } from 'react-native'
import type { Share } from './types'

export const shareText: Share['shareText'] = async ({ text, url, title }) => {
  const message = [text, url].filter(Boolean).join('\n')
  const { action } = await SystemShare.share({ message, title })
  return action !== SystemShare.dismissedAction
}

export const shareFile: Share['shareFile'] = (uri, { mimeType, title }) =>
  shareAsync(uri, { mimeType, dialogTitle: title })
