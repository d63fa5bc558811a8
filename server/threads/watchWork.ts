import { parentPort } from 'node:worker_threads'

/**
 * Ends its process when a call goes past the limits that stand on the command line, or when the server
 * has gone. It runs beside the work, which may never again look at a clock.
 */
const [seconds, megabytes] = process.argv.slice(2).map(Number) as [number, number]
const server = process.ppid

const TICK_MS = 100
/** Of the time in which the work only waits, so much counts as computing: it may wait for ever. */
const SHARE_OF_WAITING = 0.1

let watch: NodeJS.Timeout | undefined

parentPort!.on('message', (message: 'begin' | 'end') => {
  clearInterval(watch)
  if (message === 'end') {
    return
  }
  const start = process.cpuUsage()
  let ticks = 0
  watch = setInterval(() => {
    ticks += 1
    const { user, system } = process.cpuUsage(start)
    const ms = Math.max((user + system) / 1000, ticks * TICK_MS * SHARE_OF_WAITING)
    const isOver = ms > seconds * 1000 || process.memoryUsage.rss() > megabytes * 1_000_000
    if (isOver || process.ppid !== server) {
      process.kill(process.pid, 'SIGKILL')
    }
  }, TICK_MS)
})
