/*
 * Connects a web view and the app through a gate. The web view gets the html, asks for bytes of
 * the file and the engine through the gate's local methods, and says when it has started; only
 * then is the file opened. `pdf` stays null until opening has succeeded, and failures reach the
 * caller as a PdfProblem.
 */
import { useRef, useState } from 'react'
import type { Served } from '#/content-frame/messages'
import { useLiveValueRef } from '#/foundations/hooks'
import { PortalGate } from '#/foundations/portalGate'
import {
  type AppSidePdfGate,
  type MethodsForPdf,
  PDF_PORTAL,
  type PdfOpening,
} from '#/pdf-frame/messages'
import { readFileRange, readPackagedRange } from '#/platform/files'
import type { WebViewHandle } from '#/platform/webView/types'
import { logPdfFailure, usePdfEvent } from '#/reading/pdf/pdfEvents'
import type { ShownPdf } from '#/reading/pdf/shownPdf'
import { ENGINE_FILE, type PdfFile } from '#/reading/pdf/usePdfFile'

export type PdfProblem = 'not-downloaded' | 'not-served' | 'empty' | 'damaged' | 'stopped'

/** Joins the app to the page of one file, and has it opened there once the page has started. */
export function usePdfPage(
  file: PdfFile,
  opening: Omit<PdfOpening, 'fileSize'>,
  onProblem: (problem: PdfProblem) => void,
) {
  const webView = useRef<WebViewHandle>(null)
  // The gate's methods outlive the render that made them, so they find the current handler through
  // a ref.
  const latestOnProblem = useLiveValueRef(onProblem)
  const [pdf, setPdf] = useState<ShownPdf | null>(null)
  // The initializer runs once per mount, so the gate, the html and the path that is read stay
  // those of the first render.
  const [{ gate, ...webViewProps }] = useState(() => {
    const stop = (error: unknown) => {
      latestOnProblem.current('stopped')
      // Thrown on after the report, so that the failed read still rejects for whoever asked for
      // it.
      throw error
    }
    const localMethods: Served<MethodsForPdf> = {
      readFile: (begin, end) => readFileRange(file.path, begin, end).catch(stop),
      readEngine: (begin, end) => readPackagedRange(ENGINE_FILE, begin, end).catch(stop),
    }
    const portalGate = new PortalGate({
      getGateName: () => 'Foreground',
      portalName: PDF_PORTAL,
      localMethods,
      sendMessage: (message) => webView.current?.sendToGate(message),
    })
    return {
      gate: portalGate as unknown as AppSidePdfGate,
      source: { html: file.html },
      onMessage: (text: string) =>
        void portalGate.handleIncomingMessage(JSON.parse(text)).catch(logPdfFailure),
    }
  })

  usePdfEvent(gate, 'started', async () => {
    try {
      const { pageCount } = await gate.methods.open({ ...opening, fileSize: file.size })
      setPdf({ gate, pageCount })
    } catch (error) {
      logPdfFailure(error)
      // InvalidPDFException and UnknownErrorException give 'damaged'; an error by another name
      // gives 'stopped'.
      onProblem(OF_THE_FILE.test((error as Error).name) ? 'damaged' : 'stopped')
    }
  })

  return { gate, pdf, webViewProps: { ...webViewProps, ref: webView } }
}

/** The engine's names for what it can't make sense of. */
const OF_THE_FILE = /^(InvalidPDF|UnknownError)Exception$/
