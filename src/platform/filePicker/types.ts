export interface PickedFile {
  name: string
  mimeType: string
  /** In bytes, when the device knows it. */
  size: number | null
  /** Local address; `fetch` can read it. */
  uri: string
  /** A phone hands the app a copy, which may be hundreds of megabytes; this gives the room back. */
  release(): Promise<void>
}

export interface PickFilesOptions {
  mimeTypes: string[]
  multiple?: boolean
}

/** An empty list when the person picked nothing. */
export type PickFiles = (options: PickFilesOptions) => Promise<PickedFile[]>
