/*
 * Starts the voice for the open document, first switching to a view that can be read aloud if need
 * be. A PDF shown as pages goes to its text view and a mail in its original styling to the plain
 * one; there the voice waits for the page's event. Otherwise the page is asked to play at once.
 */
import { toggleEmailOriginalStyles } from '#/documents/reading/viewFlags'
import { Category, ContentParsingStatus } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { logFailure } from '#/listening/logFailure'
import { contentFrame, portalGate } from '#/page-channel/contentFrameChannel'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { viewAsText } from '#/reading/pdf/viewAsText'
import {
  useIsEmailOriginalView,
  useIsPDFViewAsHTML,
  usePartialDocument,
} from '#/store/documentHooks'
import { createToast } from '#/store/toasts'

/** Reads the open document aloud from what is on the screen. */
export function useStartListening(doc: Pick<Document, 'id' | 'category'> | null): () => void {
  const [record] = usePartialDocument(doc?.id, ['source_specific_data'])
  const textStatus = record?.source_specific_data?.pdf?.pdf_to_html_parsing_status
  const isPdfAsText = useIsPDFViewAsHTML(doc?.id)
  const isOriginalEmail = useIsEmailOriginalView(doc?.id)
  const start = async () => {
    if (doc?.category === Category.PDF && !isPdfAsText) {
      // A failed parse leaves no text view to switch to, so it ends with a message. With any other
      // status the switch is tried.
      if (textStatus === ContentParsingStatus.Failed) {
        createToast({ content: 'This PDF has no text to read aloud', category: 'info' })
        return
      }
      // Registered before the switch begins, or the event could come before anyone listens.
      playOnceShown(doc.id, 'doc-content-loaded')
      await viewAsText(doc.id)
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
  // Drops both subscriptions together, whichever of the two happens first, so the voice starts at
  // most once for a press.
  const stopWaiting = () => {
    portalGate.off(event, play)
    unsubscribe()
  }
  const play = () => {
    stopWaiting()
    void contentFrame.mobilePlayTtsFromCurrentScrollPosition()
  }
  // Without this, the event of the next document opened would start the voice there.
  const unsubscribe = documentOmbrelNavigationState.subscribe(({ currentlyReadingId }) => {
    if (currentlyReadingId !== docId) {
      stopWaiting()
    }
  })
  portalGate.on(event, play)
}
