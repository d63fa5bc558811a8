import type { ListenForUncaughtErrors } from './types'

/** A fatal error ends the app, and with it a report that is still on its way. */
const TIME_TO_REPORT_MS = 1000

interface Engine {
  enablePromiseRejectionTracker?(options: {
    allRejections: boolean
    onUnhandled(id: number, reason: unknown): void
    onHandled(): void
  }): void
}

export const listenForUncaughtErrors: ListenForUncaughtErrors = (listener) => {
  const handleAsUsual = ErrorUtils.getGlobalHandler()
  ErrorUtils.setGlobalHandler((error, isFatal) => {
    listener(error)
    setTimeout(() => handleAsUsual(error, isFatal), isFatal ? TIME_TO_REPORT_MS : 0)
  })
  ;(HermesInternal as Engine | null)?.enablePromiseRejectionTracker?.({
    allRejections: true,
    onUnhandled: (_id, reason) => listener(reason),
    onHandled() {},
  })
}
