/*
 * Runs a client as a child process, sends it orders over the IPC channel and hears its reports as
 * lines of JSON on a separate pipe. A question notes which kind of report it waits for, and either
 * that report or the end of the process settles it. There is room for one such wait, so a caller
 * has to have its answer before it asks again.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import type { Order, Report } from './protocol'

const LAST_WORDS = 4000

/** A client as a process of its own, which can die at any moment. */
export class ClientProcess {
  readonly process: ChildProcess
  private readonly ended: Promise<unknown>
  private waiting:
    | { tell: Report['tell']; resolve: (report: Report | undefined) => void }
    | undefined
  readonly ready: Promise<unknown>
  /** The end of what it wrote into its log. */
  lastWords = ''
  isDead = false
  onReport: (report: Report) => void = () => {}

  constructor(program: string, address: string, seed: number) {
    // The place in the list is the descriptor's number in the child: 2 is its log, 3 carries the
    // reports and 4 the orders.
    this.process = spawn(
      process.execPath,
      [...(globalThis.process.env.CLIENT_FLAGS?.split(' ') ?? []), program, String(seed)],
      {
        stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'ipc'],
        env: { ...process.env, EXPO_PUBLIC_SERVER_BASE_URL: address },
      },
    )
    this.process.stderr!.on('data', (text) => {
      this.lastWords = (this.lastWords + text).slice(-LAST_WORDS)
    })
    const lines = createInterface({ input: this.process.stdio[3] as Readable })
    lines.on('line', (line) => this.receive(JSON.parse(line)))
    // All that it said is heard before its death counts.
    this.ended = Promise.all([once(lines, 'close'), once(this.process, 'exit')]).then(() => {
      this.isDead = true
      // The last wait is not cleared once answered, but settling a promise a second time has no
      // effect.
      this.waiting?.resolve(undefined)
    })
    this.ready = this.hear('ready')
  }

  get exit() {
    return { code: this.process.exitCode, signal: this.process.signalCode }
  }

  /** Nothing when the client has died meanwhile. */
  async ask<Tell extends Report['tell']>(
    order: Order,
    tell: Tell,
  ): Promise<Extract<Report, { tell: Tell }> | undefined> {
    // The wait is set up before the order goes out, so that the answer cannot come unheard.
    const answer = this.hear(tell)
    this.process.send(order)
    return answer as Promise<Extract<Report, { tell: Tell }> | undefined>
  }

  send(order: Order): void {
    this.process.send(order)
  }

  async kill(): Promise<void> {
    this.process.kill('SIGKILL')
    // Returns only when the report pipe has closed too, so no report of this client arrives
    // afterwards.
    await this.ended
  }

  private hear(tell: Report['tell']): Promise<Report | undefined> {
    return new Promise((resolve) => {
      this.waiting = { tell, resolve }
    })
  }

  private receive(report: Report): void {
    this.onReport(report)
    if (report.tell === this.waiting?.tell) {
      this.waiting.resolve(report)
    }
  }
}
