/*
 * Draws the row that sends a document to the person's Kindle, or nothing if no Kindle address is
 * set up. Progress is kept in a small store outside the component, keyed by document id, so a
 * reopened sheet still shows the spinner. When the answer arrives, the sheet closes if it still
 * shows the same document, and a document that was sent before leads to a question.
 */
import { create } from 'zustand'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { sendToKindle } from '#/library/document-actions/sendToKindle'
import { showAlert } from '#/platform/alerts'
import { globalState } from '#/store/state/globalState'
import { EReaderIcon } from '#/ui/icons/icons'
import { Spinner } from '#/ui/progress/Spinner'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

/** By document. The sheet may be closed and opened again meanwhile. */
const useSending = create<Record<string, boolean>>(() => ({}))

interface SendToKindleActionProps {
  doc: Pick<Document, 'id' | 'category'>
  /** Closes the sheet that the row stands in. */
  closeModal: () => void
}

export function SendToKindleAction({ doc, closeModal }: SendToKindleActionProps) {
  const address = globalState(
    ({ persistent }) => persistent.integrations?.kindle?.emailToSendDocuments,
  )
  // Read before the early return below, because hooks must run in the same order on each render. A
  // document without an entry counts as not sending.
  const isSending = useSending((sending) => sending[doc.id] ?? false)
  if (!address) {
    return null
  }
  const isFile = doc.category === Category.PDF || doc.category === Category.EPUB
  const send = async () => {
    // Zustand merges this object into the state, so the flags of other documents being sent are
    // kept.
    useSending.setState({ [doc.id]: true })
    const status = await sendToKindle(doc.id)
    // A failed request comes back as the status 'error' and not as an exception, so the spinner is
    // cleared then too.
    useSending.setState({ [doc.id]: false })
    // The sheet may be another document's by now.
    if (globalState.getState().focusedDocumentId === doc.id) {
      closeModal()
    }
    if (status === 'already_sent') {
      askToSendAgain(doc.id)
    }
  }
  return (
    <SettingsButtonWithIcon
      title={isFile ? 'Send file to Kindle' : 'Send to Kindle'}
      icon={isSending ? undefined : EReaderIcon}
      disabled={isSending}
      onPress={() => void send()}
    >
      {isSending ? <Spinner size={24} /> : null}
    </SettingsButtonWithIcon>
  )
}

/**
 * Confirming calls sendToKindle directly with force set. It bypasses `send`, so the row shows no
 * spinner, and a second 'already_sent' would not ask again.
 */
const askToSendAgain = (docId: string) =>
  showAlert(
    'Resend to Kindle?',
    'This document has already been sent to your Kindle. Would you like to send it again?',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Send Again', onPress: () => void sendToKindle(docId, true) },
    ],
  )
