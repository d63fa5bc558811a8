import { base64ToBytes } from '#/platform/files/base64'
import type { Clipboard } from './types'

export const readClipboardText: Clipboard['readClipboardText'] = async () => {
  try {
    return await navigator.clipboard.readText()
  } catch (error) {
    // The person said no, or looks at something else: as good as an empty clipboard.
    if (error instanceof DOMException && error.name === 'NotAllowedError') return ''
    throw error
  }
}

export const writeClipboardText: Clipboard['writeClipboardText'] = (text) =>
  navigator.clipboard.writeText(text)

export const writeClipboardImage: Clipboard['writeClipboardImage'] = (base64) =>
  navigator.clipboard.write([
    new ClipboardItem({ 'image/png': new Blob([base64ToBytes(base64)], { type: 'image/png' }) }),
  ])
