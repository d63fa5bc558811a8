import { getFilePath } from '#/foundations/documents/documentFiles'
import { getFileInfo } from '#/platform/files'

/** An empty file is one that a download has left behind. */
export async function checkIfFileExists(id: string | number, extension = ''): Promise<boolean> {
  const { exists, size } = await getFileInfo(getFilePath(id, extension))
  return exists && size > 0
}

/** Hands the user a file where there is a folder for downloads; this app has none. */
export async function downloadFile(
  _fileName: string,
  _text: string,
  _mimeType: string,
): Promise<void> {}
