import { executeLog } from '#/content-frame/diagnostics/executeLog'
import { portalGate } from '#/content-frame/gate'
import {
  CorvalenLogger,
  type LogExtra,
  type LoggerOptions,
  type LogMethodName,
} from '#/foundations/logger'

/** Its lines appear in the app's log too, where a phone's page can't be looked into. */
class CorvalenWebviewLogger extends CorvalenLogger {
  override _log(methodName: LogMethodName, message: unknown, extra?: LogExtra): void {
    if (!this._shouldLog(methodName, message, extra)) {
      return
    }
    const record = { prefix: this.prefix, methodName, message, extra }
    executeLog(record)
    portalGate.emit('log', record).catch(() => {
      // Without a bridge to the app there is nobody to tell.
    })
  }
}

export const makeWebviewLogger = (
  filenameOrName: string,
  options: LoggerOptions = {},
): CorvalenLogger => new CorvalenWebviewLogger(filenameOrName, options)
