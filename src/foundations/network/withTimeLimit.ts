/** For the beginning of an answer that the server gives without long work. */
export const ANSWER_LIMIT_MS = 30_000

/**
 * For a request and the reading of its answer: whoever waits for one that never ends waits for good,
 * as phones' HTTP clients have no limits. `end` is for an answer that has been read to its end: until
 * then others listen to the signal. `allow` begins a new limit, for an answer that has begun.
 */
export async function withTimeLimit<T>(
  limitMs: number,
  request: (signal: AbortSignal, end: () => void, allow: (limitMs: number) => void) => Promise<T>,
): Promise<T> {
  const controller = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  let giveUp = () => {}
  // Not every HTTP client gives up an answer that has begun to arrive.
  const timeOut = new Promise<never>((_, reject) => {
    giveUp = () => {
      reject(new Error('The request timed out'))
      controller.abort()
    }
  })
  const allow = (ms: number) => {
    clearTimeout(timer)
    timer = setTimeout(giveUp, ms)
  }
  allow(limitMs)
  try {
    return await Promise.race([
      request(controller.signal, () => controller.abort(), allow),
      timeOut,
    ])
  } finally {
    clearTimeout(timer)
  }
}
