import { AsyncResource } from 'node:async_hooks'

interface Timer {
  at: number
  /** Of timers that are due at the same time the older one goes first. */
  order: number
  run(): void
  interval?: number
}

const { setImmediate } = globalThis
const RealDate = Date

/**
 * A clock and timers that wait for nothing: a minute lasts as long as the work in it. What happens in
 * it, and in which order, is the same each time. Work outside of the program, such as a request,
 * counts as taking no time of its own.
 */
export class VirtualTime {
  now = RealDate.UTC(2024, 0, 1)
  /** The clock is set back by so much; timers take no notice. */
  clockLagMs = 0
  private readonly timers = new Map<number, Timer>()
  private lastId = 0
  private readonly outsideWork = new Set<Promise<unknown>>()

  /** From now on all of the program lives in this time. */
  install(): void {
    const time = this
    const clear = (id: unknown) => void this.timers.delete(id as number)
    performance.now = () => time.now
    Object.assign(globalThis, {
      setTimeout: this.setTimeout,
      clearTimeout: clear,
      setInterval: (run: (...args: unknown[]) => void, interval = 1, ...args: unknown[]) =>
        this.add(() => run(...args), interval, interval),
      clearInterval: clear,
      Date: class extends RealDate {
        constructor(...args: []) {
          super(...((args.length > 0 ? args : [time.now - time.clockLagMs]) as []))
        }
        static override now() {
          return Math.floor(time.now - time.clockLagMs)
        }
      },
    })
  }

  readonly setTimeout = (run: (...args: unknown[]) => void, ms = 0, ...args: unknown[]): number =>
    this.add(() => run(...args), ms)

  wait(ms: number): Promise<void> {
    return new Promise((resolve) => void this.add(resolve, ms))
  }

  /** Time stands still until the work outside is done. */
  async during<T>(work: Promise<T>): Promise<T> {
    const settled = work.then(
      () => {},
      () => {},
    )
    this.outsideWork.add(settled)
    try {
      return await work
    } finally {
      this.outsideWork.delete(settled)
    }
  }

  async runUntil(end: number): Promise<void> {
    for (;;) {
      await this.settle()
      const next = this.findNext()
      if (!next || next[1].at > end) {
        this.now = Math.max(this.now, end)
        return
      }
      const [id, timer] = next
      this.now = Math.max(this.now, timer.at)
      if (timer.interval === undefined) {
        this.timers.delete(id)
      } else {
        // A device that has slept for days doesn't make up for what it missed.
        timer.at = this.now + timer.interval
      }
      timer.run()
    }
  }

  private add(run: () => void, ms: number, interval?: number): number {
    const id = ++this.lastId
    const at = this.now + Math.max(0, Number(ms) || 0)
    this.timers.set(id, {
      at,
      order: id,
      run: AsyncResource.bind(run),
      interval: interval && Math.max(1, interval),
    })
    return id
  }

  /** All that can go on without time passing has gone on. */
  private async settle(): Promise<void> {
    for (;;) {
      await new Promise((resolve) => setImmediate(resolve))
      if (this.outsideWork.size === 0) {
        return
      }
      await Promise.all(this.outsideWork)
    }
  }

  private findNext(): [number, Timer] | undefined {
    let next: [number, Timer] | undefined
    for (const entry of this.timers) {
      const difference = next ? entry[1].at - next[1].at : -1
      if (difference < 0 || (difference === 0 && entry[1].order < next![1].order)) {
        next = entry
      }
    }
    return next
  }
}

export const virtualTime = new VirtualTime()
