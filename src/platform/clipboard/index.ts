/*
 * Passes clipboard calls on to `expo-clipboard`; the result of `setStringAsync` is dropped, since
 * callers are promised nothing back.
 */
import { getStringAsync, setImageAsync, setStringAsync } from 'expo-clipboard'
import type { Clipboard } from './types'

export const readClipboardText: Clipboard['readClipboardText'] = () => getStringAsync()
export const writeClipboardText: Clipboard['writeClipboardText'] = async (text) => {
  await setStringAsync(text)
}
export const writeClipboardImage: Clipboard['writeClipboardImage'] = (base64) =>
  setImageAsync(base64)
