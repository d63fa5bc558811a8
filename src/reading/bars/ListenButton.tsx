import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { Category } from '#/foundations/documents/documentEnums'
import { isDocumentWithTTS } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { isRoomOpen } from '#/foundations/upcomingRooms'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { contentFrame, portalGate } from '#/page-channel/contentFrameChannel'
import { BarButton } from '#/reading/bars/BarButton'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import { useFocusedPartialDocument, useIsPDFViewAsHTML } from '#/store/documentHooks'
import { ListenIcon, StopListeningIcon } from '#/ui/icons/icons'

/** Reads the open document aloud from the paragraph in view, or stops that. */
export function ListenButton() {
  const [doc] = useFocusedPartialDocument(['id', 'category', 'url'])
  const playerState = useTrackPlayerState()
  const isPdfAsText = useIsPDFViewAsHTML(doc?.id)
  if (!doc || !isDocumentWithTTS(doc as Document) || !isRoomOpen('listening')) {
    return null
  }
  const isOff = playerState === TrackPlayerState.Off

  const onPress = () => {
    if (!isOff) {
      void stopTextToSpeech()
    } else if (doc.category !== Category.PDF || isPdfAsText) {
      void contentFrame.mobilePlayTtsFromCurrentScrollPosition()
    } else {
      void playTextOfPdf(doc.id)
    }
  }
  return (
    <BarButton
      label={isOff ? 'Listen' : 'Stop listening'}
      icon={isOff ? ListenIcon : StopListeningIcon}
      onPress={onPress}
      isRaised
    />
  )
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
