import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { logFailure } from '#/listening/logFailure'
import { contentFrame, portalGate } from '#/page-channel/contentFrameChannel'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { useIsPDFViewAsHTML } from '#/store/documentHooks'

/** Reads the open document aloud from what is on the screen. */
export function useStartListening(doc: Pick<Document, 'id' | 'category'> | null): () => void {
  const isPdfAsText = useIsPDFViewAsHTML(doc?.id)
  return () =>
    void (
      doc?.category === Category.PDF && !isPdfAsText
        ? playTextOfPdf(doc.id)
        : contentFrame.mobilePlayTtsFromCurrentScrollPosition()
    ).catch(logFailure)
}

/** Only the text view can be read aloud. Whoever leaves before it shows doesn't hear the next document. */
async function playTextOfPdf(docId: string): Promise<void> {
  await togglePDFHtmlViewForDocument(docId, true)
  const stopWaiting = () => {
    portalGate.off('doc-content-loaded', play)
    unsubscribe()
  }
  const play = () => {
    stopWaiting()
    void contentFrame.mobilePlayTtsFromCurrentScrollPosition()
  }
  const unsubscribe = documentOmbrelNavigationState.subscribe(({ currentlyReadingId }) => {
    if (currentlyReadingId !== docId) {
      stopWaiting()
    }
  })
  portalGate.on('doc-content-loaded', play)
}
