import { requestServer } from '#/settings/requestServer'
import { createToast } from '#/store/toasts'
import { exportLatest } from '#/syncing/foreground/unsentChanges'

/** Both fail with the request. One document's highlights: `#/documents/highlights/exportHighlights`. */

/** The server mails a link when it is done. */
export const exportAllFiles = async (): Promise<string> =>
  (await requestServer('/ombrel/api/export_full_data/')).text()

export const exportFull = (message?: string): Promise<void> =>
  exportLatest(async () => {
    await exportAllFiles()
    createToast({
      category: 'success',
      duration: 5000,
      content:
        message || 'Download requested, you will receive an email with the link to download.',
    })
  })
