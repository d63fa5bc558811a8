import { queueJob } from '#/documents/create/queueJob'
import { updateSourceSpecificData } from '#/documents/sourceSpecificData'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import {
  type ContentParsingStatus,
  JobType,
  PDFRotation,
} from '#/foundations/documents/documentEnums'
import type { SidebarContentType } from '#/foundations/screenEnums'
import type { UserInteraction } from '#/foundations/stateTypes'
import { background } from '#/syncing/gates/background'

/** How one PDF is shown. The choices are synced with the document. */

const MIN_ZOOM = 0.1

export const setPDFRotation = (
  docId: string,
  rotation: PDFRotation,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(docId, 'pdf', { rotation }, options, 'pdf-rotation-updated')

export const setPDFSidebarContentType = (
  docId: string,
  sidebarContentType: SidebarContentType,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'pdf',
    { sidebarContentType },
    options,
    'pdf-sidebar-content-type-updated',
  )

export const setPDFZoomLevel = (
  docId: string,
  zoom: number,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'pdf',
    { zoom: Math.max(zoom, MIN_ZOOM) },
    options,
    'pdf-zoom-updated',
  )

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

/** Asks the server to convert the PDF again. */
export async function reparsePDFToHTML(
  documentId: string,
  status: ContentParsingStatus,
  options: DocumentOperationOptions,
): Promise<void> {
  await updateSourceSpecificData(
    documentId,
    'pdf',
    { pdf_to_html_parsing_status: status },
    options,
    'pdf-to-html-reparse',
  )
  void queueJob({ jobType: JobType.ReparsePdfDocument, jobArguments: { documentId }, options })
  void background.pollLatestState(40)
}

/** Clockwise. */
const ROTATIONS = [PDFRotation.R_0, PDFRotation.R_90, PDFRotation.R_180, PDFRotation.R_270]

/** One quarter turn on. */
export function getNewPdfRotation(
  currentRotation: PDFRotation | undefined,
  shouldTurnLeft = false,
): PDFRotation {
  const currentIndex = Math.max(ROTATIONS.indexOf(currentRotation ?? PDFRotation.R_0), 0)
  return ROTATIONS[(currentIndex + (shouldTurnLeft ? 3 : 1)) % 4]!
}

export const getHowManyTimesPdfShouldRotateClockWise = ({
  pdfRotation,
  newRotation,
}: {
  pdfRotation: PDFRotation
  newRotation: PDFRotation
}): number => (ROTATIONS.indexOf(newRotation) - ROTATIONS.indexOf(pdfRotation) + 4) % 4
