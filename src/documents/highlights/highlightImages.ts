import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import {
  appendFileToForm,
  deleteFile,
  documentsDirectory,
  writeFileFromBase64,
} from '#/platform/files'
import { createToast } from '#/store/toasts'

/** The pictures of highlighted areas of PDFs, which the server keeps as public files. */

const logger = makeLogger('highlightImages')

async function readAnswer(response: Response): Promise<unknown> {
  if (response.ok) {
    return response.json()
  }
  logger.warn(`Request to qv backend failed -> ${response.statusText}: ${await response.text()}`)
  return undefined
}

/** Never fails: a picture left behind on the server does no harm. */
export async function deleteOmbrelFile({
  ombrelFileId,
}: {
  ombrelFileId: string
}): Promise<unknown> {
  try {
    return await readAnswer(
      await requestWithAuth(
        `${getServerBaseUrl()}/ombrel/api/delete_ombrel_public_file/${encodeURIComponent(ombrelFileId)}`,
        { method: 'DELETE', credentials: 'include', mode: 'cors' },
      ),
    )
  } catch {
    return undefined
  }
}

/** `base64Img` is the picture as a data address. */
export async function upsertPDFHighlightImage({
  highlightId,
  base64Img,
  isUpdate = false,
}: {
  highlightId: string
  base64Img: string
  isUpdate?: boolean
}): Promise<unknown> {
  const name = `${highlightId}.png`
  const uri = `${documentsDirectory}highlight-${encodeURIComponent(name)}`
  const path = isUpdate
    ? `update_highlight_image/${encodeURIComponent(highlightId)}`
    : 'upload_highlight_image/'
  try {
    await writeFileFromBase64(uri, base64Img.slice(base64Img.indexOf(',') + 1))
    const body = new FormData()
    await appendFileToForm(body, 'highlight_image', uri, { name, type: 'image/png' })
    return await readAnswer(
      await requestWithAuth(`${getServerBaseUrl()}/ombrel/api/${path}`, {
        method: 'POST',
        credentials: 'include',
        mode: 'cors',
        body,
      }),
    )
  } catch (error) {
    logger.warn('The picture of a highlight could not be sent', {
      highlightId,
      error: String(error),
    })
    createToast({
      content: `Oops! Failed to ${isUpdate ? 'update' : 'save'} highlight`,
      category: 'error',
    })
    return undefined
  } finally {
    await deleteFile(uri)
  }
}
