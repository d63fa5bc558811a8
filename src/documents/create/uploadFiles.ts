import { makeLogger } from '#/foundations/logger'
import {
  getServerBaseUrl,
  processUnparsedResponse,
  requestWithAuth,
} from '#/foundations/network/requests'
import type { PickedFile } from '#/platform/filePicker/types'
import { putFile } from '#/platform/files'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('uploadFiles')

const AUTHENTICATED = { credentials: 'include', mode: 'cors' } as const

export const toastFailedUpload = (fileName?: string): void => {
  createToast({
    content: fileName ? `Oops! Failed to upload file ${fileName}` : 'Oops! Failed to upload file',
    category: 'error',
  })
}

const toastUploaded = (content = 'Upload successful'): void => {
  createToast({ content, category: 'success', hasAnimatedSuccessIcon: true })
}

/** Uploads files one after another; the server makes documents of them, which arrive by syncing. */
export async function uploadFiles(files: PickedFile[]): Promise<void> {
  try {
    for (const file of files) {
      createToast({ content: `Uploading ${file.name}...`, category: 'success' })
      await (file.mimeType === 'text/csv' ? importCsv(file) : uploadToStorage(file))
    }
    void background.pollLatestState(30)
  } catch (error) {
    logger.warn('Uploading files failed', { error: String(error) })
    toastFailedUpload()
  }
}

/** Not by way of the background: a form does not pass its gate. */
export async function importCsv(file: PickedFile): Promise<void> {
  const form = new FormData()
  file.appendToForm(form, 'instapaper_csv_file')
  try {
    const { status } = await requestWithAuth(`${getServerBaseUrl()}/ombrel/instapaper_csv/`, {
      method: 'POST',
      body: form,
    })
    if (status === 200) {
      createToast({ content: 'Upload successful', category: 'success' })
      void background.pollLatestState(5, true)
      return
    }
  } catch (error) {
    logger.warn(`Request to ombrel/instapaper_csv/ failed ${error}`)
  }
  toastFailedUpload(file.name)
}

async function uploadToStorage(file: PickedFile): Promise<void> {
  const isAccepted = async (response: Response, service: string) => {
    if (!response.ok) {
      logger.warn(`${service} failed -> ${response.statusText}: ${await response.text()}`)
      toastFailedUpload(file.name)
    }
    return response.ok
  }

  const fileName = encodeURIComponent(file.name)
  const type = encodeURIComponent(file.mimeType)
  const presigning = await requestWithAuth(
    `${getServerBaseUrl()}/ombrel/api/sign_s3?file_name=${fileName}&type=${type}`,
    AUTHENTICATED,
  )
  if (!(await isAccepted(presigning, 'Presign request for s3'))) {
    return
  }
  const { url, file_id: fileId } = (await presigning.json()) as { url: string; file_id: string }

  const storing = processUnparsedResponse(await putFile(file.uri, url, file.mimeType))
  if (!(await isAccepted(storing, 'Request to s3'))) {
    return
  }

  const registering = await requestWithAuth(`${getServerBaseUrl()}/ombrel/upload_files/`, {
    ...AUTHENTICATED,
    method: 'POST',
    body: JSON.stringify({
      content_type: file.mimeType,
      ombrel_file_id: fileId,
      file_name: file.name,
    }),
  })
  if (!(await isAccepted(registering, 'Request to qv backend'))) {
    return
  }
  const isFeedList = file.name.endsWith('.opml') || file.name.endsWith('.xml')
  toastUploaded(
    isFeedList ? 'Upload successful! More than 10 feeds may take a bit longer' : undefined,
  )
  void background.pollLatestState(30)
}
