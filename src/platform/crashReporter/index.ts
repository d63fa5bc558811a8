/*
 * Builds reports from an error or a message, adds the user, contexts and breadcrumbs of that
 * moment, and posts them as JSON. Until `startCrashReporter` gives the options, reports wait in
 * `early`; the release is added on sending, so the waiting ones get it too. Without an endpoint
 * the text goes to the console.
 */
import type { Breadcrumb, CrashReporter, CrashReporterOptions } from './types'

const KEPT_BREADCRUMBS = 100
const KEPT_REPORTS = 20

interface Report {
  time: string
  release?: string
  user: string | null
  error?: { name: string; message: string; stack?: string }
  message?: string
  extra?: Record<string, unknown>
  contexts: Record<string, unknown>
  breadcrumbs: (Breadcrumb & { time: string })[]
}

let options: CrashReporterOptions | undefined
let user: string | null = null
let breadcrumbs: Report['breadcrumbs'] = []
const contexts = new Map<string, Record<string, unknown>>()
/** Reports from before the start; the first moments are when a crash hurts most. */
let early: Report[] = []

function describe(error: unknown): Report['error'] {
  if (error instanceof Error) {
    return { name: error.name, message: error.message, stack: error.stack }
  }
  return { name: 'Error', message: typeof error === 'string' ? error : toJson(error) }
}

/** Circles and functions in what a caller hands over must not lose the report. */
function toJson(value: unknown): string {
  // The objects that enclose the current part, outermost first.
  const above: unknown[] = []
  return (
    JSON.stringify(value, function (this: unknown, _key, part) {
      // An error's own fields are not enumerable, so it would otherwise come out as an empty
      // object.
      if (part instanceof Error) return describe(part)
      if (typeof part !== 'object' || part === null) {
        return typeof part === 'bigint' ? String(part) : part
      }
      // `this` is the holder of the part, so whatever lies above it on the stack is finished. In
      // `{ a: x, b: x }` the first x is popped before the second is looked at, and is not taken
      // for a circle.
      while (above.length > 0 && above.at(-1) !== this) above.pop()
      if (above.includes(part)) return '[circular]'
      above.push(part)
      return part
    }) ?? String(value)
  )
}

function send(report: Report) {
  if (!options) {
    // The newest 20 stay; the oldest gives way.
    early = [...early, report].slice(-KEPT_REPORTS)
    return
  }
  const { endpoint, release } = options
  if (!endpoint) {
    console.error(report.error?.stack ?? report.error?.message ?? report.message)
    return
  }
  fetch(endpoint, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: toJson({ ...report, release }),
  }).catch(() => {
    // A report that can't be sent has nowhere else to go, and must not become a report itself.
  })
}

function report(what: Pick<Report, 'error' | 'message' | 'extra'>) {
  send({
    time: new Date().toISOString(),
    user,
    ...what,
    contexts: Object.fromEntries(contexts),
    breadcrumbs,
  })
}

export const startCrashReporter: CrashReporter['startCrashReporter'] = (newOptions) => {
  // Must be set before the waiting reports are sent, or `send` would put them back into `early`.
  options = newOptions
  const waiting = early
  early = []
  waiting.forEach(send)
}

export const addBreadcrumb: CrashReporter['addBreadcrumb'] = (breadcrumb) => {
  // A new array each time, because reports hold the old one: a crumb added later must not turn up
  // in a report that still waits.
  breadcrumbs = [...breadcrumbs, { time: new Date().toISOString(), ...breadcrumb }].slice(
    -KEPT_BREADCRUMBS,
  )
}

export const captureException: CrashReporter['captureException'] = (error, extra) => {
  // Before the start there is no `isExpected` to ask, so the error is reported.
  if (!options?.isExpected?.(error)) {
    report({ error: describe(error), extra })
  }
}

export const captureMessage: CrashReporter['captureMessage'] = (message, extra) =>
  report({ message, extra })

export const setCrashContext: CrashReporter['setCrashContext'] = (name, facts) => {
  if (facts) contexts.set(name, facts)
  else contexts.delete(name)
}

export const setCrashUser: CrashReporter['setCrashUser'] = (id) => {
  user = id
}
