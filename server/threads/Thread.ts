import { fork } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import type { Answer } from './answerCalls'

interface Call {
  input: unknown
  due: number
  resolve(output: unknown): void
  reject(error: unknown): void
}

interface Runner extends NodeJS.EventEmitter {
  postMessage(input: unknown): void
  ref(): void
  unref(): void
}

/**
 * Runs a function beside the server, for work that would hold up its other answers. `source` is the
 * path from the project's folder to a module that calls `answerCalls`. The thread starts with the
 * first call, and again after a crash; while it is idle it does not keep the process alive.
 */
export class Thread<Work extends (input: never) => unknown> {
  private readonly waiting: Call[] = []
  private worker: Runner | undefined
  private isBusy = false

  /** With a limit it is a process of its own: a thread that runs out of memory can end the server. */
  constructor(
    private readonly source: string,
    private readonly limit?: { megabytes: number },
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
    this.isBusy = false
  }

  private async run(input: unknown): Promise<unknown> {
    this.worker ??= await this.start()
    const { worker } = this
    worker.ref()
    const answer = await new Promise<Answer>((resolve) => {
      const end = (result: Answer) => {
        worker.off('message', end).off('error', fail).off('exit', fail)
        resolve(result)
      }
      const fail = (error: unknown) => end({ error: new Error('A thread ended', { cause: error }) })
      worker.on('message', end).on('error', fail).on('exit', fail).postMessage(input)
    })
    if ('error' in answer) {
      throw answer.error
    }
    return answer.output
  }

  private async start(): Promise<Runner> {
    const file = await bundle(this.source)
    const worker: Runner = this.limit
      ? startProcess(file, this.limit.megabytes)
      : new Worker(file, { execArgv: [] })
    const forget = () => {
      if (this.worker === worker) {
        this.worker = undefined
      }
    }
    return worker.on('error', forget).on('exit', forget)
  }
}

/** It gets none of the server's settings, and ends with the server. */
function startProcess(file: string, megabytes: number): Runner {
  const child = fork(file, [], {
    execArgv: [`--max-old-space-size=${megabytes}`],
    env: {} as NodeJS.ProcessEnv,
    serialization: 'advanced',
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  })
  const [ref, unref] = [child.ref.bind(child), child.unref.bind(child)]
  return Object.assign(child, {
    postMessage: (input: unknown) => child.send(input as object),
    ref() {
      ref()
      child.channel?.ref()
    },
    unref() {
      unref()
      child.channel?.unref()
    },
  })
}

/** A thread needs a file of JavaScript, whether the server runs from a bundle or from its source. */
async function bundle(source: string): Promise<string> {
  const root = findProjectFolder(dirname(fileURLToPath(import.meta.url)))
  const { build } = await import('esbuild')
  const { outputFiles } = await build({
    absWorkingDir: root,
    entryPoints: [source],
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    write: false,
  })
  const file = join(root, '.build', 'threads', `${basename(source, '.ts')}.mjs`)
  // Another server may be loading the file just now.
  const draft = `${file}.${randomUUID()}`
  await mkdir(dirname(file), { recursive: true })
  await writeFile(draft, outputFiles[0]!.contents)
  await rename(draft, file)
  return file
}

function findProjectFolder(folder: string): string {
  return existsSync(join(folder, 'package.json')) || folder === dirname(folder)
    ? folder
    : findProjectFolder(dirname(folder))
}
