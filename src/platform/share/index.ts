import { cacheDirectory, copyAsync, deleteAsync, makeDirectoryAsync } from 'expo-file-system/legacy'
import { shareAsync } from 'expo-sharing'
import { Share as SystemShare } from 'react-native'
import type { Share } from './types'

export const canShareText: Share['canShareText'] = () => true

export const shareText: Share['shareText'] = async ({ text, url, title }) => {
  const message = [text, url].filter(Boolean).join('\n')
  const { action } = await SystemShare.share({ message, title })
  return action !== SystemShare.dismissedAction
}

/** The other app may read long after the chooser has returned: it gets a copy that stays until the next. */
export const shareFile: Share['shareFile'] = async (uri, { mimeType, title }) => {
  const folder = `${cacheDirectory}shared/`
  const copy = folder + uri.slice(uri.lastIndexOf('/') + 1)
  await deleteAsync(folder, { idempotent: true })
  await makeDirectoryAsync(folder, { intermediates: true })
  await copyAsync({ from: uri, to: copy })
  await shareAsync(copy, { mimeType, dialogTitle: title })
}
