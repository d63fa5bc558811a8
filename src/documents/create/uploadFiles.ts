import { map } from 'lodash-es'
import {
  forgetFiles,
  listUnsavedFiles,
  noteFiles,
  type UnsavedFile,
} from '#/documents/create/unsavedFiles'
import { followsFromAccountEnd } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import { makeLogger } from '#/foundations/logger'
import {
  getServerBaseUrl,
  processUnparsedResponse,
  refusePage,
  requestWithAuth,
} from '#/foundations/network/requests'
import { readUploadAnswer, type UploadAnswer } from '#/foundations/network/uploadAnswer'
import { withTimeLimit } from '#/foundations/network/withTimeLimit'
import { showAlert } from '#/platform/alerts'
import { isClosing } from '#/platform/closing'
import type { PickedFile } from '#/platform/filePicker/types'
import { putFile } from '#/platform/files'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('uploadFiles')

const AUTHENTICATED = { credentials: 'include', mode: 'cors' } as const

export interface FailedUpload {
  uri: string
  name: string
  /** In words for people. */
  reason?: string
}

/** For all files together: of several toasts only the last would be seen, and one has no room for many names. */
function tellFailedUploads(failed: FailedUpload[]): void {
  const [first] = failed
  // Nobody sees it any more; the next start tells it.
  if (!first || isClosing()) {
    return
  }
  forgetFiles(map(failed, 'uri'))
  if (failed.length > 1) {
    const names = failed.map(({ name, reason }) => reason ?? name)
    showAlert(`Oops! Failed to upload ${failed.length} files`, names.join('\n'))
    return
  }
  const content = first.reason ?? `Oops! Failed to upload file ${first.name}`
  createToast({ content, category: 'error', duration: 5000 })
}

const toastUploaded = (content = 'Upload successful'): void => {
  createToast({ content, category: 'success', hasAnimatedSuccessIcon: true })
}

function tellLeftOut(name: string, { left_out = [] }: UploadAnswer): void {
  if (left_out.length > 0) {
    showAlert(`Left out of ${name}`, left_out.join('\n'))
  }
}

/** Sends one file of several; the others don't depend on it. */
export async function tryToUpload<T extends UnsavedFile>(
  file: T,
  upload: (file: T) => Promise<void>,
  failed: FailedUpload[],
): Promise<void> {
  try {
    await upload(file)
    forgetFiles([file.uri])
  } catch (error) {
    logger.warn('Uploading a file failed', { error: String(error) })
    failed.push({ uri: file.uri, name: file.name })
  }
}

/**
 * Uploads files one after another; the server makes documents of them, which arrive by syncing. At the end
 * the person is told which failed, also of those that failed before.
 */
export async function uploadFiles(
  files: PickedFile[],
  failedBefore: FailedUpload[] = [],
): Promise<void> {
  const failed = [...failedBefore]
  for (const file of files) {
    createToast({ content: `Uploading ${file.name}...`, category: 'success' })
    await tryToUpload(file, file.mimeType === 'text/csv' ? importCsv : uploadToStorage, failed)
  }
  void background.pollLatestState(30)
  tellFailedUploads(failed)
}

async function requireOk(response: Response, service: string): Promise<void> {
  if (!response.ok) {
    throw new Error(`${service} failed -> ${response.statusText}: ${await response.text()}`)
  }
}

export async function importCsv({ name, mimeType, uri }: PickedFile): Promise<void> {
  const answer = await background.uploadInstapaperCSV({ name, mimeType, uri })
  createToast({ content: 'Upload successful', category: 'success' })
  tellLeftOut(name, answer)
  void background.pollLatestState(5, true)
}

/** Asks again while no answer comes, as in a tunnel, until it has had some minutes for one. */
async function askUntilAnswered(ask: (signal: AbortSignal) => Promise<Response>) {
  const lastAskAt = Date.now() + 5 * 60_000
  for (;;) {
    const isLast = Date.now() >= lastAskAt
    try {
      return await withTimeLimit(60_000, ask)
    } catch (error) {
      const isRefused = error instanceof Error && 'response' in error
      if (isLast || isRefused || followsFromAccountEnd(error)) {
        throw error
      }
    }
    await delay(3000)
  }
}

async function uploadToStorage(file: PickedFile): Promise<void> {
  const fileId = await store(file)
  const { uri, name, mimeType } = file
  const stored = { uri, name, mimeType, fileId }
  noteFiles([stored])
  await makeDocument(stored)
}

/** Gives the id by which the server knows the file. */
async function store(file: PickedFile, isSecondTry = false): Promise<string> {
  const fileName = encodeURIComponent(file.name)
  const type = encodeURIComponent(file.mimeType)
  const presigning = await askUntilAnswered(() =>
    requestWithAuth(
      `${getServerBaseUrl()}/ombrel/api/sign_s3?file_name=${fileName}&type=${type}`,
      AUTHENTICATED,
    ),
  )
  await requireOk(presigning, 'Presign request for s3')
  const { url, file_id: fileId } = (await presigning.json()) as { url: string; file_id: string }

  let storing: Response
  try {
    storing = await putFile(file.uri, url, file.mimeType)
  } catch (error) {
    // The connection may have broken midway; but a file that can't be read fails in the same way.
    if (isSecondTry) {
      throw error
    }
    return store(file, true)
  }
  await requireOk(processUnparsedResponse(await refusePage(storing)), 'Request to s3')
  return fileId
}

async function makeDocument({ name, mimeType, fileId }: UnsavedFile): Promise<void> {
  if (!fileId) {
    throw new Error('The app ended before the server had the file')
  }
  // Where only the answer was lost, the server has the document already, and makes no second one.
  const registering = await askUntilAnswered((signal) =>
    requestWithAuth(`${getServerBaseUrl()}/ombrel/upload_files/`, {
      ...AUTHENTICATED,
      method: 'POST',
      body: JSON.stringify({
        content_type: mimeType,
        ombrel_file_id: fileId,
        file_name: name,
      }),
      signal,
    }),
  )
  await requireOk(registering, 'Request to qv backend')

  const isFeedList = /\.(opml|xml)$/i.test(name)
  toastUploaded(
    isFeedList ? 'Upload successful! More than 10 feeds may take a bit longer' : undefined,
  )
  tellLeftOut(name, await readUploadAnswer(registering))
  void background.pollLatestState(30)
}

/** Goes on with what was on its way as the app ended, and tells which files are lost. */
export async function resumeUploads(): Promise<void> {
  const failed: FailedUpload[] = []
  for (const file of listUnsavedFiles()) {
    await tryToUpload(file, makeDocument, failed)
  }
  tellFailedUploads(failed)
}
