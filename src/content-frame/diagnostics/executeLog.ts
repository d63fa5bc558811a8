import type { WebviewLogRecord } from '#/content-frame/messages'
import { LogMethodNameToImpl } from '#/foundations/logger'

/** Writes a line of the page, in the page and again in the app. */
export function executeLog({ prefix, methodName, message, extra }: WebviewLogRecord): void {
  const line = `${prefix} ${message}`
  const print = LogMethodNameToImpl[methodName]
  if (extra) {
    print(line, extra)
  } else {
    print(line)
  }
}
