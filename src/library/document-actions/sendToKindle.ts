/*
 * Asks the server to send one document and reduces the outcome to three statuses. Success and
 * failed requests raise their own toast, while 'already_sent' raises none and leaves it to the
 * caller to ask the person.
 */
import { makeLogger } from '#/foundations/logger'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { createToast } from '#/store/toasts'
import { setSendToKindleDocId } from '#/store/transientState'

const logger = makeLogger('sendToKindle')

export type SendToKindleStatus = 'success' | 'already_sent' | 'error'

/** The server mails the document to the person's e-reader. `force` sends it once more. */
export async function sendToKindle(docId: string, force = false): Promise<SendToKindleStatus> {
  // Stored before the request and cleared on success alone, so after 'already_sent' or an error
  // the id stays in the store.
  await setSendToKindleDocId(docId)
  let answer: { status?: string }
  try {
    const response = await requestWithAuth(
      `${getServerBaseUrl()}/ombrel/api/send_to_kindle/${encodeURIComponent(docId)}`,
      {
        method: 'POST',
        credentials: 'include',
        mode: 'cors',
        body: JSON.stringify({ force }),
      },
    )
    // Parsed inside the try, so a body that isn't JSON is handled like a failed connection:
    // logged, shown as a toast and returned as 'error'.
    answer = await response.json()
  } catch (error) {
    logger.warn('Sending failed', { error })
    createToast({ content: 'Failed to send to Kindle', category: 'error' })
    return 'error'
  }
  if (answer.status === 'success') {
    await setSendToKindleDocId(null)
    createToast({ content: 'Sent to Kindle successfully', category: 'success' })
    return 'success'
  }
  return answer.status === 'already_sent' ? 'already_sent' : 'error'
}
