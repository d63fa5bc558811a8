import { getFailureCode, requestServer } from '#/settings/requestServer'
import { createToast } from '#/store/toasts'

export async function sendPasswordResetEmail(): Promise<void> {
  try {
    const { ok } = await requestServer('/ombrel/api/reset_password/', { method: 'POST' })
    if (ok) {
      createToast({ category: 'success', content: 'Email sent' })
    }
  } catch (error) {
    const content = `Oops! Failed to send password reset email (code: ${getFailureCode(error)})`
    createToast({ category: 'error', content })
  }
}
