/*
 * Prints to the console on behalf of one module, after deciding whether a message may appear. The
 * levelled and timing methods go through _log, which asks _shouldLog, puts the module's name in
 * front and picks the console function from a table. The method log goes its own way: it asks only
 * the logger's own filter or the minimum level, and prints its values bare. A logger's fields are
 * set once in the constructor, and its printing methods must be called on the logger itself, as
 * they check `this`.
 */
import { followsFromAccountEnd } from '#/foundations/accountWork'
import {
  isDeployPreview,
  isDevOrTest,
  isMobile,
  logLevelPreference,
} from '#/foundations/build/environmentFlags'

/** The names double as method names: callers pick the method by a level that an option holds. */
export const LogLevel = {
  Debug: 'debug',
  Info: 'info',
  Warn: 'warn',
  Error: 'error',
} as const
export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel]

export const LogMethodName = {
  Info: 'info',
  Debug: 'debug',
  Error: 'error',
  Time: 'time',
  TimeEnd: 'timeEnd',
  Warn: 'warn',
  Log: 'log',
} as const
export type LogMethodName = (typeof LogMethodName)[keyof typeof LogMethodName]

export const LogMethodToLogLevel: Record<LogMethodName, LogLevel> = {
  info: LogLevel.Info,
  debug: LogLevel.Debug,
  error: LogLevel.Error,
  time: LogLevel.Debug,
  timeEnd: LogLevel.Debug,
  warn: LogLevel.Warn,
  log: LogLevel.Debug,
}

/**
 * Each entry looks up the console function when it is called, so a console method replaced later
 * is still honoured.
 */
export const LogMethodNameToImpl: Record<LogMethodName, (...values: unknown[]) => void> = {
  info: (...values) => console.info(...values),
  debug: (...values) => console.debug(...values),
  error: (...values) => console.error(...values),
  time: (label) => console.time(String(label)),
  timeEnd: (label) => console.timeEnd(String(label)),
  warn: (...values) => console.warn(...values),
  log: (...values) => console.log(...values),
}

/** "none" ranks with "error": errors are always printed. */
export const LogLevelToRank: Record<string, number> = {
  debug: 0,
  info: 1,
  warn: 2,
  error: 3,
  none: 3,
}

export const defaultLogLevel = LogLevel.Warn

const DEFAULT_RANK = 2
const MAX_PRINTED_ARRAY_LENGTH = 1000

export function logLevelToRank(level: string | undefined): number {
  // A missing level becomes "warn", and an unknown name such as "verbose" gets DEFAULT_RANK, so
  // both give 2.
  return LogLevelToRank[level ?? defaultLogLevel] ?? DEFAULT_RANK
}

export type LogExtra = Record<string, unknown>

type ShouldLog = (
  methodName: LogMethodName,
  moduleName: string,
  message: unknown,
  extra?: LogExtra,
) => boolean

export interface LoggerOptions {
  /** The logger's own filter, in place of the app-wide minimum level. */
  shouldLog?: boolean | ShouldLog
  shouldPrintLogsInProduction?: boolean
}

export class CorvalenLogger {
  readonly filenameOrName: string
  readonly module: string
  readonly shouldLog: ShouldLog | undefined
  readonly shouldPrintLogsInProduction: boolean

  constructor(filenameOrName: string, options: LoggerOptions = {}) {
    const { shouldLog, shouldPrintLogsInProduction = false } = options
    this.filenameOrName = filenameOrName
    this.module = this._parseModuleFromFilename(filenameOrName)
    // A boolean becomes a constant filter, so false silences even errors. An absent option stays
    // undefined, which leaves the decision to the minimum level.
    this.shouldLog = typeof shouldLog === 'boolean' ? () => shouldLog : shouldLog
    this.shouldPrintLogsInProduction = shouldPrintLogsInProduction
  }

  get prefix(): string {
    return `[${this.module}]`
  }

  debug(message: unknown, extra?: LogExtra): void {
    assertIsLogger(this)
    this._log(LogMethodName.Debug, message, extra)
  }

  info(message: unknown, extra?: LogExtra): void {
    assertIsLogger(this)
    this._log(LogMethodName.Info, message, extra)
  }

  error(message: unknown, extra?: LogExtra): void {
    assertIsLogger(this)
    this._log(LogMethodName.Error, message, extra)
  }

  /** Prints the values as they are, also in a release, but only at the minimum level "debug". */
  log(...values: unknown[]): void {
    assertIsLogger(this)
    // The filter gets an empty text as its message, since the values are passed to the console
    // unjoined.
    const isAllowed = this.shouldLog
      ? this.shouldLog(LogMethodName.Log, this.module, '')
      : LogLevelToRank.debug! >= logLevelToRank(logLevelPreference)
    if (isAllowed) {
      LogMethodNameToImpl.log(...values)
    }
  }

  time(label: unknown): void {
    assertIsLogger(this)
    // The label passes through _log and gains the prefix there, as it does in timeEnd. Both must
    // take the same route, or the console would not find the timer again.
    this._log(LogMethodName.Time, label)
  }

  timeEnd(label: unknown): void {
    assertIsLogger(this)
    this._log(LogMethodName.TimeEnd, label)
  }

  warn(message: unknown, extra?: LogExtra): void {
    assertIsLogger(this)
    this._log(LogMethodName.Warn, message, extra)
  }

  _parseModuleFromFilename(name: string): string {
    // Only something like a path with a dot after a slash is shortened; a short name such as
    // "networkDetector" stays whole.
    if (!/.\/.{2,}\../s.test(name)) {
      return name
    }
    const parts = name.split('/')
    const file = parts.at(-1)!
    // File names that many folders share keep their folder: "src/user/index.ts" gives
    // "user/index", while "src/user/profile.ts" gives "profile".
    const label = /^(index|methods|models)\./.test(file) ? parts.slice(-2).join('/') : file
    // The dot may stand in a folder's name, as in "src/v1.2/file". Without the check, lastIndexOf
    // would give -1 and the slice would cut off the last letter.
    return label.includes('.') ? label.slice(0, label.lastIndexOf('.')) : label
  }

  _log(methodName: LogMethodName, message: unknown, extra?: LogExtra): void {
    if (!this._shouldLog(methodName, message, extra)) {
      return
    }
    const print = LogMethodNameToImpl[methodName]
    const line = `${this.prefix} ${message}`
    if (!extra) {
      print(line)
      return
    }
    const entries = isMobile ? formatExtra(extra) : undefined
    if (entries === undefined) {
      print(line, extra)
    } else {
      print(`${line}: ${entries}`)
    }
  }

  _shouldLog(methodName: LogMethodName, message: unknown, extra?: LogExtra): boolean {
    // This comes before the logger's own filter, so a filter that says true still prints nothing
    // in a release unless shouldPrintLogsInProduction is set.
    if (!this.shouldPrintLogsInProduction && !isDevOrTest && !isDeployPreview) {
      return false
    }
    // Errors that merely follow from the end of the account are dropped at any level, but only if
    // they are handed over as `error` or `err`.
    if ([extra?.['error'], extra?.['err']].some(followsFromAccountEnd)) {
      return false
    }
    if (this.shouldLog) {
      return this.shouldLog(methodName, this.module, message, extra)
    }
    // With the preference "warn" (2), info (1) is dropped and error (3) is printed.
    return logLevelToRank(LogMethodToLogLevel[methodName]) >= logLevelToRank(logLevelPreference)
  }
}

/** A method handed over as a bare callback has lost its logger, and with it name and filter. */
function assertIsLogger(value: unknown): void {
  if (!(value instanceof CorvalenLogger)) {
    throw new Error('this is not an instanceof CorvalenLogger')
  }
}

/** Nothing when a value has no JSON text; the console then shows the record itself. */
function formatExtra(extra: LogExtra): string | undefined {
  try {
    return Object.entries(extra)
      .map(([key, value]) => {
        // An Error has no enumerable fields of its own by default and would print as {}, so its
        // message stands in.
        const json = JSON.stringify(value instanceof Error ? value.message : value)
        // The limit counts characters of JSON, not elements: 500 numbers of three digits take 2001
        // characters and print as 500, their count.
        const isLongArray = Array.isArray(value) && json.length >= MAX_PRINTED_ARRAY_LENGTH
        return `${key}=${isLongArray ? value.length : json}`
      })
      .join(', ')
  } catch {
    return undefined
  }
}

/** Made once a module, when it loads, with the module's file path or a short name. */
export function makeLogger(filenameOrName: string, options: LoggerOptions = {}): CorvalenLogger {
  return new CorvalenLogger(filenameOrName, options)
}
