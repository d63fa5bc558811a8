/*
 * Stores the PDF view settings of a document and requests a new HTML conversion, with a helper
 * that counts quarter turns. The writes hand a partial object to updateSourceSpecificData, each
 * with its own event name.
 */
import { queueJob } from '#/documents/create/queueJob'
import { updateSourceSpecificData } from '#/documents/sourceSpecificData'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import type { ContentParsingStatus } from '#/foundations/documents/documentEnums'
import { JobType, type PDFRotation } from '#/foundations/documents/documentEnums'
import type { SidebarContentType } from '#/foundations/screenEnums'
import { background } from '#/syncing/gates/background'

/**
 * Lower bound of the stored zoom: 0.02 is saved as 0.1, while 3 is saved as it is.
 */
const MIN_ZOOM = 0.1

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

/** Asks the server to convert the PDF again. */
export async function reparsePDFToHTML(
  documentId: string,
  status: ContentParsingStatus,
  options: DocumentOperationOptions,
): Promise<void> {
  // Awaited first, so a failed status update leaves the job unqueued.
  await updateSourceSpecificData(
    documentId,
    'pdf',
    { pdf_to_html_parsing_status: status },
    options,
    'pdf-to-html-reparse',
  )
  // Neither this call nor the poll is awaited, so the returned promise does not wait for the
  // conversion.
  void queueJob({ jobType: JobType.ReparsePdfDocument, jobArguments: { documentId }, options })
  void background.pollLatestState(40)
}

/** In quarter turns. */
export const getHowManyTimesPdfShouldRotateClockWise = ({
  pdfRotation,
  newRotation,
}: {
  /**
   * Adding 360 keeps the remainder from being negative: from 270 to 0 gives 90 % 360, one turn.
   */
  pdfRotation: PDFRotation
  newRotation: PDFRotation
}): number => ((newRotation - pdfRotation + 360) % 360) / 90
