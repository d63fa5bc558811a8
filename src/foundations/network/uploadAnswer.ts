export interface UploadAnswer {
  /** What a list holds and the library hasn't taken, in words for people. */
  left_out?: string[]
}

/** The file has arrived, whatever the server says of it. */
export const readUploadAnswer = (response: Response): Promise<UploadAnswer> =>
  response.json().catch(() => ({}))
