import { unionBy } from 'lodash-es'
import { accountNote } from '#/store/accountNote'

export interface UnsavedFile {
  /** Where it lay; no two have the same one. */
  uri: string
  name: string
  mimeType: string
  /** Of a file that the server holds, and has yet to make a document of. */
  fileId?: string
}

const getNote = () => accountNote<{ files: UnsavedFile[] }>('unsavedFiles')

export const listUnsavedFiles = (): UnsavedFile[] => getNote().read()?.files ?? []

/** The app may end before they are saved, and the files themselves are then out of its reach. */
export const noteFiles = (files: UnsavedFile[]): void =>
  getNote().write({ files: unionBy(files, listUnsavedFiles(), 'uri') })

export function forgetFiles(uris: string[]): void {
  const files = listUnsavedFiles().filter(({ uri }) => !uris.includes(uri))
  getNote().write(files.length > 0 ? { files } : null)
}
