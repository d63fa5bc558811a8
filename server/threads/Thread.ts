import { type ChildProcess, fork } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Answer } from './answerCalls'
import { EndedWorkError } from './EndedWorkError'

interface Call {
  input: unknown
  due: number
  resolve(output: unknown): void
  reject(error: unknown): void
}

interface Limits {
  /** Of computing: a busy machine, or one that slept, takes nothing away from honest work. */
  seconds: number
  megabytes: number
}

/** The longest books and pages need a tenth of the time, and the largest files half of the memory. */
export const generousLimits: Limits = { seconds: 120, megabytes: 2500 }

/**
 * Runs a function beside the server, for work that would hold up its other answers. `source` is the
 * path from the project's folder to a module that calls `answerCalls`. It is a process of its own: a
 * thread that runs out of memory can end the server. It starts with the first call, and again after its
 * end; while it is idle it does not keep the server alive.
 */
export class Thread<Work extends (input: never) => unknown> {
  private readonly waiting: Call[] = []
  private worker: ChildProcess | undefined
  private isBusy = false
  private program: Promise<string> | undefined

  constructor(
    private readonly source: string,
    private readonly limits: Partial<Limits> = {},
  ) {}

  /** One call runs at a time: of those that wait, the one that is due first. */
  call(input: Parameters<Work>[0], due = Date.now()): Promise<Awaited<ReturnType<Work>>> {
    return new Promise((resolve, reject) => {
      this.waiting.push({ input, due, resolve: resolve as Call['resolve'], reject })
      void this.work()
    })
  }

  private async work(): Promise<void> {
    if (this.isBusy) {
      return
    }
    this.isBusy = true
    while (this.waiting.length > 0) {
      const call = this.waiting.sort((a, b) => a.due - b.due).shift()!
      await this.run(call.input).then(call.resolve, call.reject)
      // Who was just answered may have something more pressing than those that wait.
      await new Promise(setImmediate)
    }
    this.worker?.unref()
    this.worker?.channel?.unref()
    this.isBusy = false
  }

  private async run(input: unknown): Promise<unknown> {
    this.worker ??= await this.start()
    const { worker } = this
    worker.ref()
    worker.channel?.ref()
    const answer = await new Promise<Answer>((resolve) => {
      const end = (result: Answer) => {
        worker.off('message', end).off('error', fail).off('exit', onExit)
        resolve(result)
      }
      const fail = (cause: unknown) => end({ error: new Error('A thread ended', { cause }) })
      const onExit = (code: number | null, signal: NodeJS.Signals | null) => {
        if (signal) {
          end({ error: new EndedWorkError() })
        } else {
          fail(code)
        }
      }
      // What can't be sent any more is followed by the end of the process.
      worker.send(input as object, () => {})
      worker.on('message', end).on('error', fail).on('exit', onExit)
    })
    if (answer.hasGrown) {
      this.worker = undefined
      worker.kill('SIGKILL')
    }
    if ('error' in answer) {
      throw answer.error
    }
    return answer.output
  }

  private async start(): Promise<ChildProcess> {
    const { seconds, megabytes } = { ...generousLimits, ...this.limits }
    // Made once: Ctrl-C also ends the bundler, and the work that is left must not fail for that.
    this.program ??= bundle(this.source).catch((error) => {
      this.program = undefined
      throw error
    })
    const worker = fork(await this.program, [String(seconds), String(megabytes)], {
      // Before it is ended for what it holds, it tidies up.
      execArgv: [`--max-old-space-size=${Math.round(megabytes * 0.8)}`],
      // It gets none of the server's settings, but reads dates as the server does.
      env: { TZ: process.env['TZ'] } as Partial<NodeJS.ProcessEnv> as NodeJS.ProcessEnv,
      serialization: 'advanced',
      // Out of reach of Ctrl-C, also while it starts.
      detached: true,
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    })
    const forget = () => {
      if (this.worker === worker) {
        this.worker = undefined
      }
    }
    return worker.on('error', forget).on('exit', forget)
  }
}

/** A thread needs a file of JavaScript, whether the server runs from a bundle or from its source. */
async function bundle(source: string): Promise<string> {
  const root = findProjectFolder(dirname(fileURLToPath(import.meta.url)))
  const { build } = await import('esbuild')
  const { outputFiles } = await build({
    absWorkingDir: root,
    entryPoints: [source, 'server/threads/watchWork.ts'],
    outdir: '.build/threads',
    entryNames: '[name]',
    outExtension: { '.js': '.mjs' },
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    write: false,
  })
  for (const { path, contents } of outputFiles) {
    // Another server may be loading the file just now.
    const draft = `${path}.${randomUUID()}`
    await mkdir(dirname(path), { recursive: true })
    await writeFile(draft, contents)
    await rename(draft, path)
  }
  return outputFiles[0]!.path
}

function findProjectFolder(folder: string): string {
  return existsSync(join(folder, 'package.json')) || folder === dirname(folder)
    ? folder
    : findProjectFolder(dirname(folder))
}
