import { requestServer } from '#/settings/requestServer'
import { createToast } from '#/store/toasts'

/** All of these fail with the request. One document's highlights: `#/documents/highlights/exportHighlights`. */

export const getText = async (path: string): Promise<string> => (await requestServer(path)).text()
/** The server mails a link when it is done. */
export const exportAllFiles = () => getText('/ombrel/api/export_full_data/')

export async function exportFull(message?: string): Promise<void> {
  await exportAllFiles()
  createToast({
    category: 'success',
    duration: 5000,
    content: message || 'Download requested, you will receive an email with the link to download.',
  })
}
