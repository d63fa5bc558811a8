/*
 * Passes uncaught errors and rejections on, and leaves the browser's own handling in place.
 */
import type { ListenForUncaughtErrors } from './types'

export const listenForUncaughtErrors: ListenForUncaughtErrors = (listener) => {
  addEventListener('error', ({ error, message }) => listener(error ?? message))
  addEventListener('unhandledrejection', ({ reason }) => listener(reason))
}
