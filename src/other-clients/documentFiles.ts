import { getFilePath, isReadable } from '#/foundations/documents/documentFiles'

export const checkIfFileExists = (id: string | number, extension = ''): Promise<boolean> =>
  isReadable(getFilePath(id, extension))

/** Hands the user a file where there is a folder for downloads; this app has none. */
export async function downloadFile(
  _fileName: string,
  _text: string,
  _mimeType: string,
): Promise<void> {}
