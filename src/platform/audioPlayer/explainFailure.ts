import type { AudioEvents, AudioTrack } from './types'

const PATIENCE_MS = 3000

/** Players don't pass on why a stream was refused, so its address is asked for one byte. */
export async function explainFailure({ url, headers }: AudioTrack): Promise<AudioEvents['error']> {
  const request = new AbortController()
  const timer = setTimeout(() => request.abort(), PATIENCE_MS)
  try {
    const response = await fetch(url, {
      headers: { ...headers, range: 'bytes=0-0' },
      signal: request.signal,
    })
    return response.ok ? {} : { error: (await response.text()).trim().slice(0, 200) }
  } catch {
    return { isUnanswered: true }
  } finally {
    clearTimeout(timer)
  }
}
