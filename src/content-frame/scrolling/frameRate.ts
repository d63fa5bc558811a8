/*
 * Counts animation frames from a start to a log call and logs their average per second. `start` is
 * also the sign that a count is running: the loop asks for another frame only while it is set.
 */
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { pageWindow } from '#/content-frame/pageWindow'

/** Switched on by the maker's staff, in release builds too. */
const logger = makeWebviewLogger('frameRate', {
  shouldLog: true,
  shouldPrintLogsInProduction: true,
})

let start: number | undefined
let frames = 0

export function startCountingFrames(): void {
  if (!pageWindow.isScrollingManagerFPSLoggingEnabled || start !== undefined) {
    // A call during a count leaves its time and frames alone.
    return
  }
  start = performance.now()
  frames = 0
  const count = () => {
    if (start !== undefined) {
      frames++
      requestAnimationFrame(count)
    }
  }
  requestAnimationFrame(count)
}

export function logFrameRate(): void {
  if (start !== undefined) {
    const seconds = (performance.now() - start) / 1000
    start = undefined
    logger.info(`${Math.round(frames / seconds)} frames a second`)
  }
}
