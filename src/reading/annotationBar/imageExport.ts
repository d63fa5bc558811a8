import { createError } from '#/foundations/errors'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { writeClipboardImage } from '#/platform/clipboard'
import { captureException } from '#/platform/crashReporter'
import {
  deleteFile,
  documentsDirectory,
  downloadFile,
  readFileAsBase64,
  writeFileFromBase64,
} from '#/platform/files'
import { savePicture } from '#/platform/photoLibrary'
import { shareFile } from '#/platform/share'
import { createToast } from '#/store/toasts'
import { maySavePictures } from '#/ui/maySavePictures'

/** What can be done with a picture of a document. */

/** After a byte order mark, as `atob` reads it. Photo libraries and clipboards take no drawings, so these are painted. */
const SVG_START = /^(\xEF\xBB\xBF)?\s*<[s?!]/

export const isDrawing = (base64: string): boolean => SVG_START.test(atob(base64.slice(0, 400)))

export const saveImageToCameraRoll = (imageUrl: string): Promise<void> =>
  reportFailure(async () => {
    if (!(await maySavePictures())) {
      return
    }
    await withDownload(imageUrl, savePicture)
    createToast({ content: 'Saved image' })
  })

export const shareImage = (imageUrl: string): Promise<void> =>
  reportFailure(() => withDownload(imageUrl, (uri) => shareFile(uri, { mimeType: 'image/jpeg' })))

export const copyImageToClipboard = (imageUrl: string): Promise<void> =>
  reportFailure(async () => {
    await withDownload(imageUrl, async (uri) => writeClipboardImage(await readFileAsBase64(uri)))
    createToast({ content: 'Copied image to clipboard' })
  })

async function reportFailure(action: () => Promise<void>): Promise<void> {
  try {
    await action()
  } catch (error) {
    captureException(createError(error))
    // Such as that of a site which lets no other site read its pictures, in a browser.
    createToast({ content: "The picture couldn't be fetched", category: 'error' })
  }
}

async function withDownload(imageUrl: string, use: (uri: string) => Promise<void>): Promise<void> {
  const uri = `${documentsDirectory}${Date.now()}.jpg`
  try {
    const { status } = await downloadFile(imageUrl, uri)
    if (status >= 400) {
      throw new Error(`The image was answered with status ${status}`)
    }
    const content = await readFileAsBase64(uri)
    if (isDrawing(content)) {
      await writeFileFromBase64(uri, await contentFrame.mobilePaintDrawing(content))
    }
    await use(uri)
  } finally {
    await deleteFile(uri)
  }
}
