/*
 * Picks files through an input element that is never added to the page, and gives each an object
 * URL as its address.
 */
import type { PickFiles } from './types'

/** Browsers show no file for a type that they have no ending for. */
const ENDINGS: Record<string, string> = { 'text/x-opml': '.opml' }

export const pickFiles: PickFiles = async ({ mimeTypes, multiple = false }) => {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = mimeTypes.map((type) => ENDINGS[type] ?? type).join(',')
  input.multiple = multiple
  // Both handlers are set before the click; without `oncancel` a dismissed dialog would leave the
  // caller waiting.
  const files = await new Promise<File[]>((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
    input.click()
  })
  return files.map((file) => {
    const uri = URL.createObjectURL(file)
    return {
      name: file.name,
      mimeType: file.type || 'application/octet-stream',
      size: file.size,
      uri,
      // Until it is revoked, the URL keeps the file's data reachable.
      release: async () => URL.revokeObjectURL(uri),
    }
  })
}
