import { parentPort } from 'node:worker_threads'

export type Answer = { output: unknown } | { error: unknown }

/** The thread's end of a `Thread`. */
export function answerCalls<Input>(work: (input: Input) => unknown): void {
  const onCall = async (input: Input) => {
    let answer: Answer
    try {
      answer = { output: await work(input) }
    } catch (error) {
      answer = { error }
    }
    parentPort ? parentPort.postMessage(answer) : process.send?.(answer)
  }
  parentPort ? parentPort.on('message', onCall) : process.on('message', onCall)
}
