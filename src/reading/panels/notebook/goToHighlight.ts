import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { Haptics } from '#/foundations/haptics'
import { setHighlightIdToScrollTo } from '#/reading/opening/openDocumentState'

interface GoToHighlightOptions {
  doc: Pick<Document, 'id' | 'category'> | null
  highlight: Pick<Highlight, 'id' | 'source_specific_data'>
  /** Closes the sidebars. */
  returnToReadingView: () => void
}

/** Shows a highlight in the open document. */
export async function goToHighlight({
  doc,
  highlight,
  returnToReadingView,
}: GoToHighlightOptions): Promise<void> {
  if (!doc) {
    return
  }
  returnToReadingView()
  if (doc.category === Category.PDF) {
    // It can be seen only in the view that it was made in.
    const isFromPages = Boolean(highlight.source_specific_data?.pdf_highlight)
    await togglePDFHtmlViewForDocument(doc.id, !isFromPages)
  }
  void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
  // The page scrolls when the value changes, also to the highlight that it went to last.
  await setHighlightIdToScrollTo(null)
  await setHighlightIdToScrollTo(highlight.id)
}
