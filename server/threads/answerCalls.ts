import { parentPort } from 'node:worker_threads'

export type Answer = { output: unknown } | { error: unknown }

/**
 * The thread's end of a `Thread`.
 *
 * @param listBytes Those of an output that are handed over, not copied.
 */
export function answerCalls<Input, Output>(
  work: (input: Input) => Output,
  listBytes?: (output: Awaited<Output>) => Uint8Array[],
): void {
  const onCall = async (input: Input) => {
    let answer: Answer
    let bytes: Uint8Array[] = []
    try {
      const output = await work(input)
      bytes = listBytes?.(output) ?? []
      answer = { output }
    } catch (error) {
      answer = { error }
    }
    const whole = bytes.filter(({ length, buffer }) => length > 0 && length === buffer.byteLength)
    const buffers = new Set(whole.map(({ buffer }) => buffer as ArrayBuffer))
    parentPort ? parentPort.postMessage(answer, [...buffers]) : process.send?.(answer)
  }
  parentPort ? parentPort.on('message', onCall) : process.on('message', onCall)
}
