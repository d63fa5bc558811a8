import { delay } from '#/foundations/delay'
import { askBeforeClosing } from '#/platform/closing'

const running = new Set<Promise<unknown>>()

/**
 * For what a person saves by requests of its own, such as a link or a file: no queue holds it, so it
 * would be lost if they signed out or closed the app meanwhile.
 */
export async function runSave<T>(save: () => Promise<T>): Promise<T> {
  const saving = save()
  running.add(saving)
  askBeforeClosing(true)
  try {
    return await saving
  } finally {
    running.delete(saving)
    askBeforeClosing(running.size > 0)
  }
}

/** Gives the number of those that still run, or have failed meanwhile. */
export async function waitForSaves(maxWaitMs: number): Promise<number> {
  if (running.size === 0) {
    return 0
  }
  const results = await Promise.race([Promise.allSettled(running), delay(maxWaitMs)])
  const failed = results?.filter(({ status }) => status === 'rejected') ?? []
  return running.size + failed.length
}
