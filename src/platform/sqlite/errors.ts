/** Nothing can be written: no room is left on the device, or of what the browser gives the app. */
export class DiskFullError extends Error {
  override name = 'DiskFullError'
}

/** The file is corrupt: only a new one helps. */
export class DiskImageMalformedError extends Error {
  override name = 'DiskImageMalformedError'
}

/** Somebody has closed the file, or deleted it for everybody. */
export class DatabaseClosedError extends Error {
  override name = 'DatabaseClosedError'
}

export const DISK_FULL = 'database or disk is full'
export const makeClosedError = (name: string) =>
  new DatabaseClosedError(`Database is closed: ${name}`)

const KINDS = [
  [RegExp(DISK_FULL), DiskFullError],
  [
    /disk image is malformed|malformed (database schema|JSON)|not a database|corrupt/i,
    DiskImageMalformedError,
  ],
  [/^Database is closed/, DatabaseClosedError],
] as const

/** Of a failure, phones and workers hand on only SQLite's words. */
export function toSqliteError(message: string): Error {
  const [, ErrorClass = Error] = KINDS.find(([words]) => words.test(message)) ?? []
  return new ErrorClass(message)
}
