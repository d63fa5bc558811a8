import { captureException } from '#/platform/crashReporter'
import { createToast } from '#/store/toasts'

/** For messages: the status that a request was refused with. */
export const getFailureCode = (error: unknown): number | 'unknown' =>
  (error as { response?: Response } | undefined)?.response?.status ?? 'unknown'

/** Not by a server that is busy or starts anew, which may take the same request later. */
export function isRefused(error: unknown): boolean {
  const code = getFailureCode(error)
  return code !== 'unknown' && code < 500 && code !== 408 && code !== 429
}

/** Failures that the server did not answer for are reported too. */
export function toastFailedRequest(
  what: string,
  error: unknown,
  extra?: Record<string, unknown>,
): void {
  const code = getFailureCode(error)
  createToast({ content: `Oops! ${what} (code: ${code})`, category: 'error' })
  if (code === 'unknown') {
    captureException(error, extra)
  }
}
