/*
 * Lets a person pick files, checks each one and hands those that pass to the uploading code. Lists
 * in CSV go to their importer straight away, while the others are gathered and uploaded as one
 * batch. Refusals and failures collect in one array that travels along to `uploadFiles`, which
 * tells of them together at the end. The picked files are released however it ends.
 */
import { noteFiles } from '#/documents/create/unsavedFiles'
import {
  type FailedUpload,
  importCsv,
  tryToUpload,
  uploadFiles,
} from '#/documents/create/uploadFiles'
import { runSave } from '#/foundations/network/runningSaves'
import { addBreadcrumb, captureException } from '#/platform/crashReporter'
import { pickFiles } from '#/platform/filePicker'
import type { PickedFile } from '#/platform/filePicker/types'
import { createToast } from '#/store/toasts'

const MAX_FILES = 50
const MAX_FILE_SIZE_MB = 500
/**
 * `uploadFiles` knows only the first of these as a list, so files of the second type reach the
 * importer only through the check here.
 */
const CSV_TYPES = ['text/csv', 'text/comma-separated-values']
const PICKABLE_TYPES = [
  'application/pdf',
  'text/csv',
  'application/epub+zip',
  'text/xml',
  'text/comma-separated-values',
  'application/xml',
  'text/x-opml',
  'text/x-opml+xml',
  // What phones say of OPML files; `getRefusal` sorts out the others.
  'application/octet-stream',
]
const EXTENSIONS_OF_UNKNOWN_TYPE = ['pdf', 'opml', 'xml', 'epub', 'csv', 'zip']

/** Why a picked file can't be uploaded; nothing when it can. */
export function getRefusal({
  name,
  size,
  mimeType,
}: Pick<PickedFile, 'name' | 'size' | 'mimeType'>): string | undefined {
  // A megabyte counts as 1,000,000 bytes, so exactly 500,000,000 still pass. An empty file, or one
  // of unknown size, gets the same message.
  if (!size || size > MAX_FILE_SIZE_MB * 1_000_000) {
    return `${name} is too big. Max file size: ${MAX_FILE_SIZE_MB}MB`
  }
  // Case doesn't matter: `A.OPML` gives `opml` and passes, `a.png` doesn't. A name without a dot
  // is compared as a whole.
  const isUnknownType =
    mimeType === 'application/octet-stream' &&
    !EXTENSIONS_OF_UNKNOWN_TYPE.includes(name.split('.').at(-1)!.toLowerCase())
  return !mimeType || isUnknownType ? `${name} is not a PDF, EPUB or an CSV file.` : undefined
}

async function uploadPicked(files: PickedFile[]): Promise<void> {
  const failed: FailedUpload[] = []
  const filesForBatch: PickedFile[] = []
  // Noted before anything is sent, so that a start after an early end can still tell which files
  // were lost.
  noteFiles(files.map(({ uri, name, mimeType }) => ({ uri, name, mimeType })))
  for (const file of files) {
    const reason = getRefusal(file)
    if (reason) {
      failed.push({ uri: file.uri, name: file.name, reason })
    } else if (CSV_TYPES.includes(file.mimeType)) {
      await tryToUpload(file, importCsv, failed)
    } else {
      filesForBatch.push(file)
    }
  }
  // Needed even when the batch is empty, since this call also tells of the failures gathered
  // above.
  await uploadFiles(filesForBatch, failed)
}

/** Lets the person pick files and brings them into the library. */
export async function uploadFile(): Promise<void> {
  let files: PickedFile[] | undefined
  try {
    files = await pickFiles({ mimeTypes: PICKABLE_TYPES, multiple: true })
    if (files.length === 0) {
      return
    }
    if (files.length > MAX_FILES) {
      createToast({
        content: `Can't upload more than ${MAX_FILES} files at once`,
        category: 'error',
      })
      return
    }
    const picked = files
    // Awaited here, as the files would otherwise be released below while still being read, and
    // errors would miss the `catch`. A single file that fails doesn't end up there; `tryToUpload`
    // collects it.
    await runSave(() => uploadPicked(picked))
  } catch (error) {
    addBreadcrumb({
      type: 'debug',
      category: 'get document async result',
      data: files?.map(({ mimeType, size }) => ({ mimeType, size })),
    })
    const { message } = error as Error
    captureException(new Error(`Error uploading file - mobile : ${message}`, { cause: error }))
    createToast({ content: 'Oops! Failed to upload file', category: 'error' })
  } finally {
    // Also reached by the early returns. A release that fails is reported and doesn't keep the
    // others from theirs.
    await Promise.all((files ?? []).map((file) => file.release().catch(captureException)))
  }
}
