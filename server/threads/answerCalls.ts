import { Worker } from 'node:worker_threads'

/** An idle process keeps the memory that it took, and the next call needs its own. */
const LARGE_BYTES = 500_000_000

export type Answer = ({ output: unknown } | { error: unknown }) & {
  /** The process has taken so much memory that the next call had better have a new one. */
  hasGrown?: boolean
}

/** The thread's end of a `Thread`. */
export function answerCalls<Input, Output>(work: (input: Input) => Output): void {
  const watch = new Worker(new URL('./watchWork.mjs', import.meta.url), {
    argv: process.argv.slice(2),
  })
  watch.unref()
  // They may reach all processes of a service. The server decides what becomes of the work, and this process
  // ends with it.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => {})
  }
  process.on('message', async (input: Input) => {
    let answer: Answer
    watch.postMessage('begin')
    try {
      answer = { output: await work(input) }
    } catch (error) {
      answer = { error }
    }
    watch.postMessage('end')
    answer.hasGrown = process.memoryUsage.rss() > LARGE_BYTES
    process.send!(answer)
  })
}
