import { unionBy } from 'lodash-es'
import { accountNote } from '#/store/accountNote'

export interface UnsavedFile {
  name: string
  mimeType: string
  /** Of a file that the server holds, and has yet to make a document of. */
  fileId?: string
}

const getNote = () => accountNote<{ files: UnsavedFile[] }>('unsavedFiles')

export const listUnsavedFiles = (): UnsavedFile[] => getNote().read()?.files ?? []

/** The app may end before they are saved, and the files themselves are then out of its reach. */
export const noteFiles = (files: UnsavedFile[]): void =>
  getNote().write({ files: unionBy(files, listUnsavedFiles(), 'name') })

export function forgetFiles(names: string[]): void {
  const files = listUnsavedFiles().filter(({ name }) => !names.includes(name))
  getNote().write(files.length > 0 ? { files } : null)
}
