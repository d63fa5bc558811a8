/** Says why a book or PDF is refused; `message` may be shown. */
export class UnreadableFileError extends Error {}

export type ReadOrRefused<T> = { read: T } | { refusal: string }

/** An error loses its class on the way out of a thread, so a refusal travels as an answer. */
export async function catchRefusal<T>(read: () => T | Promise<T>): Promise<ReadOrRefused<T>> {
  try {
    return { read: await read() }
  } catch (error) {
    if (error instanceof UnreadableFileError) {
      return { refusal: error.message }
    }
    throw error
  }
}

export function throwRefusal<T>(answer: ReadOrRefused<T>): T {
  if ('refusal' in answer) {
    throw new UnreadableFileError(answer.refusal)
  }
  return answer.read
}
