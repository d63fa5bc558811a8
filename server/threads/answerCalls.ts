import { parentPort } from 'node:worker_threads'

export type Answer = { output: unknown } | { error: unknown }

/** The thread's end of a `Thread`. */
export function answerCalls<Input>(work: (input: Input) => unknown): void {
  parentPort?.on('message', async (input: Input) => {
    let answer: Answer
    try {
      answer = { output: await work(input) }
    } catch (error) {
      answer = { error }
    }
    parentPort?.postMessage(answer)
  })
}
