/*
 * Posts the reset request and reports by toast: success only when the response is ok, failure when
 * the request or its handling throws.
 */
import { requestServer } from '#/settings/requestServer'
import { toastFailedRequest } from '#/store/toastFailedRequest'
import { createToast } from '#/store/toasts'

export async function sendPasswordResetEmail(): Promise<void> {
  try {
    const { ok } = await requestServer('/ombrel/api/reset_password/', { method: 'POST' })
    if (ok) {
      createToast({ category: 'success', content: 'Email sent' })
    }
  } catch (error) {
    toastFailedRequest('Failed to send password reset email', error)
  }
}
