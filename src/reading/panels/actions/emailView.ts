/*
 * Switches an e-mail between its text and original view and carries the choice over to its sender.
 * The mail itself is toggled first; the sender's setting and the sender's other mails follow only
 * if an address is known.
 */
import {
  setOriginalEmailViewFlagForEmailAddress,
  toggleEmailOriginalStyles,
  toggleShowOriginalEmailSetting,
} from '#/documents/reading/viewFlags'
import type { Document } from '#/foundations/documents/documentTypes'

const BY_TAP = { userInteraction: 'tap' }

export const getSenderAddress = (doc: Pick<Document, 'source_specific_data'>): string => {
  const { author_email, from_email } = doc.source_specific_data?.email ?? {}
  // `||` rather than `??`, so that a blank author address also falls through to the "from"
  // address.
  return author_email || from_email || ''
}

/** Of this e-mail and of all others from its sender, also those still to come. */
export async function setOriginalEmailView(
  doc: Pick<Document, 'id' | 'source_specific_data'>,
  isOriginalView: boolean,
): Promise<void> {
  await toggleEmailOriginalStyles(doc.id, BY_TAP)
  const address = getSenderAddress(doc)
  if (address) {
    await toggleShowOriginalEmailSetting(address, isOriginalView, BY_TAP)
    await setOriginalEmailViewFlagForEmailAddress(address, isOriginalView, BY_TAP)
  }
}
