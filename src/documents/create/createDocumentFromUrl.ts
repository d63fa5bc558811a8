import { database } from '#/database/database'
import { FAQ_DOC_URL } from '#/foundations/build/appConstants'
import type { Document } from '#/foundations/documents/documentTypes'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { runSave } from '#/foundations/network/runningSaves'
import { ANSWER_LIMIT_MS, withTimeLimit } from '#/foundations/network/withTimeLimit'
import { captureException } from '#/platform/crashReporter'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'

const PUSH_LIMIT_MS = 10_000

/** The server fetches the page and makes the document, which arrives by syncing. */
export async function createDocumentFromUrl({
  url,
  source = 'Ombrel add from clipboard',
  toastContent = 'Document saved.',
  buttonText,
  onButtonClick,
}: {
  url: string
  source?: string
  toastContent?: string
  buttonText?: string
  onButtonClick?: (docId: string) => void
}): Promise<string | undefined> {
  try {
    const save = async (signal: AbortSignal) => {
      // A deletion of this page that still waits would take it along.
      await background.pushAllQueuedUpdates(PUSH_LIMIT_MS)
      const response = await requestWithAuth(`${getServerBaseUrl()}/ombrel/api/add/`, {
        method: 'POST',
        credentials: 'include',
        body: JSON.stringify({ url, source }),
        signal,
      })
      return (await response.json()) as { id: string }
    }
    const { id } = await runSave(() => withTimeLimit(ANSWER_LIMIT_MS, save))
    createToast({
      content: toastContent,
      category: 'success',
      buttonText,
      onButtonClick: () => onButtonClick?.(id),
    })
    return id
  } catch (error) {
    toastFailedRequest('Failed to save document', error, { source })
    return undefined
  } finally {
    // Without an answer in time, the server may save it all the same.
    void background.pollLatestState(10)
  }
}

/** Failures that the server did not answer for are reported too. */
export function toastFailedRequest(
  what: string,
  error: unknown,
  extra: Record<string, unknown>,
): void {
  const status = (error as { response?: Response } | undefined)?.response?.status
  createToast({ content: `Oops! ${what} (code: ${status ?? 'unknown'})`, category: 'error' })
  if (!status) {
    captureException(error, extra)
  }
}

export const getFaqDocument = (): Promise<Document | null> =>
  database.collections.documents.findOne({ selector: { url: FAQ_DOC_URL } })
