import { remove } from 'lodash-es'

const running: { correlationId: string; end: Promise<unknown> }[] = []

/**
 * For an action of several writes. An undo waits for its end: with the first writes taken back and
 * the last ones made, both the old and the new could be gone.
 */
export async function asOneAction<T>(correlationId: string, write: () => Promise<T>): Promise<T> {
  const action = { correlationId, end: write() }
  running.push(action)
  try {
    return await action.end
  } finally {
    remove(running, (it) => it === action)
  }
}

/** Settles, one way or the other, when the action has ended; nothing when it is not writing. */
export const findRunningAction = (correlationId: string): Promise<unknown> | undefined =>
  running.find((it) => it.correlationId === correlationId)?.end
