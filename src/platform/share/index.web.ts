/*
 * Shares texts through the browser's share sheet and saves files by clicking a download link.
 */
import { getLoadableAddress } from '#/platform/files'
import type { Share } from './types'

export const canShareText: Share['canShareText'] = () => 'share' in navigator

export const shareText: Share['shareText'] = async (content) => {
  if (!navigator.share) throw new Error('Sharing is not available in this browser')
  try {
    await navigator.share(content)
    return true
  } catch (error) {
    // The person has closed the sheet, which is an answer and not a failure.
    if (error instanceof DOMException && error.name === 'AbortError') return false
    throw error
  }
}

export const shareFile: Share['shareFile'] = async (uri) => {
  const address = await getLoadableAddress(uri)
  const link = document.createElement('a')
  link.href = address
  // The last part of the address, decoded: `a/b%20c.jpg` is saved as `b c.jpg`.
  link.download = decodeURIComponent(uri.split('/').at(-1)!)
  link.click()
  URL.revokeObjectURL(address)
}
