let lastChange: Promise<unknown> = Promise.resolve()

/** Resolves once the documents have followed all that changed before them, for what counts them by it. */
export const whenDocumentsFollowed = (): Promise<unknown> => lastChange

/** Settings and views change at once, and then the documents, which may be many. */
export function followLater<T>(change: Promise<T>): Promise<T> {
  lastChange = Promise.allSettled([lastChange, change])
  return change
}
