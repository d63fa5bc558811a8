/*
 * Stores how a PDF is shown and works out its next rotation. The setters each write one field
 * under the pdf key through updateSourceSpecificData, with an event name of their own, while
 * getNewPdfRotation only computes a value and stores nothing.
 */
import { updateSourceSpecificData } from '#/documents/sourceSpecificData'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import { type ContentParsingStatus, PDFRotation } from '#/foundations/documents/documentEnums'
import type { UserInteraction } from '#/foundations/stateTypes'

export const setPDFRotation = (
  docId: string,
  rotation: PDFRotation,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(docId, 'pdf', { rotation }, options, 'pdf-rotation-updated')

export const togglePDFHtmlViewForDocument = (
  docId: string,
  viewAsHtml: boolean,
  userInteraction: UserInteraction = 'unknown',
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'pdf',
    { viewAsHtml },
    { userInteraction },
    'pdf-html-view-for-document-toggled',
  )

export const setPDFToHTMLParsingStatus = (
  docId: string,
  status: ContentParsingStatus,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'pdf',
    { pdf_to_html_parsing_status: status },
    options,
    'pdf-to-html-status-set',
  )

/** Clockwise. */
const ROTATIONS = [PDFRotation.R_0, PDFRotation.R_90, PDFRotation.R_180, PDFRotation.R_270]

/** One quarter turn on. */
export function getNewPdfRotation(
  currentRotation: PDFRotation | undefined,
  shouldTurnLeft = false,
): PDFRotation {
  // indexOf gives -1 for a value that is not in the list; raised to 0, such a rotation turns as if
  // from R_0.
  const currentIndex = Math.max(ROTATIONS.indexOf(currentRotation ?? PDFRotation.R_0), 0)
  // Three steps on are one step back without a negative index: to the left from R_0, (0 + 3) % 4
  // is 3, which is R_270. This relies on the order of ROTATIONS.
  return ROTATIONS[(currentIndex + (shouldTurnLeft ? 3 : 1)) % 4]!
}
