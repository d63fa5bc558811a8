export interface FileInfo {
  exists: boolean
  /** In bytes; 0 when the file does not exist. */
  size: number
}

/**
 * Some bytes of a file on their way to a page: in Base64 where a web view takes only texts, else a
 * blob, which the app itself never reads.
 */
export type FilePiece = string | Blob

/** The app's own files. Addresses begin with `documentsDirectory`, which ends with "/". */
export interface Files {
  documentsDirectory: string
  /** For what may go at any time, as a file that was shared. Make a folder in it before writing. */
  cacheDirectory: string
  getFileInfo(uri: string): Promise<FileInfo>
  /** The names in a folder; none when the folder does not exist. */
  listDirectory(uri: string): Promise<string[]>
  /** Also makes the folders above it. An existing folder is fine. */
  createDirectory(uri: string): Promise<void>
  readFileAsBase64(uri: string): Promise<string>
  /** From the byte at `begin` to the one before `end`. */
  readFileRange(uri: string, begin: number, end: number): Promise<FilePiece>
  /** Of a file that came with the app, by its path in `public`. */
  readPackagedFileAsText(path: string): Promise<string>
  readPackagedRange(path: string, begin: number, end: number): Promise<FilePiece>
  /** The appendix, in Base64, follows the last byte of the copy. */
  copyFileWithAppendix(from: string, to: string, appendix: string): Promise<void>
  writeFileFromBase64(uri: string, data: string): Promise<void>
  writeFileAsText(uri: string, text: string): Promise<void>
  /** Makes the file when it is missing. */
  appendTextToFile(uri: string, text: string): Promise<void>
  /** Deletes a file, or a folder with all that is in it. A missing one is fine. */
  deleteFile(uri: string): Promise<void>
  /**
   * The file appears under `uri` whole or not at all, and only for an answer below status 400.
   * The address may be a `data:` one.
   */
  downloadFile(
    address: string,
    uri: string,
    headers?: Record<string, string>,
  ): Promise<{ status: number }>
  /** Sends a file that the person picked as the body of a PUT, without reading it into memory. */
  putFile(uri: string, address: string, type: string): Promise<Response>
  /** An address that images, players and `fetch` can load the file from. */
  getLoadableAddress(uri: string): Promise<string>
  /** Appends a file, be it one that the person picked, to a form that is about to be sent. */
  appendFileToForm(
    form: FormData,
    fieldName: string,
    uri: string,
    options: { name: string; type: string },
  ): Promise<void>
}
