import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { sendToKindle } from '#/library/document-actions/sendToKindle'
import { showAlert } from '#/platform/alerts'
import { globalState } from '#/store/state/globalState'
import { EReaderIcon } from '#/ui/icons/icons'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

interface SendToKindleActionProps {
  doc: Pick<Document, 'id' | 'category'>
  /** Closes the sheet that the row stands in. */
  closeModal: () => void
}

export function SendToKindleAction({ doc, closeModal }: SendToKindleActionProps) {
  const address = globalState(
    ({ persistent }) => persistent.integrations?.kindle?.emailToSendDocuments,
  )
  if (!address) {
    return null
  }
  const isFile = doc.category === Category.PDF || doc.category === Category.EPUB
  const send = async () => {
    const status = await sendToKindle(doc.id)
    closeModal()
    if (status === 'already_sent') {
      askToSendAgain(doc.id)
    }
  }
  return (
    <SettingsButtonWithIcon
      title={isFile ? 'Send file to Kindle' : 'Send to Kindle'}
      icon={EReaderIcon}
      onPress={() => void send()}
    />
  )
}

const askToSendAgain = (docId: string) =>
  showAlert(
    'Resend to Kindle?',
    'This document has already been sent to your Kindle. Would you like to send it again?',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Send Again', onPress: () => void sendToKindle(docId, true) },
    ],
  )
