/*
 * Mounts the sheets and overlays that belong to the reading screen side by side. Most take no
 * props and so have to find out for themselves when to open and what to show. The document is
 * passed on only where its id or the kind of its address is needed.
 */
import type { Document } from '#/foundations/documents/documentTypes'
import { TTSSpeechRatesSheet } from '#/listening/controls/TTSSpeechRatesSheet'
import { TTSVoicesSheet } from '#/listening/controls/TTSVoicesSheet'
import { DocumentActionsSheet } from '#/reading/panels/actions/DocumentActionsSheet'
import { TriageSheet } from '#/reading/panels/actions/TriageSheet'
import { YouTubeCaptionsLanguageListSheet } from '#/reading/panels/actions/YouTubeCaptionsLanguageListSheet'
import { SearchInDocSheet } from '#/reading/panels/find/SearchInDocSheet'
import { ImageActionsSheet } from '#/reading/panels/images/ImageActionsSheet'
import { ImageModal } from '#/reading/panels/images/ImageModal'
import { LinkActionsSheet } from '#/reading/panels/links/LinkActionsSheet'
import { ExportAllHighlightsActionsSheet } from '#/reading/panels/notebook/ExportAllHighlightsActionsSheet'
import { NotebookHighlightActionsSheet } from '#/reading/panels/notebook/NotebookHighlightActionsSheet'
import { HighlightSheet } from '#/reading/panels/notes/HighlightSheet'
import { PdfThumbnails } from '#/reading/pdf/PdfThumbnails'
import { getYoutubeIdFromUrl } from '#/reading/video/youtubeUrl'

interface ReadingSheetsProps {
  /**
   * Never null, so this can be rendered only once there is a document. Just its id and address are
   * used.
   */
  doc: Document
  /**
   * Handed to the sheet for notebook highlights as its way back to the text.
   */
  closeSidePanels: () => void
}

/** What opens over the text; all closed until the sheet state or a tapped picture opens one. */
export function ReadingSheets({ doc, closeSidePanels }: ReadingSheetsProps) {
  // The sheets stay mounted while closed, so a new one has to render nothing visible until it is
  // opened.
  return (
    <>
      <DocumentActionsSheet />
      <TTSVoicesSheet />
      <TTSSpeechRatesSheet />
      <TriageSheet />
      <YouTubeCaptionsLanguageListSheet />
      <LinkActionsSheet />
      <SearchInDocSheet isYoutubeVideo={getYoutubeIdFromUrl(doc.url ?? '') !== null} />
      <NotebookHighlightActionsSheet returnToReadingView={closeSidePanels} />
      <ExportAllHighlightsActionsSheet id={doc.id} />
      <ImageModal />
      <PdfThumbnails />
      <HighlightSheet />
      <ImageActionsSheet />
    </>
  )
}
