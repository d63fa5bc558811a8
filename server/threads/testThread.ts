import { existsSync, writeFileSync } from 'node:fs'
import { answerCalls } from './answerCalls'

/** The first call sends its own process the signal. Unless that is Ctrl-C, it then never ends by itself. */
export const answerSecondCall = async (order: { note: string; signal: NodeJS.Signals | 0 }) => {
  if (!existsSync(order.note)) {
    writeFileSync(order.note, '')
    process.kill(process.pid, order.signal)
    if (order.signal !== 'SIGINT') {
      await new Promise(() => {})
    }
  }
  return 'done'
}

answerCalls(answerSecondCall)
