import { delay } from '#/foundations/delay'
import { getServerBaseUrl } from '#/foundations/network/requests'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import {
  cacheDirectory,
  deleteFile,
  documentsDirectory,
  getFileInfo,
  listDirectory,
  downloadFile as saveToFile,
} from '#/platform/files'

/** The raw files of documents, kept on the device for the viewers that need a file. */

/** `id` is the document's `parsed_doc_id`. */
export function getFilePath(id: string | number, extension = ''): string {
  // The server gives the ids out; none of them may lead to another folder.
  if (/[/\\]|\.\./.test(String(id))) {
    throw new Error(`"${id}" can't name a file`)
  }
  return `${documentsDirectory}${id}${extension}`
}

export async function waitForFileToBeReadable(
  path: string,
  timeoutMs = 3000,
  pollMs = 100,
): Promise<void> {
  const deadline = performance.now() + timeoutMs
  while (performance.now() < deadline) {
    // A status that can't be read now may be readable at the next look.
    if (await isReadable(path).catch(() => false)) {
      return
    }
    await delay(pollMs)
  }
  throw new Error(`Timeout waiting for file at ${path}`)
}

/** Downloads the file unless it is there. False when the server has none that can be read. */
export async function loadDocument(id: string | number, extension = ''): Promise<boolean> {
  const path = getFilePath(id, extension)
  if (await isReadable(path)) {
    return true
  }
  const sessionId = await sessionIdStore.get()
  const { status } = await saveToFile(
    `${getServerBaseUrl()}/ombrel/document_raw_content/${encodeURIComponent(id)}`,
    path,
    sessionId ? { MOBILESESSION: sessionId } : {},
  )
  if (status >= 400) {
    return false
  }
  return waitForFileToBeReadable(path).then(
    () => true,
    () => false,
  )
}

/** Holds the last copy of a PDF that was shared, which the app that got it may still be reading. */
export const SHARED_PDF_FOLDER = `${cacheDirectory}shared-pdf/`

export async function deletePdfFiles(): Promise<void> {
  const names = (await listDirectory(documentsDirectory)).filter((name) => name.includes('.pdf'))
  await Promise.all(names.map((name) => deleteFile(documentsDirectory + name)))
}

async function isReadable(path: string): Promise<boolean> {
  const { exists, size } = await getFileInfo(path)
  return exists && size > 0
}
