export interface Upload {
  accountId: string
  isPicture?: boolean
  /** It is in the library. */
  isTaken?: boolean
}

/** The name under which an upload is kept. */
export const uploadName = (id: string) => `upload ${id}`
