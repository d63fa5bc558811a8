import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import type { UserInteraction } from '#/foundations/stateTypes'
import { shownPdfState } from '#/reading/pdf/shownPdf'
import { savePosition } from '#/reading/progress/savePosition'

/** Whoever goes over to the text reads on there, also on a page to which only a link or a search has led. */
export async function viewAsText(docId: string, userInteraction?: UserInteraction): Promise<void> {
  const { pdf } = shownPdfState.getState()
  const pageNumber = await pdf?.gate.methods.readOn()
  if (pdf && pageNumber) {
    await savePosition(docId, { scrollDepth: pageNumber / pdf.pageCount, pageNumber })
  }
  await togglePDFHtmlViewForDocument(docId, true, userInteraction)
}
