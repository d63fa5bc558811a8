import { createContext, runInContext } from 'node:vm'

// biome-ignore lint/suspicious/noExplicitAny: what the app and its libraries put there has no type here
export type Globals = Record<string, any>

/** What Node's engine may have and the phone's doesn't. */
const MISSING = [
  ...['DisplayNames', 'ListFormat', 'Locale', 'PluralRules', 'RelativeTimeFormat', 'Segmenter'].map(
    (name) => `Intl.${name}`,
  ),
  'Array.fromAsync',
  'Array.prototype.toSorted',
  'Atomics',
  'FinalizationRegistry',
  'Iterator',
  'Map.groupBy',
  'Object.groupBy',
  'Promise.withResolvers',
  'SharedArrayBuffer',
  'WebAssembly',
]

/** A JavaScript engine of its own that knows only the language and the given globals. */
export function startEngine(globals: Globals): Globals {
  const removeMissing = MISSING.map((name) => `delete ${name}`).join('\n')
  runInContext(`${removeMissing}\nglobalThis.global = globalThis`, createContext(globals))
  return runInContext('globalThis', globals)
}

/** One run of the app, until it is reloaded or the test ends: then all that it waited for is void. */
export class Run {
  private isOver = false

  constructor(readonly onError: (error: unknown) => void) {}

  /** Native code calling into the app. */
  call(work: () => unknown): void {
    try {
      if (!this.isOver) work()
    } catch (error) {
      this.onError(error)
    }
  }

  /** What native code has promised to the app. Of an ended one, the rest of its code would go on. */
  answer = <T>(promise: Promise<T>): Promise<T> =>
    new Promise((resolve, reject) => {
      promise.then(
        (value) => this.call(() => resolve(value)),
        (error) => this.call(() => reject(error)),
      )
    })

  later = (work: (...values: unknown[]) => unknown, ms?: number, ...values: unknown[]): number =>
    Number(setTimeout(() => this.call(() => work(...values)), ms))

  /** Android stops the app's own timers while the app is away. */
  private isAway = false
  private readonly overdue = new Map<number, () => void>()

  startTimer = (work: (...values: unknown[]) => unknown, ms?: number, ...values: unknown[]) => {
    const id: number = this.later(() => {
      if (this.isAway) this.overdue.set(id, () => work(...values))
      else work(...values)
    }, ms)
    return id
  }

  clearTimer = (id: number): void => {
    clearTimeout(id)
    this.overdue.delete(id)
  }

  startInterval = (work: () => unknown, ms?: number): number =>
    this.repeat(() => this.isAway || work(), ms)

  repeat = (work: () => unknown, ms?: number): number => {
    const timer = setInterval(() => (this.isOver ? clearInterval(timer) : this.call(work)), ms)
    return Number(timer)
  }

  leave(): void {
    this.isAway = true
  }

  comeBack(): void {
    this.isAway = false
    for (const [id, work] of this.overdue) {
      this.overdue.delete(id)
      this.call(work)
    }
  }

  soon = (work: (...values: unknown[]) => unknown, ...values: unknown[]) =>
    setImmediate(() => this.call(() => work(...values)))

  nextFrame = (draw: (time: number) => void): number =>
    this.startTimer(() => draw(performance.now()), 16)

  end(): void {
    this.isOver = true
  }
}
