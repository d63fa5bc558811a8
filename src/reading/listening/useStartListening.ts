import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { toggleEmailOriginalStyles } from '#/documents/reading/viewFlags'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { logFailure } from '#/listening/logFailure'
import { contentFrame, portalGate } from '#/page-channel/contentFrameChannel'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { useIsEmailOriginalView, useIsPDFViewAsHTML } from '#/store/documentHooks'

/** Reads the open document aloud from what is on the screen. */
export function useStartListening(doc: Pick<Document, 'id' | 'category'> | null): () => void {
  const isPdfAsText = useIsPDFViewAsHTML(doc?.id)
  const isOriginalEmail = useIsEmailOriginalView(doc?.id)
  const start = async () => {
    if (doc?.category === Category.PDF && !isPdfAsText) {
      playOnceShown(doc.id, 'doc-content-loaded')
      await togglePDFHtmlViewForDocument(doc.id, true)
    } else if (doc && isOriginalEmail) {
      playOnceShown(doc.id, 'content-replaced')
      await toggleEmailOriginalStyles(doc.id, { userInteraction: 'tap' })
    } else {
      await contentFrame.mobilePlayTtsFromCurrentScrollPosition()
    }
  }
  return () => void start().catch(logFailure)
}

/** Only the text view can be read aloud. Whoever leaves before it shows doesn't hear the next document. */
function playOnceShown(docId: string, event: 'doc-content-loaded' | 'content-replaced'): void {
  const stopWaiting = () => {
    portalGate.off(event, play)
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
  portalGate.on(event, play)
}
