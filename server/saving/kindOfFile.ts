/** What a person can add to the library, as an upload or by its address. */
export const LARGEST_FILE = 500_000_000

export type KindOfFile = 'epub' | 'pdf'

/** Whatever it is called. Nothing for a page, or while too little of it is there. */
export function kindOfFile(bytes: Buffer): KindOfFile | undefined {
  if (bytes.toString('latin1', 0, 4) === 'PK\x03\x04') {
    return 'epub'
  }
  return bytes.toString('latin1', 0, 1024).includes('%PDF-') ? 'pdf' : undefined
}
