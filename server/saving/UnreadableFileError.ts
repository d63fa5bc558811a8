import { EndedWorkError } from '../threads/EndedWorkError'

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

/** @throws UnreadableFileError */
export async function readOrThrow<T>(reading: Promise<ReadOrRefused<T>>): Promise<T> {
  const answer = await reading.catch((error) => {
    if (error instanceof EndedWorkError) {
      return { refusal: 'The file takes too much time or memory to read.' }
    }
    throw error
  })
  if ('refusal' in answer) {
    throw new UnreadableFileError(answer.refusal)
  }
  return answer.read
}
