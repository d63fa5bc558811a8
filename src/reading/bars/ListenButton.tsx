import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { isDocumentWithTTS } from '#/foundations/documents/documentPredicates'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { BarButton } from '#/reading/bars/BarButton'
import { useStartListening } from '#/reading/listening/useStartListening'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { ListenIcon, StopListeningIcon } from '#/ui/icons/icons'
import { passOverTouches } from '#/ui/window/TouchGuard'

/** Reads the open document aloud from the paragraph in view, or stops that. */
export function ListenButton() {
  const [doc] = useFocusedPartialDocument(['id', 'category', 'url'])
  const playerState = useTrackPlayerState()
  const startListening = useStartListening(doc)
  if (!isDocumentWithTTS(doc)) {
    return null
  }
  const isOff = playerState === TrackPlayerState.Off
  return (
    <BarButton
      label={isOff ? 'Listen' : 'Stop listening'}
      icon={isOff ? ListenIcon : StopListeningIcon}
      onPress={() => {
        // What starts and what stops it lie at one place.
        passOverTouches()
        void (isOff ? startListening() : stopTextToSpeech())
      }}
      isRaised
    />
  )
}
