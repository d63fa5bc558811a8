/*
 * Logs failures of the PDF view and ties handlers to the gate's events while a component is
 * mounted.
 */
import { useEffect } from 'react'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import type { AppSidePdfGate, PdfEvents } from '#/pdf-frame/messages'

const logger = makeLogger('PDFView')

export const logPdfFailure = (error: unknown): void =>
  logger.error('The PDF view failed', { error })

export function usePdfEvent<Name extends keyof PdfEvents>(
  gate: AppSidePdfGate,
  name: Name,
  handler: (payload: PdfEvents[Name]) => void,
): void {
  const latest = useLiveValueRef(handler)
  useEffect(() => {
    // One listener stays subscribed while handlers change between renders; off needs the same
    // function that on was given.
    const listener = (payload: PdfEvents[Name]) => latest.current(payload)
    gate.on(name, listener)
    return () => gate.off(name, listener)
  }, [gate, name])
}
