/*
 * Works on a PDF's parsing status while it is neither Success nor Failed: with text at hand it
 * stores Success, without it polls for the latest state. A settled status in the props makes the
 * effect return early.
 */
import { useEffect } from 'react'
import { setPDFToHTMLParsingStatus } from '#/documents/reading/pdfView'
import { Category, ContentParsingStatus } from '#/foundations/documents/documentEnums'
import type { SourceSpecificData } from '#/foundations/documents/documentTypes'
import { logPdfFailure } from '#/reading/pdf/pdfEvents'
import { background } from '#/syncing/gates/background'

/** Notes that the server's text of a PDF has come, or keeps asking for it. */
export function useSetPDFParsingStatus({
  docId,
  category,
  sourceSpecificData,
  pdfContent,
  pollInterval = 40,
}: {
  docId?: string
  category?: Category
  sourceSpecificData?: SourceSpecificData
  pdfContent: string
  /** How many times the server is asked. */
  pollInterval?: number
}): void {
  const status = sourceSpecificData?.pdf?.pdf_to_html_parsing_status
  // Without source data nothing is awaited yet, but data that merely lacks a status does count as
  // awaited.
  const isAwaited =
    category === Category.PDF &&
    sourceSpecificData !== undefined &&
    status !== ContentParsingStatus.Success &&
    status !== ContentParsingStatus.Failed
  // Reduced to a boolean, so that a change from one text to another doesn't run the effect again.
  const hasText = pdfContent !== ''
  useEffect(() => {
    if (!docId || !isAwaited) {
      return
    }
    const work = hasText
      ? setPDFToHTMLParsingStatus(docId, ContentParsingStatus.Success, {
          userInteraction: 'unknown',
        })
      : background.pollLatestState(pollInterval)
    work.catch(logPdfFailure)
  }, [docId, isAwaited, hasText, pollInterval])
}
