/*
 * Sends errors to the crash reporter, along with the user, document and app version they belong
 * to. Once init has started the reporter, uncaught errors and unhandled rejections of the window
 * go through trackError, the same way as errors that are reported by a direct call. The everyday
 * ones are dropped there.
 */
import { buildSettings } from '#/foundations/build/buildSettings'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { makeLogger } from '#/foundations/logger'
import * as reporter from '#/platform/crashReporter'

const logger = makeLogger('crashReports')

/** Begins the message of an error that happens every day and is nobody's fault. */
export const IGNORE_CRASH_REPORT_PREFIX = '[not-a-crash]'

export class ScrollingManagerError extends Error {
  override name = 'ScrollingManagerError'
}

/**
 * The prefix counts anywhere in the message, so an error that quotes an ignored one is ignored
 * too. A plain string that holds it is still reported.
 */
const isIgnored = (error: unknown) =>
  error instanceof Error && error.message.includes(IGNORE_CRASH_REPORT_PREFIX)

export function init(): void {
  try {
    reporter.startCrashReporter({
      endpoint: isDevOrTest ? null : (buildSettings.pageCrashReportEndpoint ?? null),
      release: buildSettings.appVersion,
    })
    // Reached only when the reporter has started; if that throws, neither listener is added. An
    // error event may carry no error object, and then its message is reported.
    addEventListener('error', ({ error, message }) => trackError(error ?? message))
    addEventListener('unhandledrejection', ({ reason }) => trackError(reason))
  } catch (e) {
    // The page works as well without reports.
    logger.error('Starting the crash reports failed', { e: String(e) })
  }
}

export function setContext({
  email,
  title,
  docId,
  appVersion,
}: {
  email: string
  title?: string
  docId: string
  appVersion: string
}): void {
  reporter.setCrashUser(email)
  reporter.setCrashContext('document', { docTitle: title, docId })
  reporter.setCrashContext('mobileReleaseInfo', { appVersion })
}

export function trackError(error: unknown, extra?: Record<string, unknown>): void {
  if (!isIgnored(error)) {
    reporter.captureException(error, extra)
  }
}

export const trackMessage: typeof reporter.captureMessage = reporter.captureMessage
