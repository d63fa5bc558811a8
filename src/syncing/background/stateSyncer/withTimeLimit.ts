/**
 * For a request and the reading of its answer: one that never ends would hold up all syncing. `end` is
 * for an answer that has been read to its end: until then others listen to the signal.
 */
export async function withTimeLimit<T>(
  limitMs: number,
  request: (signal: AbortSignal, end: () => void) => Promise<T>,
): Promise<T> {
  const controller = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  // Not every HTTP client gives up an answer that has begun to arrive.
  const timeOut = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new Error('The request timed out'))
      controller.abort()
    }, limitMs)
  })
  try {
    return await Promise.race([request(controller.signal, () => controller.abort()), timeOut])
  } finally {
    clearTimeout(timer)
  }
}
