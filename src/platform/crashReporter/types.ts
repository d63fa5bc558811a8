export interface Breadcrumb {
  type?: string
  category?: string
  message?: string
  data?: unknown
}

export interface CrashReporterOptions {
  /** Where reports go; without one they stay on the device's console. */
  endpoint: string | null
  release: string
  /** Errors that are no fault, and no report. */
  isExpected?: (error: unknown) => boolean
}

export interface CrashReporter {
  /** Called once at start-up. What was reported before is sent then. */
  startCrashReporter(options: CrashReporterOptions): void
  addBreadcrumb(breadcrumb: Breadcrumb): void
  captureException(error: unknown, extra?: Record<string, unknown>): void
  captureMessage(message: string, extra?: Record<string, unknown>): void
  /** Named facts that go with every report from now on; null takes them away. */
  setCrashContext(name: string, facts: Record<string, unknown> | null): void
  setCrashUser(id: string | null): void
}
