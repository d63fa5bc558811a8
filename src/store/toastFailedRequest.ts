import { captureException } from '#/platform/crashReporter'
import { createToast } from '#/store/toasts'

/** For messages: the status that a request was refused with. */
export const getFailureCode = (error: unknown): number | 'unknown' =>
  (error as { response?: Response } | undefined)?.response?.status ?? 'unknown'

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
