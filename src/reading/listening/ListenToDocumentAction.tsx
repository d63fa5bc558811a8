/*
 * Offers one button that either starts reading the given document aloud or stops the voice,
 * depending on whether the store holds a listening state.
 */
import { stopTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import type { Document } from '#/foundations/documents/documentTypes'
import { useStartListening } from '#/reading/listening/useStartListening'
import { DocumentActionButton } from '#/reading/panels/actions/DocumentActionButton'
import { setCmdPaletteOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { ListenIcon, StopListeningIcon } from '#/ui/icons/icons'

export function ListenToDocumentAction({
  doc,
}: {
  doc: Pick<Document, 'id' | 'category' | 'url'>
}) {
  // Looks at no document id: while another document is being read, the button here says Stop too.
  const isListening = globalState(({ tts }) => tts !== null)
  const startListening = useStartListening(doc)
  return (
    <DocumentActionButton
      title={isListening ? 'Stop' : 'Listen'}
      icon={isListening ? StopListeningIcon : ListenIcon}
      onPress={() => {
        if (isListening) {
          void stopTextToSpeech()
        } else {
          startListening()
        }
        // Closes the palette in both cases, without waiting for the voice to stop or start.
        void setCmdPaletteOpen(false, { userInteraction: 'unknown' })
      }}
    />
  )
}
